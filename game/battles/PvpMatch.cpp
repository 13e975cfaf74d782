// The turns of a duel. They travel through the server: who acts sends what he has chosen, and both games perform what comes back. What
// another game sends is done only if its fighter is able to.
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

// Seconds. The one who acts has this long to choose, and the one who waits counts the same span
// before adding his grace.
static constexpr double TurnTimeout = 30;

std::string BattleController::LocalUserId() {
    const auto backend = FirebaseWrapper::Instance;
    return backend ? backend->UserID() : "";
}

// Messages of other matches are dropped, and so is a null one or one that comes before the first
// message of a duel is known.
void BattleController::QueueActiveMatchMessage(Match match) {
    if (match && _previousActiveMatchMessage && match->id == _previousActiveMatchMessage->id)
        _activeMatchMessages.push_back(std::move(match));
}

// The queue must not be empty: front() of an empty queue is undefined. The callers wait for a
// message, or look for one, before they take it.
BattleController::Match BattleController::TakeMatchMessage() {
    const Match oldest = std::move(_activeMatchMessages.front());
    _activeMatchMessages.pop_front();
    return oldest;
}

// --- what this game tells the server ---

std::pair<Fighter, Fighter> BattleController::MatchSides() const {
    const Fighter player = Player;
    // Without a match message the player counts as side B.
    const bool isPlayerA = _previousActiveMatchMessage && _previousActiveMatchMessage->playerA.uid == LocalUserId();
    // Side A always comes first, whoever sits at this game. Healths are sent, compared and logged
    // in this order, so both games speak of the same fighter.
    return isPlayerA ? std::pair(player, Opponent) : std::pair(Opponent, player);
}

void BattleController::TakeTurnInActivePvpMatch(const Actions& actions) {
    if (!_previousActiveMatchMessage) return;
    ::Backend::TurnData turn;
    turn.actions = actions;
    turn.timestamp = Engine::DateTime::UtcNow().UnixMilliseconds();
    const auto [a, b] = MatchSides();
    // The healths from before the turn is performed. PerformMatchTurn compares them in both games,
    // and a difference shows that the games have parted.
    turn.playerAHealthAtStart = a->Health();
    turn.playerBHealthAtStart = b->Health();
    // This ends the wait in DecideOwnTurn.
    _takenTurn = true;
    // A copy, so that the previous message keeps its index. If that is 6, the own turn is 7.
    // HandleMatchMessages performs this copy when the server's next message is already the answer
    // to it.
    _ownTurn = Engine::MakeShared<::Backend::ActiveMatchMessage>(*_previousActiveMatchMessage);
    _ownTurn->matchState = MatchState::ACTIVE;
    _ownTurn->turnData = turn;
    ++_ownTurn->turnIndex;
    SendTurn(_previousActiveMatchMessage->id, turn, 1);
    ClosePlayerPanels();
}

// Attempts count from 1. The first failure of whatever type leads to a second attempt; after that
// only a Hard failure is tried again, without a limit on the number. Only the first two failures
// are logged, so a long outage doesn't fill the log.
void BattleController::SendTurn(const std::string& matchId, const ::Backend::TurnData& turn, int attempt) {
    const auto backend = FirebaseWrapper::Instance;
    if (!backend) return;
    // Match, turn and attempt are captured by value, because the failure may be reported after
    // SendTurn has returned and its references are gone.
    const auto onFailure = [this, matchId, turn, attempt](FailureType type, const std::string& error) {
        const std::string what = Engine::Format("{0} - FailureType: {1}, Error: {2}", matchId, Engine::EnumName(type), error);
        if (attempt == 1) Analytics::LogErrorToCrashlytics("Failed to take turn in active PVP match: " + what + ". Retrying...");
        if (attempt == 2) Analytics::LogExceptionToCrashlytics("Failed to take turn in active PVP match again: " + what);
        if (attempt == 1 || type == FailureType::Hard) StartRoutine(SendTurnAgain(matchId, turn, attempt + 1));
    };
    backend->TakeTurnInActiveMatch(matchId, turn, {}, {this, onFailure});
}

// Who loses the connection for a moment hasn't lost his turn: the server waits for it as long as for any other.
Engine::Routine BattleController::SendTurnAgain(std::string matchId, ::Backend::TurnData turn, int attempt) {
    constexpr double Pause = 2;
    // Remembered before the pause. If the duel has ended, is another one, or has moved on to
    // another index by the time the pause is over, the turn is stale and isn't sent again.
    const int index = _previousActiveMatchMessage->turnIndex;
    // The second attempt goes out at once, later ones two seconds after the failure before them.
    if (attempt > 2) co_await Engine::RealSeconds(Pause);
    if (IsBattleActive() && BattleID() == matchId && _previousActiveMatchMessage->turnIndex == index) SendTurn(matchId, turn, attempt);
}

void BattleController::ForfeitActivePvpMatch() {
    // A turn that is still being decided ends here as taken, so DecideOwnTurn doesn't run into its
    // timeout and send a Skip after the surrender.
    _takenTurn = _hasGivenUp = true;
    if (const auto backend = FirebaseWrapper::Instance) backend->ForfeitActiveMatch(BattleID(), {}, {});
    ClosePlayerPanels();
}

void BattleController::WinActivePvpMatch() {
    if (const auto backend = FirebaseWrapper::Instance) backend->WinActiveMatch(BattleID(), {}, {});
    ClosePlayerPanels();
}

void BattleController::ComplainAboutActiveMatch(ActiveMatchComplaint complaint) {
    if (const auto backend = FirebaseWrapper::Instance) backend->ComplainAboutActiveMatch(BattleID(), complaint, {}, {});
    ClosePlayerPanels();
}

// --- who decides ---

// How long a game waits for one that has fallen silent, or for the server, before it lets its player go.
static constexpr double LongestSilence = 60;

Engine::Routine BattleController::DecideDuelTurn(Fighter fighter, bool isStunned) {
    // Both branches only choose, send or wait. The turn itself is performed in
    // HandleMatchMessages, for the own fighter too, once its message is there.
    if (fighter == Player) co_await DecideOwnTurn(isStunned);
    else co_await AwaitOpponentsTurn(isStunned);
    co_await HandleMatchMessages(fighter, isStunned);
}

Engine::Routine BattleController::DecideOwnTurn(bool isStunned) {
    const auto view = View();
    const auto skip = [this] {
        ClaimTurn();  // what he presses now comes too late
        TakeTurnInActivePvpMatch({DuelAction::Skip});
    };
    // Cleared before a panel is shown, so that only what is chosen in this turn can end the wait
    // below.
    _takenTurn = false;
    if (!isStunned) ::Audio::SoundEventReferences::PlaySound("YourTurn");
    // A stunned player sends his Skip right away. That sets _takenTurn, and the wait below finds
    // its condition already met.
    if (isStunned) skip();
    else if (view && _battleTurnManager->IsComboTurn()) view->ShowComboTurnPanel(true);
    else if (view) view->ShowPlayerTurnPanel(true);
    if (view) view->SetupTimer(TurnTimeout);
    // True when a turn was taken, false when the thirty seconds ran out.
    const bool isInTime = co_await Engine::Until([this] { return _takenTurn; }, TurnTimeout);
    if (view) view->ClearTimer();
    if (!isInTime) {
        skip();
        // He may have queued part of a combo when the time ran out. The Skip has gone out in its
        // place, so the queue is emptied.
        if (view && view->_playerComboTurnPanel) view->_playerComboTurnPanel->RemoveAllQueuedAbilities();
    }
    _takenTurn = false;
}

Engine::Routine BattleController::AwaitOpponentsTurn(bool isStunned) {
    constexpr double Grace = 5;  // for the way through the net
    const auto view = View();
    // The message is only looked for here. It stays in the queue for HandleMatchMessages.
    const auto hasMessage = [this] { return !_activeMatchMessages.empty(); };
    if (view && !isStunned) view->ShowOpponentsTurn(LocalizationHelper::GetLocalizedString("Battle/Duel/Thinking", Opponent->ShownName()));
    if (view) view->SetupTimer(TurnTimeout);
    // Thirty seconds and five of grace pass quietly, then five more behind the loading window. The
    // complaint goes out after forty seconds.
    if (!co_await Engine::Until(hasMessage, TurnTimeout + Grace)) {
        // The window lives as long as this block, so it also covers the wait for the verdict.
        const LoadingWindowScope window(_pleaseWaitLocalizedString.Get());
        if (!co_await Engine::Until(hasMessage, Grace)) {
            ComplainAboutActiveMatch(ActiveMatchComplaint::OpponentDidNotTakeTurn);
            co_await AwaitVerdict();
        }
    }
    if (view) view->ClearTimer();
    if (view) view->ShowOpponentsTurn("");
}

// Otherwise nobody would notice that there was a turn.
Engine::Routine BattleController::ShowOpponentsPatience() {
    const auto view = View();
    if (!view) co_return;
    view->ShowOpponentsTurn(LocalizationHelper::GetLocalizedString("Battle/Duel/Passes", Opponent->ShownName()));
    co_await Engine::Seconds(1);
    view->ShowOpponentsTurn("");
}

// The server decides once the other's time is up, but only when somebody asks it for anything.
Engine::Routine BattleController::AwaitVerdict() {
    constexpr double Pause = 5;
    const auto hasMessage = [this] { return !_activeMatchMessages.empty(); };
    // Twelve rounds of five seconds make up the sixty. Each round without a message asks the
    // server once; a message ends the wait at once. If none comes, the routine simply returns, and
    // HandleMatchMessages waits on its own account.
    for (double waited = 0; waited < LongestSilence; waited += Pause) {
        if (co_await Engine::Until(hasMessage, Pause)) co_return;
        if (const auto backend = FirebaseWrapper::Instance) backend->FetchUserData({}, {});
    }
}

// --- what comes from the server ---

Engine::Routine BattleController::HandleMatchMessages(Fighter fighter, bool isStunned) {
    constexpr double UsualTime = 5;
    const auto hasMessage = [this] { return !_activeMatchMessages.empty(); };
    // The loop goes on past messages that don't count, and ends with a turn performed or skipped,
    // a completed match or a cancelled duel.
    while (true) {
        // Five seconds without a window, then fifty and five behind it: together the sixty of
        // LongestSilence.
        if (!co_await Engine::Until(hasMessage, UsualTime)) {
            const LoadingWindowScope window(_pleaseWaitLocalizedString.Get());
            // In two steps: who slept through the first one hears in the second what was said meanwhile.
            if (!co_await Engine::Until(hasMessage, LongestSilence - 2 * UsualTime) && !co_await Engine::Until(hasMessage, UsualTime))
                co_return CancelDuel();
        }
        Match match = TakeMatchMessage();
        // Looked at before the index, so that the end of a match is heeded even if it carries the
        // index of a turn already known.
        if (match->matchState == MatchState::COMPLETED) {
            _currentActiveMatchMessage = match;
            PlayerWon = match->winner == LocalUserId();
            OpponentWon = !PlayerWon;
            // The outcome is set first; skipping then closes the turn that is still open.
            co_return SkipTurn();
        }
        // Drops repeated and late messages. If the previous index is 6, another 6 is passed over
        // and 7 goes on.
        if (match->turnIndex <= _previousActiveMatchMessage->turnIndex) continue;
        if (match->matchState != MatchState::ACTIVE) {
            Analytics::LogErrorToCrashlytics("MatchState.STARTED should not be received here!");
            continue;
        }
        // The server keeps only the last turn. When the other one has answered before the connection was back, his own comes first.
        if (_ownTurn && _ownTurn->id == match->id && _ownTurn->turnIndex > _previousActiveMatchMessage->turnIndex &&
            _ownTurn->turnIndex + 1 == match->turnIndex) {
            // If the previous index is 6, the own turn 7 and the message 8, the 8 goes back to the
            // front and 7 is performed now. The 8 is then the first one taken in the next turn. At
            // the back it could fall behind a later message.
            _activeMatchMessages.push_front(match);
            match = _ownTurn;
        }
        _currentActiveMatchMessage = match;
        const auto& actions = match->turnData.actions;
        // Only a free choice to pass is shown. A stunned opponent sends Skip as well, but there he
        // had nothing to choose.
        if (fighter == Opponent && !isStunned && !actions.empty() && actions.front() == DuelAction::Skip) co_await ShowOpponentsPatience();
        const ActiveMatchComplaint complaint = PerformMatchTurn(*match, fighter, isStunned);
        // None means that the turn has been performed or skipped, so nothing is left to do here.
        if (complaint == ActiveMatchComplaint::None) co_return;
        ComplainAboutActiveMatch(complaint);
        // Games that have parted wait for the end. What somebody can't do is no turn, in both games alike.
        if (complaint != ActiveMatchComplaint::HealthDesync) co_return SkipTurn();
    }
}

// Without a word from the server nobody has won.
void BattleController::CancelDuel() {
    // A copy again, so that whoever else holds the last message doesn't see it change. With
    // COMPLETED in it IsMatchCompleted is true, and AwaitMatchResult won't wait for a server that
    // is silent.
    const Match end = Engine::MakeShared<::Backend::ActiveMatchMessage>(*_previousActiveMatchMessage);
    end->matchState = MatchState::COMPLETED;
    end->winner.clear();
    _previousActiveMatchMessage = end;
    EndFight();
}

ActiveMatchComplaint BattleController::PerformMatchTurn(
    const ::Backend::ActiveMatchMessage& match, const Fighter& fighter, bool isStunned) {
    // A gap in the indices is only logged. Whether the turn can be performed is decided by the
    // healths below.
    if (match.turnIndex != _previousActiveMatchMessage->turnIndex + 1)
        Analytics::LogErrorToCrashlytics(Engine::Format("Turn Desync Detected! Previous Turn had index {0} and Current Turn has index {1}",
            _previousActiveMatchMessage->turnIndex, match.turnIndex));
    const ::Backend::TurnData& turn = match.turnData;
    const auto [a, b] = MatchSides();
    // Compared before anything is performed, since the turn itself changes them. The smallest
    // difference on either side is enough.
    if (a->Health() != turn.playerAHealthAtStart || b->Health() != turn.playerBHealthAtStart) {
        Analytics::LogErrorToCrashlytics(
            Engine::Format("Healths don't match between the server and the client! PlayerA:(local:{0} "
                           "server:{1} max: {2}) PlayerB:(local:{3} server:{4} max: {5})",
                a->Health(), turn.playerAHealthAtStart, a->MaxHealth(), b->Health(), turn.playerBHealthAtStart, b->MaxHealth()));
        return ActiveMatchComplaint::HealthDesync;
    }
    if (turn.actions.empty()) Analytics::LogErrorToCrashlytics("No actions received from server!");
    // Comes before the check for a stun, because Skip is just what a stunned player sends. An
    // empty list counts as a Skip.
    if (turn.actions.empty() || turn.actions.front() == DuelAction::Skip) {
        SkipTurn();
        return ActiveMatchComplaint::None;
    }
    if (isStunned) {
        Analytics::LogErrorToCrashlytics("A stunned player wants to act!");
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    // Consuming fills the whole turn: further actions in the list are not looked at.
    if (turn.actions.front().starts_with(DuelAction::Consume + ":")) return PerformMatchConsumption(turn.actions.front(), fighter);
    return PerformMatchAbilities(turn.actions, fighter);
}

// At least one, however empty.
static std::vector<std::string> PartsOf(const std::string& action) {
    // Starts with one empty part, so front() is valid even for an empty action. "a:b" gives "a"
    // and "b", "a:" gives "a" and an empty part.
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
    const auto [end, error] = std::from_chars(text.data(), last, focus);
    // "12" gives 12. "12x" stops before the end, an empty text is no number, and one too large for
    // an int reports an error: all of them give none. "-3" can be read, but fails the last
    // condition.
    return error == std::errc() && end == last && focus >= 0 ? std::optional(focus) : std::nullopt;
}

ActiveMatchComplaint BattleController::PerformMatchConsumption(const std::string& action, const Fighter& fighter) {
    const auto parts = PartsOf(action);
    // Exactly two parts, the action and the name of a slot. The message never names the item: what
    // lies in the slot is looked up in this game's own inventory of the fighter.
    const auto slot = parts.size() == 2 ? Engine::ParseEnum<::ItemSlotType>(parts[1]) : std::nullopt;
    if (!slot) {
        Analytics::LogErrorToCrashlytics("Invalid Consume action received from server: " + action);
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    const auto player = Engine::RefCast<::Character::Player>(fighter);
    // A locked slot is treated like an empty one, and so is a fighter who is no Player. All three
    // end in the same complaint.
    const auto item =
        player && player->IsItemSlotUnlocked(*slot) ? player->GetInventoryItemInSlot(*slot) : Engine::Shared<PersistentItem>();
    if (!item || !item->item || item->item->ItemType != ItemType::Consumable ||
        !ConsumableTypeExtensions::IsEquippable(item->item->GetConsumableType())) {
        Analytics::LogErrorToCrashlytics("No consumable found for the player!");
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    ConsumeConsumable(fighter, item);
    return ActiveMatchComplaint::None;
}

// None for what isn't known, and for blows and sips by the name of their skill: they need a hand, or a thing. An attack in a combo has its
// price, whatever else it is charged with.
Ability BattleController::GetMatchAbility(const std::string& action, const Fighter& fighter) const {
    const auto parts = PartsOf(action);
    if (parts.front() == DuelAction::Attack && parts.size() == 3) {
        const auto hand = Engine::ParseEnum<::HeldInHand>(parts[1]);
        const auto focus = ParseFocus(parts[2]);
        constexpr int ComboCost = RegularWeaponAttackAbility::ComboFocusCost;
        const bool isCombo = _battleTurnManager->IsComboTurn();
        // If ComboFocusCost were 2, an attack sent with 1 in a combo would cost 2 and be charged
        // with 0, and one sent with 3 would cost 3 and be charged with 3. Outside a combo price
        // and charge are both the number sent.
        if ((hand == ::HeldInHand::Left || hand == ::HeldInHand::Right) && focus)
            return GetRegularWeaponAttackInstance(fighter, GetOpponentTo(fighter), *hand, isCombo ? std::max(*focus, ComboCost) : *focus,
                isCombo && *focus < ComboCost ? 0 : *focus, true);
    } else if (const auto skill = parts.size() == 1 ? Engine::ParseEnum<::Skills::SkillID>(parts.front()) : std::nullopt) {
        const auto found = ::Skills::SkillRepository::GetInstance()->GetSkill(*skill).Pointer();
        // Empty for a skill that is no ability. Such a skill ends up below, among the unknown
        // actions.
        const auto ability = std::dynamic_pointer_cast<const ::Skills::Abilities::Ability>(found);
        if (ability && !std::dynamic_pointer_cast<const RegularWeaponAttackAbility>(found) &&
            !std::dynamic_pointer_cast<const ::Skills::Abilities::ConsumeConsumable>(found))
            return ability->GetInstance(ability->GenerateAbilityData(fighter));
    }
    // Whatever was refused above arrives here, a bad hand or price as well as an unknown name.
    Analytics::LogErrorToCrashlytics("Unknown action: " + action);
    return {};
}

// First the whole list is checked, then it is performed, so a turn is never done by half. Unknown
// actions are left out and the rest still counts.
ActiveMatchComplaint BattleController::PerformMatchAbilities(const Actions& actions, const Fighter& fighter) {
    std::vector<Ability> queue;
    // Wider than int, because a single price may already be as large as an int can be. Two such
    // prices would overflow an int, and the sum could look affordable.
    long long cost = 0;
    bool ownsAll = true, canUseAll = true;
    for (const std::string& action : actions) {
        const Ability ability = GetMatchAbility(action, fighter);
        if (!ability) continue;
        cost += ability->InstanceData()->FocusCost;
        const bool isWeaponAttack = action.starts_with(DuelAction::Attack + ":");
        // Striking with a weapon is no learned skill, so only the other abilities need a level of
        // at least 1.
        ownsAll = ownsAll && (isWeaponAttack || fighter->GetSkillLevel(ability->SkillID()) >= 1);
        canUseAll = canUseAll && ability->CanUseAbility(fighter, 0);  // rooted, silenced
        queue.push_back(ability);
    }
    // Outside a combo turn a fighter has one ability. A second one is reported like a lack of
    // focus, even if he could pay for both.
    const bool isTooMuch = !_battleTurnManager->IsComboTurn() && queue.size() > 1;
    // Focus is judged before ownership: a list that fails both is reported as too expensive.
    if (isTooMuch || cost > fighter->Focus()) {
        Analytics::LogErrorToCrashlytics("Not enough focus to perform all the abilities!");
        return ActiveMatchComplaint::OpponentCanNotAffordAbilities;
    }
    if (!ownsAll || !canUseAll) {
        Analytics::LogErrorToCrashlytics(
            ownsAll ? "Queued attack that the player can't use now!" : "Queued attack that the player doesn't own!");
        return ActiveMatchComplaint::OpponentDoesNotHaveAbility;
    }
    // Happens when the list held nothing but unknown actions.
    if (queue.empty()) SkipTurn();
    else PerformAbilities(std::move(queue));
    return ActiveMatchComplaint::None;
}

// In the log of both games these lines are the same.
void BattleController::LogDuelTurn() const {
    const auto [a, b] = MatchSides();
    Analytics::LogToCrashlytics(Engine::Format("Duel after turn {0}: {1} {2}", _battleTurnManager->CurrentTurn, a->Health(), b->Health()));
}

// --- the result ---

bool BattleController::IsMatchCompleted() const {
    return _previousActiveMatchMessage && _previousActiveMatchMessage->matchState == MatchState::COMPLETED;
}

// Each game says what it has seen; the server believes whoever says that he has lost.
Engine::Routine BattleController::AwaitMatchResult() {
    constexpr double Moment = 2, Patience = 10;  // in a moment the answer is there, and nothing has covered the last blow
    SettleOutcome();
    // With no winner on either side nothing is sent, and the routine only waits for the server's
    // word.
    if (PlayerWon) WinActivePvpMatch();
    else if (OpponentWon) ForfeitActivePvpMatch();
    const auto hasNews = [this] { return !_activeMatchMessages.empty() || IsMatchCompleted(); };
    // Both limits count from this moment. The second wait ends ten seconds after the start, not
    // twelve.
    const double start = Engine::Time::UnscaledNow();
    // Declared outside the loop, so that once shown it stays through the second wait.
    LoadingWindowScope window;
    for (const double limit : {Moment, Patience}) {
        // Each message taken becomes the previous one, until one is COMPLETED or the limit is
        // reached. The maximum keeps the remaining time from falling below zero.
        while (!IsMatchCompleted() && co_await Engine::Until(hasNews, std::max(0.0, start + limit - Engine::Time::UnscaledNow())))
            if (!_activeMatchMessages.empty()) _previousActiveMatchMessage = TakeMatchMessage();
        if (IsMatchCompleted()) co_return;
        // Reached only while the match is still open. If the second limit passes as well, the
        // routine returns and IsMatchCompleted stays false.
        window.Show(_pleaseWaitLocalizedString.Get());
    }
}

}
