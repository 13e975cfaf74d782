/*
 * Plays a match of two games through the server: a turn chosen here is sent off, and the fight
 * performs it only when it comes back as a message, just like the other side's. DecideTurn first
 * waits for the local choice or for the opponent's message, then HandleMessages takes messages
 * from the front of the queue, checks turn index, healths and abilities, and hands the deed to the
 * fight. The queue and the previous and current match messages belong to the BattleController, and
 * the order of turns rests on the previous message's index. AwaitResult empties the same queue
 * until a completed match turns up.
 */
#include "game/battles/Duel.h"

#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "engine/object/Time.h"
#include "game/backend/ActiveMatchComplaint.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/DuelAction.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/ConsumeConsumable.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/ui/framework/LoadingWindowScope.h"

#include <algorithm>
#include <charconv>

namespace Battles {

using ::Backend::ActiveMatchComplaint, ::Backend::FailureType, ::Backend::FirebaseWrapper, ::Backend::MatchState;
using ::Skills::Abilities::RegularWeaponAttackAbility;
using ::Localization::LocalizationHelper;
using ::UI::LoadingWindowScope;
using ::Util::Analytics;
using Actions = std::vector<std::string>;
using Ability = BattleController::Ability;
using Fighter = BattleController::Fighter;

// In seconds, for the player's choice and for the timer shown in the opponent's turn. The wait for
// the opponent's message itself lasts Grace longer, 30 + 5 = 35.
static constexpr double TurnTimeout = 30;

std::string Duel::LocalUserId() {
    const auto backend = FirebaseWrapper::Instance;
    return backend ? backend->UserID() : "";
}

// The queue must not be empty, since front() has no answer then. Both callers look for a message
// first.
Duel::Match Duel::TakeMessage() {
    const Match oldest = std::move(_fight->_activeMatchMessages.front());
    _fight->_activeMatchMessages.pop_front();
    return oldest;
}

// --- what this game tells the server ---

std::pair<Fighter, Fighter> Duel::Sides() const {
    const Fighter player = _fight->Player;
    // Before the first message is stored the local player counts as B. Healths are sent and
    // compared by these sides, so the pair has to be in the same order in both games, whoever is
    // the local player.
    const bool isPlayerA = _fight->_previousActiveMatchMessage && _fight->_previousActiveMatchMessage->playerA.uid == LocalUserId();
    return isPlayerA ? std::pair(player, _fight->Opponent) : std::pair(_fight->Opponent, player);
}

// Needs a previous match message, which is read without a check. The healths must be those from
// before the turn is performed, because the receiver compares them with its own before it performs
// anything.
void Duel::SendTurn(const Actions& actions) {
    ::Backend::TurnData turn;
    turn.actions = actions;
    turn.timestamp = Engine::DateTime::UtcNow().UnixMilliseconds();
    const auto [a, b] = Sides();
    turn.playerAHealthAtStart = a->Health();
    turn.playerBHealthAtStart = b->Health();
    // A copy, so that the previous message keeps its index. With 7 as the previous index this
    // becomes turn 8; were the shared message raised to 8 instead, HandleMessages would drop the
    // returning turn 8 as old.
    _ownTurn = Engine::MakeShared<::Backend::ActiveMatchMessage>(*_fight->_previousActiveMatchMessage);
    _ownTurn->matchState = MatchState::ACTIVE;
    _ownTurn->turnData = turn;
    ++_ownTurn->turnIndex;
    Send(_fight->_previousActiveMatchMessage->id, turn, 1);
}

void Duel::Send(const std::string& matchId, const ::Backend::TurnData& turn, int attempt) {
    const auto backend = FirebaseWrapper::Instance;
    if (!backend) return;
    // The first failure of either type leads to a second attempt at once. From then on only a hard
    // failure is tried again, with a pause before each attempt, and from the third on nothing more
    // is logged. Match and turn are captured as copies, since the callback outlives the references
    // passed to Send.
    const auto onFailure = [this, matchId, turn, attempt](FailureType type, const std::string& error) {
        const std::string what = Engine::Format("{0} - FailureType: {1}, Error: {2}", matchId, Engine::EnumName(type), error);
        if (attempt == 1) Analytics::LogErrorToCrashlytics("Failed to take turn in active PVP match: " + what + ". Retrying...");
        if (attempt == 2) Analytics::LogExceptionToCrashlytics("Failed to take turn in active PVP match again: " + what);
        if (attempt == 1 || type == FailureType::Hard) _fight->StartRoutine(SendAgain(matchId, turn, attempt + 1));
    };
    backend->TakeTurnInActiveMatch(matchId, turn, {}, {_fight, onFailure});
}

// Who loses the connection for a moment hasn't lost his turn: the server waits for it as long as for any other.
Engine::Routine Duel::SendAgain(std::string matchId, ::Backend::TurnData turn, int attempt) {
    constexpr double Pause = 2;
    // Remembered before the pause. If the previous message has moved on from, say, 7 to 8 by the
    // time the pause is over, the turn is settled and sending it again would be too late.
    const int index = _fight->_previousActiveMatchMessage->turnIndex;
    if (attempt > 2) co_await Engine::RealSeconds(Pause);
    if (_fight->IsBattleActive() && _fight->BattleID() == matchId && _fight->_previousActiveMatchMessage->turnIndex == index)
        Send(matchId, turn, attempt);
}

// --- who decides ---

// How long a game waits for one that has fallen silent, or for the server, before it lets its player go.
static constexpr double LongestSilence = 60;

// Both branches only wait for something to be there; performing is left to HandleMessages in
// either case, so one's own turn goes through the same checks as the opponent's.
Engine::Routine Duel::DecideTurn(Fighter fighter, bool isStunned) {
    if (fighter == _fight->Player) co_await DecideOwnTurn(isStunned);
    else co_await AwaitOpponentsTurn(isStunned);
    co_await HandleMessages(fighter, isStunned);
}

Engine::Routine Duel::DecideOwnTurn(bool isStunned) {
    const auto view = _fight->View();
    const auto skip = [this] {
        _fight->ClaimTurn();  // what he presses now comes too late
        _fight->TakeTurnInActivePvpMatch({DuelAction::Skip});
    };
    // Cleared before a panel is shown, so that a flag left from an earlier turn can't end the wait
    // below at once.
    _fight->_takenTurn = false;
    if (!isStunned) ::Audio::SoundEventReferences::PlaySound("YourTurn");
    if (isStunned) skip();
    else if (view && _fight->_battleTurnManager->IsComboTurn()) view->ShowComboTurnPanel(true);
    else if (view) view->ShowPlayerTurnPanel(true);
    if (view) view->SetupTimer(TurnTimeout);
    const bool isInTime = co_await Engine::Until([this] { return _fight->_takenTurn; }, TurnTimeout);
    if (view) view->ClearTimer();
    if (!isInTime) {
        skip();
        if (view && view->_playerComboTurnPanel) view->_playerComboTurnPanel->RemoveAllQueuedAbilities();
    }
    _fight->_takenTurn = false;
}

// Leaves the message in the queue for HandleMessages. Silence is met in steps: 35 seconds under
// the turn display, 5 more under the loading window, then a complaint to the server and the wait
// for its verdict.
Engine::Routine Duel::AwaitOpponentsTurn(bool isStunned) {
    constexpr double Grace = 5;  // for the way through the net
    const auto view = _fight->View();
    const auto hasMessage = [this] { return !_fight->_activeMatchMessages.empty(); };
    if (view && !isStunned)
        view->ShowOpponentsTurn(LocalizationHelper::GetLocalizedString("Battle/Duel/Thinking", _fight->Opponent->ShownName()));
    if (view) view->SetupTimer(TurnTimeout);
    if (!co_await Engine::Until(hasMessage, TurnTimeout + Grace)) {
        if (view) view->ShowOpponentsTurn("");  // perhaps it is one's own line that is dead
        const LoadingWindowScope window(_fight->_pleaseWaitLocalizedString.Get());
        if (!co_await Engine::Until(hasMessage, Grace)) {
            _fight->ComplainAboutActiveMatch(ActiveMatchComplaint::OpponentDidNotTakeTurn);
            co_await AwaitVerdict();
        }
    }
    if (view) view->ClearTimer();
    if (view) view->ShowOpponentsTurn("");
}

// Otherwise nobody would notice that there was a turn.
Engine::Routine Duel::ShowOpponentsPatience() {
    const auto view = _fight->View();
    // Without a view there is nothing to read, so the second's delay is left out too.
    if (!view) co_return;
    view->ShowOpponentsTurn(LocalizationHelper::GetLocalizedString("Battle/Duel/Passes", _fight->Opponent->ShownName()));
    co_await Engine::Seconds(1);
    view->ShowOpponentsTurn("");
}

// The server decides once the other's time is up, but only when somebody asks it for anything.
Engine::Routine Duel::AwaitVerdict() {
    constexpr double Pause = 5;
    const auto hasMessage = [this] { return !_fight->_activeMatchMessages.empty(); };
    // At most 60 / 5 = 12 rounds, each a wait followed by a request. The request gets empty
    // callbacks: its effect is noticed only if a message lands in the queue. If none does,
    // HandleMessages still waits its own time before it cancels.
    for (double waited = 0; waited < LongestSilence; waited += Pause) {
        if (co_await Engine::Until(hasMessage, Pause)) co_return;
        if (const auto backend = FirebaseWrapper::Instance) backend->FetchUserData({}, {});
    }
}

// --- what comes from the server ---

Engine::Routine Duel::HandleMessages(Fighter fighter, bool isStunned) {
    // The first 5 seconds pass without a loading window. Under it come 60 - 2 * 5 = 50 and another
    // 5, which makes LongestSilence in all before the match is cancelled.
    constexpr double UsualTime = 5;
    const auto hasMessage = [this] { return !_fight->_activeMatchMessages.empty(); };
    // Goes round again after a message that is old or of the wrong state, and after a health
    // mismatch, where only a completed match or silence is left to end it. Everything else
    // returns.
    while (true) {
        if (!co_await Engine::Until(hasMessage, UsualTime)) {
            const LoadingWindowScope window(_fight->_pleaseWaitLocalizedString.Get());
            // In two steps: who slept through the first one hears in the second what was said meanwhile.
            if (!co_await Engine::Until(hasMessage, LongestSilence - 2 * UsualTime) && !co_await Engine::Until(hasMessage, UsualTime))
                co_return Cancel();
        }
        Match match = TakeMessage();
        // Looked at before the index, so that a result counts even if it carries the index of a
        // turn already played.
        if (match->matchState == MatchState::COMPLETED) {
            _fight->_currentActiveMatchMessage = match;
            _fight->PlayerWon = match->winner == LocalUserId();
            _fight->OpponentWon = !_fight->PlayerWon;
            co_return _fight->SkipTurn();
        }
        // With 7 as the previous index, a repeated 7 is dropped and 8 is played. Without this a
        // message delivered twice would be performed twice.
        if (match->turnIndex <= _fight->_previousActiveMatchMessage->turnIndex) continue;
        if (match->matchState != MatchState::ACTIVE) {
            Analytics::LogErrorToCrashlytics("MatchState.STARTED should not be received here!");
            continue;
        }
        // The server keeps only the last turn. When the other one has answered before the connection was back, his own comes first.
        if (_ownTurn && _ownTurn->id == match->id && _ownTurn->turnIndex > _fight->_previousActiveMatchMessage->turnIndex &&
            _ownTurn->turnIndex + 1 == match->turnIndex) {
            // Say the previous index is 7, one's own turn was 8 and the server already sends 9.
            // Then 9 goes back to the front, ahead of anything later, and 8 is performed now from
            // the copy kept by SendTurn.
            _fight->_activeMatchMessages.push_front(match);
            match = _ownTurn;
        }
        _fight->_currentActiveMatchMessage = match;
        const auto& actions = match->turnData.actions;
        if (fighter == _fight->Opponent && !isStunned && !actions.empty() && actions.front() == DuelAction::Skip)
            co_await ShowOpponentsPatience();
        const ActiveMatchComplaint complaint = Perform(*match, fighter, isStunned);
        if (complaint == ActiveMatchComplaint::None) co_return;
        _fight->ComplainAboutActiveMatch(complaint);
        // Games that have parted wait for the end. What somebody can't do is no turn, in both games alike.
        if (complaint != ActiveMatchComplaint::HealthDesync) co_return _fight->SkipTurn();
    }
}

// Without a word from the server nobody has won.
void Duel::Cancel() {
    // IsCompleted looks only at the previous message, so a finished one is put there and
    // AwaitResult has nothing left to wait for. It is a copy, which leaves the old message
    // unchanged for others who hold it.
    const Match end = Engine::MakeShared<::Backend::ActiveMatchMessage>(*_fight->_previousActiveMatchMessage);
    end->matchState = MatchState::COMPLETED;
    end->winner.clear();
    _fight->_previousActiveMatchMessage = end;
    _fight->EndFight();
}

// The checks come before any deed, and their order decides which complaint is made. One's own
// returning turn is judged here as well.
ActiveMatchComplaint Duel::Perform(const ::Backend::ActiveMatchMessage& match, const Fighter& fighter, bool isStunned) {
    // A gap is only logged and the turn goes on to the other checks. It arises when, after 7, a 9
    // arrives and there is no own turn 8 to put in between.
    if (match.turnIndex != _fight->_previousActiveMatchMessage->turnIndex + 1)
        Analytics::LogErrorToCrashlytics(Engine::Format("Turn Desync Detected! Previous Turn had index {0} and Current Turn has index {1}",
            _fight->_previousActiveMatchMessage->turnIndex, match.turnIndex));
    const ::Backend::TurnData& turn = match.turnData;
    const auto [a, b] = Sides();
    // Compared exactly, without tolerance: the sender's healths at the start of the turn against
    // the local ones now. A difference that arose in one turn therefore shows at the next.
    if (a->Health() != turn.playerAHealthAtStart || b->Health() != turn.playerBHealthAtStart) {
        Analytics::LogErrorToCrashlytics(
            Engine::Format("Healths don't match between the server and the client! PlayerA:(local:{0} "
                           "server:{1} max: {2}) PlayerB:(local:{3} server:{4} max: {5})",
                a->Health(), turn.playerAHealthAtStart, a->MaxHealth(), b->Health(), turn.playerBHealthAtStart, b->MaxHealth()));
        return ActiveMatchComplaint::HealthDesync;
    }
    if (turn.actions.empty()) Analytics::LogErrorToCrashlytics("No actions received from server!");
    // An empty list counts as a skip, and testing for it first keeps front() from being called on
    // nothing. This stands before the stun check because a stunned fighter's turn arrives as a
    // skip and must pass.
    if (turn.actions.empty() || turn.actions.front() == DuelAction::Skip) {
        _fight->SkipTurn();
        return ActiveMatchComplaint::None;
    }
    if (isStunned) {
        Analytics::LogErrorToCrashlytics("A stunned player wants to act!");
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    // The colon belongs to the test, so an ability whose name merely begins with the same word
    // isn't taken for a consumption. Only the first action counts here; what follows it is
    // ignored.
    if (turn.actions.front().starts_with(DuelAction::Consume + ":")) return PerformConsumption(turn.actions.front(), fighter);
    return PerformAbilities(turn.actions, fighter);
}

// At least one, however empty.
static std::vector<std::string> PartsOf(const std::string& action) {
    // "RegularWeaponAttack:Right:20" gives three parts, "Consume:" gives two with the second
    // empty, and an empty action gives one empty part. So front() is valid for every caller.
    std::vector<std::string> parts{""};
    for (const char c : action)
        if (c == ':') parts.emplace_back();
        else parts.back() += c;
    return parts;
}

// None for anything but digits: a negative price would be a gift.
static std::optional<int> ParseFocus(const std::string& text) {
    int focus = 0;
    const char* const last = text.data() + text.size();
    // "20" gives 20. "20x" stops before the end, "-5" is read but fails the range check, and an
    // empty text or a number too big for an int is an error; all of these give none.
    const auto [end, error] = std::from_chars(text.data(), last, focus);
    return error == std::errc() && end == last && focus >= 0 ? std::optional(focus) : std::nullopt;
}

ActiveMatchComplaint Duel::PerformConsumption(const std::string& action, const Fighter& fighter) {
    const auto parts = PartsOf(action);
    const auto slot = parts.size() == 2 ? Engine::ParseEnum<::ItemSlotType>(parts[1]) : std::nullopt;
    if (!slot) {
        Analytics::LogErrorToCrashlytics("Invalid Consume action received from server: " + action);
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    // A fighter that isn't a Player gives null here, then no item, and so ends in the complaint
    // below instead of a crash.
    const auto player = Engine::RefCast<::Character::Player>(fighter);
    const auto item =
        player && player->IsItemSlotUnlocked(*slot) ? player->GetInventoryItemInSlot(*slot) : Engine::Shared<PersistentItem>();
    // The order matters: the entry and its item must exist before the type is read, and the type
    // must be Consumable before the kind of consumable is asked for.
    if (!item || !item->item || item->item->ItemType != ItemType::Consumable ||
        !ConsumableTypeExtensions::IsEquippable(item->item->GetConsumableType())) {
        Analytics::LogErrorToCrashlytics("No consumable found for the player!");
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    _fight->ConsumeConsumable(fighter, item);
    return ActiveMatchComplaint::None;
}

// None for what isn't known, and for blows and sips by the name of their skill: they need a hand, or a thing. An attack in a combo has its
// price, whatever else it is charged with.
Ability Duel::GetAbility(const std::string& action, const Fighter& fighter) const {
    const auto parts = PartsOf(action);
    if (parts.front() == DuelAction::Attack && parts.size() == 3) {
        const auto hand = Engine::ParseEnum<::HeldInHand>(parts[1]);
        const auto focus = ParseFocus(parts[2]);
        constexpr int ComboCost = RegularWeaponAttackAbility::ComboFocusCost;
        const bool isCombo = _fight->_battleTurnManager->IsComboTurn();
        // Outside a combo turn the sent focus is passed on twice. In one, suppose ComboFocusCost
        // were 10: a sent 5 becomes 10 and 0, a sent 20 stays 20 and 20. Thus a small number can't
        // buy a cheaper attack.
        if ((hand == ::HeldInHand::Left || hand == ::HeldInHand::Right) && focus)
            return _fight->GetRegularWeaponAttackInstance(fighter, _fight->GetOpponentTo(fighter), *hand,
                isCombo ? std::max(*focus, ComboCost) : *focus, isCombo && *focus < ComboCost ? 0 : *focus, true);
    } else if (const auto skill = parts.size() == 1 ? Engine::ParseEnum<::Skills::SkillID>(parts.front()) : std::nullopt) {
        const auto found = ::Skills::SkillRepository::GetInstance()->GetSkill(*skill).Pointer();
        // The cast gives null for a skill of another kind and for no skill at all, so both fall
        // through to the log line below.
        const auto ability = std::dynamic_pointer_cast<const ::Skills::Abilities::Ability>(found);
        if (ability && !std::dynamic_pointer_cast<const RegularWeaponAttackAbility>(found) &&
            !std::dynamic_pointer_cast<const ::Skills::Abilities::ConsumeConsumable>(found))
            return ability->GetInstance(ability->GenerateAbilityData(fighter));
    }
    Analytics::LogErrorToCrashlytics("Unknown action: " + action);
    return {};
}

// Builds and judges the whole list first. Nothing is performed until every ability has passed, so
// a refused turn leaves no half of it done.
ActiveMatchComplaint Duel::PerformAbilities(const Actions& actions, const Fighter& fighter) {
    std::vector<Ability> queue;
    // Wider than int because the focus of an attack comes from the message: two attacks of
    // 2000000000 each would overflow an int and could slip under the limit.
    long long cost = 0;
    bool ownsAll = true, canUseAll = true;
    for (const std::string& action : actions) {
        const Ability ability = GetAbility(action, fighter);
        // An unknown action is dropped without cost or complaint, and the rest of the turn still
        // counts. If nothing remains, the turn is skipped.
        if (!ability) continue;
        cost += ability->InstanceData()->FocusCost;
        const bool isWeaponAttack = action.starts_with(DuelAction::Attack + ":");
        // Weapon attacks need no learned skill, anything else at least level 1. One failure is
        // enough to refuse the whole turn.
        ownsAll = ownsAll && (isWeaponAttack || fighter->GetSkillLevel(ability->SkillID()) >= 1);
        canUseAll = canUseAll && ability->CanUseAbility(fighter, 0);  // rooted, silenced
        queue.push_back(ability);
    }
    // Outside a combo turn two abilities are refused even if the focus would do. This and the
    // price are reported before missing or blocked abilities when both apply.
    const bool isTooMuch = !_fight->_battleTurnManager->IsComboTurn() && queue.size() > 1;
    if (isTooMuch || cost > fighter->Focus()) {
        Analytics::LogErrorToCrashlytics("Not enough focus to perform all the abilities!");
        return ActiveMatchComplaint::OpponentCanNotAffordAbilities;
    }
    if (!ownsAll || !canUseAll) {
        Analytics::LogErrorToCrashlytics(
            ownsAll ? "Queued attack that the player can't use now!" : "Queued attack that the player doesn't own!");
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    if (queue.empty()) _fight->SkipTurn();
    else _fight->PerformAbilities(std::move(queue));
    return ActiveMatchComplaint::None;
}

// In the log of both games these lines are the same.
void Duel::LogTurn() const {
    // By sides and not by player and opponent, which would stand the other way round in the other
    // game's log.
    const auto [a, b] = Sides();
    Analytics::LogToCrashlytics(
        Engine::Format("Duel after turn {0}: {1} {2}", _fight->_battleTurnManager->CurrentTurn, a->Health(), b->Health()));
}

// --- the result ---

bool Duel::IsCompleted() const {
    return _fight->_previousActiveMatchMessage && _fight->_previousActiveMatchMessage->matchState == MatchState::COMPLETED;
}

Engine::Routine Duel::AwaitResult() {
    constexpr double Moment = 2, Patience = 10;  // in a moment the answer is there, and nothing has covered the last blow
    // Has to come before the two flags are read. If neither is set afterwards, nothing is reported
    // and only the wait remains.
    _fight->SettleOutcome();
    if (_fight->PlayerWon) _fight->WinActivePvpMatch();
    else if (_fight->OpponentWon) _fight->ForfeitActivePvpMatch();
    const auto hasNews = [this] { return !_fight->_activeMatchMessages.empty() || IsCompleted(); };
    const double start = Engine::Time::UnscaledNow();
    LoadingWindowScope window;
    for (const double limit : {Moment, Patience}) {
        // Both limits count from the same start, so the second round adds 8 seconds, not 10. The
        // rest is worked out anew after each message: one that arrives at 1.5 without completing
        // the match leaves 0.5 of the first round. The maximum keeps a passed limit from giving a
        // negative wait.
        while (!IsCompleted() && co_await Engine::Until(hasNews, std::max(0.0, start + limit - Engine::Time::UnscaledNow())))
            if (!_fight->_activeMatchMessages.empty()) _fight->_previousActiveMatchMessage = TakeMessage();
        if (IsCompleted()) co_return;
        // The window is declared outside the loop, so it stays up through the second round and
        // goes when the routine ends. That may also happen without a result.
        window.Show(_fight->_pleaseWaitLocalizedString.Get());
    }
}

}
