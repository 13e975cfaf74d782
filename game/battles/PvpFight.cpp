// How a duel is set up from its match, and how the player comes back from it. A fight in the world waits meanwhile. Turns: Duel.cpp.
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "engine/object/Time.h"
#include "engine/scene/Layers.h"
#include "game/backend/ActiveMatchComplaint.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/PVPSeasonData.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleEnvironmentController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/BattleView.h"
#include "game/battles/Duel.h"
#include "game/battles/PvpArenaController.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/LookDirection.h"
#include "game/character/OnlinePlayer.h"
#include "game/core/Analytics.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Guarded.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/Settings.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/signals/BattleSignals.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/presentation/VignetteController.h"
#include "game/ui/framework/LoadingWindowScope.h"
#include "game/ui/online/ChatView.h"
#include "game/util/Formulas.h"

#include <algorithm>

namespace Battles {

using ::Audio::MusicManager, ::Audio::SoundEventReferences;
using ::Backend::ActiveMatchMessage, ::Backend::FirebaseWrapper, ::Backend::MatchState;
using ::Character::CharacterStat, ::Character::LookDirection;
using ::Core::Announce, ::Core::Guarded, ::Core::TryTo;
using ::Localization::LocalizationHelper;
using ::Util::Analytics, ::Util::CustomPrefs;

// Below and above that of the world's camera.
static constexpr int CameraAtRest = -1, CameraInDuel = 666;

// --- the beginning ---

static std::string IdOf(const Engine::Shared<ActiveMatchMessage>& match) { return match ? match->id : "None"; }

// The other side took its turn while this game was still getting ready: the match as it was before that.
static Engine::Shared<ActiveMatchMessage> BeforeFirstTurn(const ActiveMatchMessage& match) {
    // A copy, since the received message is still needed as the first turn. Its current player is
    // already the next one, so the other is put back: if B is named after the first turn, the copy
    // names A.
    const auto start = Engine::MakeShared<ActiveMatchMessage>(match);
    start->turnIndex = 0;
    start->turnData = {};
    start->matchState = MatchState::STARTED;
    start->currentTurn = match.currentTurn == match.playerA.uid ? match.playerB.uid : match.playerA.uid;
    return start;
}

// Only notes the match and schedules the work, which SetUpDuelOrGiveUp then does. A call during an
// active or scheduled fight is logged and changes nothing else.
void BattleController::StartPvpFight(Match match) {
    if (IsBattleActive() || IsBattleScheduled)
        return Analytics::LogErrorToCrashlytics("Trying to start a PVP fight when PVP Battle is already active! Currently Active Match: " +
            IdOf(_previousActiveMatchMessage) + ", Trying to start Match: " + IdOf(match));
    if (!match) return;
    // Messages that came early for this same match stay in the queue; those of another match would
    // be mistaken for its turns.
    std::erase_if(_activeMatchMessages, [&](const Match& other) { return other->id != match->id; });
    _previousActiveMatchMessage = match;
    // One turn has been played already. The duel is set up from the state before it, and the
    // received message is queued, so that turn is played out like a later one.
    // _previousActiveMatchMessage must be set by then, because QueueActiveMatchMessage drops what
    // doesn't match its id.
    if (match->turnIndex == 1) {
        _previousActiveMatchMessage = BeforeFirstTurn(*match);
        match->matchState = MatchState::ACTIVE;
        QueueActiveMatchMessage(match);
        Analytics::LogWarningToCrashlytics("Recovering from opponent acting while setting up PVP battle for MatchID: " + match->id);
    }
    // Set before the routine starts, so a second call during the long set-up is turned away above.
    IsBattleScheduled = true;
    StartRoutine(SetUpDuelOrGiveUp());
}

static Engine::Routine PauseWorld() {
    const auto world = BattleController::PVEInstance;
    if (!world) co_return;
    // Without a fight there is nothing to bring to a halt, so the flag alone is enough.
    if (!world->IsBattleActive()) {
        world->IsPaused = true;
        co_return;
    }
    world->RequestPause();
    // The wait also ends when the world's controller is gone or the pause has been called off;
    // otherwise the duel's set-up would hang here.
    co_await Engine::Until([world] { return !world || !world->IsPausing || world->IsPaused; });
    if (const auto view = BattleController::View()) {
        UIManager::Current()->CloseView(view);
        view->ResetView();
    }
}

// The fight there goes on where it stood.
static void ReturnToWorld() {
    // Undoes PauseWorld. It runs after a duel that never began as well as after a finished one, so
    // it can't count on a world, a fight in it or a view.
    const auto world = BattleController::PVEInstance;
    const auto view = BattleController::View();
    // Done before the view is looked at, so the world's fight is released even when there is no
    // view.
    if (world) world->IsPausing = world->IsPaused = false;
    BattleController::ShowDialogueBox(true);
    if (!view) return;
    view->ShowTopLabel(false);
    UIManager::Current()->CloseView(view);  // the duel's: each fight opens it for itself
    if (!world || !world->IsBattleActive()) return view->ResetView();
    if (const auto vignette = ::Services::Instance->VignetteController)
        vignette->SetVignetteIntensityOverSeconds(vignette->battleIntensity, 0);
    // PauseWorld has reset the view, so the world's fight fills it again: its set-up, the rules of
    // its behaviours and, if the player was about to choose, his panel.
    UIManager::Current()->OpenView(view);
    view->Setup(world);
    for (const auto& behaviour : world->LoadedBattleBehaviours) behaviour->ShowRules();
    // In another phase, or in someone else's turn, there is nothing for him to choose and no panel
    // opens.
    if (world->BattlePhase() != ::Battles::BattlePhase::Decision || world->TurnManager()->GetTurnCharacter() != world->Player) return;
    if (world->TurnManager()->IsComboTurn()) view->ShowComboTurnPanel(true);
    else view->ShowPlayerTurnPanel(true);
}

// Guarded reports a failure and doesn't pass it on, so success is read from IsBattleActive. That
// works because StartFight is the last step of SetUpDuel.
Engine::Routine BattleController::SetUpDuelOrGiveUp() {
    co_await Guarded(SetUpDuel(), "StartPvpFight");
    if (IsBattleActive()) co_return;
    // Nobody waits for a duel that can't begin, and nobody loses it.
    ComplainAboutActiveMatch(::Backend::ActiveMatchComplaint::HealthDesync);
    // Makes the world's controller the Instance again before ReturnToWorld shows its fight. It can
    // also be called when the arena was never entered.
    LeaveArena();
    ReturnToWorld();
    Announce<::Core::Signals::OnBattleFinished>(Engine::Ref<BattleController>(this), _previousActiveMatchMessage->matchType);
    ResetBattleController(true);
    // The set-up may have failed after its fade-out, which would leave the screen dark.
    if (const auto interface = UIManager::Current()) interface->FadeIn(1);
}

Engine::Routine BattleController::SetUpDuel() {
    // Held by a reference of its own, so the whole set-up uses one match, whatever the member
    // holds after the waits.
    const Match match = _previousActiveMatchMessage;
    const auto interface = UIManager::Current();
    // Whatever he was busy with: he is told why it grows dark.
    ::UI::LoadingWindowScope doors(LocalizationHelper::GetLocalizedString("Battle/Duel/Found"));
    SoundEventReferences::PlaySound("DuelFound");
    // LeaveArena switches both off after a duel, so they have to be switched on before they load.
    for (const auto& duelist : {_pvpPlayer, _pvpOpponent}) duelist->Owner().SetActive(true);
    co_await Engine::NextFrame();

    // Both games get the same match with its sides A and B. In the game of player B, the data of B
    // goes to _pvpPlayer and that of A to _pvpOpponent.
    const bool isPlayerA = match->playerA.uid == Duel::LocalUserId();
    const auto player = _pvpPlayer->LoadFromOnlineCharacterDTO((isPlayerA ? match->playerA : match->playerB).onlineCharacterDTO);
    const auto opponent = _pvpOpponent->LoadFromOnlineCharacterDTO((isPlayerA ? match->playerB : match->playerA).onlineCharacterDTO);
    // The arena begins to load before the world is paused and the screen is dark, and is awaited
    // only further down, so these waits overlap.
    const auto arena = StartRoutine(_pvpArenaController->LoadArenaAsync(match->randomSeed));
    co_await PauseWorld();
    if (interface) co_await interface->FadeOut(0.5f);
    // Both characters and the arena are awaited behind the dark screen, before anyone is put in
    // his place.
    co_await player;
    co_await opponent;
    co_await arena;
    player.Result();
    opponent.Result();
    co_await Engine::NextFrame();

    doors.Hide();
    EnterArena();
    if (interface) {
        if (interface->ChatView) interface->ChatView->Close();  // upright it stays, above the room that fights are made for
        interface->FadeIn(0.5f);
    }
    // The seed comes from the match, so both games draw from the same sequence. It is set before
    // the passives and StartFight, which may already draw.
    BattleRandom::SetSeed(match->randomSeed);
    // Must be known before SetUpPassives, which takes its order from it.
    OpponentActsFirst = match->currentTurn != Duel::LocalUserId();
    SetUpPassives();
    BattleBehavioursToLoad.insert(Behaviours::BattleBehaviourType::PvpMaridsEffects);
    StartFight(_pvpPlayer, _pvpOpponent);
}

// What listens first is heard first, and here each game has loaded its own player before the other one. So both begin anew, in the order
// of their turns.
void BattleController::SetUpPassives() {
    // If A begins, the game of A has OpponentActsFirst false and takes its player, then its
    // opponent; the game of B has it true and takes its opponent, then its player. Both arrive at
    // A, B.
    const std::pair inOrder = OpponentActsFirst ? std::pair(_pvpOpponent, _pvpPlayer) : std::pair(_pvpPlayer, _pvpOpponent);
    // Two loops, so that no old instance of either fighter is left when the first new one is made.
    for (const auto& duelist : {inOrder.first, inOrder.second}) duelist->CleanUpPassiveSkillInstances();
    for (const auto& duelist : {inOrder.first, inOrder.second}) duelist->CheckPassiveSkillInstances();
}

// None when there is no world controller, which is why the callers test the result.
Engine::Ref<BattleEnvironmentController> BattleController::EnvironmentOfWorld() {
    return PVEInstance ? PVEInstance->_battleEnvironmentController : Engine::Ref<BattleEnvironmentController>();
}

// Both stand at their start places when RepositionBetweenCharacters is called, and are moved to
// their run-in places only afterwards. From there ShowVersusGraphic lets them run to their
// anchors.
void BattleController::EnterArena() {
    const auto enter = [](const Fighter& duelist, const Engine::Ref<Engine::Object>& place, LookDirection direction) {
        // The layer number is kept from going below 0 before it is passed on to the puppet and all
        // its descendants.
        if (const auto puppet = duelist->PuppetController())
            puppet->Owner().SetLayerWithDescendants(std::max(Engine::Layers::Find("Battle"), 0));
        duelist->Owner().SetPosition(place->Position());
        duelist->SetLookDirection(direction);
    };
    enter(_pvpPlayer, _battlePositionController->PvpPlayerStart(), LookDirection::SouthEast);
    enter(_pvpOpponent, _battlePositionController->PvpOpponentStart(), LookDirection::SouthWest);
    _battlePositionController->RepositionBetweenCharacters(_pvpPlayer, _pvpOpponent);
    // The darkness belongs to the world's controller, not to this one, and LeaveArena resumes it.
    if (const auto darkness = EnvironmentOfWorld()) darkness->Interrupt();
    ShowArena();
    _pvpPlayer->Owner().SetPosition(_battlePositionController->GetPlayerRunInPosition());
    _pvpOpponent->Owner().SetPosition(_battlePositionController->GetOpponentRunInPosition());
    WatchScreen(true);
}

// The duel's camera takes over by its priority alone, and LeaveArena gives the view back by
// lowering it. Without that camera the duel goes on all the same. Size and offset are those of the
// ordinary battle preset.
void BattleController::ShowArena() {
    const auto cameras = ::CameraStuff::CameraController::Instance;
    if (!cameras || !cameras->PvpVirtualCamera()) return;
    const auto preset = cameras->GetCameraPreset(::CameraStuff::CameraPresetID::Battle);
    cameras->PvpVirtualCamera()->SetPriority(CameraInDuel);
    cameras->SetPvpOrthographicSize(preset.OrthographicSize());
    cameras->SetPvpCameraOffset(preset.Offset());
}

// Lets both fighters run in behind the picture that presents them. The routine ends with the
// picture, or after the run when there is none.
Engine::Routine BattleController::ShowVersusGraphic() {
    constexpr float RunDuration = 1;
    const auto run = [this] {
        for (const Fighter& fighter : {Fighter(Player), Opponent}) RunToAnchor(fighter, RunDuration);
    };
    const auto view = View();
    const auto opponent = Engine::RefCast<::Character::Player>(Opponent);
    // Without a view, a match or a player as opponent there is nothing to present, but the
    // fighters still have to get to their anchors.
    if (!view || !_previousActiveMatchMessage || !opponent) {
        run();
        co_await Engine::Seconds(RunDuration);
        co_return;
    }
    const auto& [a, b] = std::tie(_previousActiveMatchMessage->playerA, _previousActiveMatchMessage->playerB);
    // The ratings lie with sides A and B, while the picture wants the local player first, so the
    // ranks are swapped in the game of B.
    const bool isPlayerA = a.uid == Duel::LocalUserId();
    const auto rank = [](const ::Backend::ActiveMatchPlayer& side) { return ::Util::Formulas::GetSeasonRank(side.rating); };
    const auto picture = view->DOVersusGraphic(
        Player->ShownName(), Player->Level(), rank(isPlayerA ? a : b), opponent->Name(), opponent->Level(), rank(isPlayerA ? b : a));
    // The picture has been started above and isn't awaited yet, so the run begins as soon as it
    // has faded in.
    co_await Engine::Seconds(view->VersusGraphicTimings().FadeInCanvasGroupDuration);
    run();
    co_await picture;
}

// --- what comes and goes meanwhile ---

void BattleController::QueueActiveMatchMessage(Match match) {
    // A message that comes before a match is set, or belongs to another one, is dropped without a
    // report.
    if (match && _previousActiveMatchMessage && match->id == _previousActiveMatchMessage->id)
        _activeMatchMessages.push_back(std::move(match));
}

// Nothing is performed here: the actions are handed to the duel to be sent, and the panels close
// so that he can't choose again.
void BattleController::TakeTurnInActivePvpMatch(const std::vector<std::string>& actions) {
    if (!_previousActiveMatchMessage) return;
    _takenTurn = true;
    _duel->SendTurn(actions);
    ClosePlayerPanels();
}

void BattleController::ForfeitActivePvpMatch() {
    // _hasGivenUp lets ShowDuelOutcome tell giving up from a defeat, since both end with the other
    // side as winner.
    _takenTurn = _hasGivenUp = true;
    if (const auto backend = FirebaseWrapper::Instance) backend->ForfeitActiveMatch(BattleID(), {}, {});
    ClosePlayerPanels();
}

// PlayerWon isn't touched here. EndPVPFightRoutine takes the outcome from the match's winner
// alone.
void BattleController::WinActivePvpMatch() {
    if (const auto backend = FirebaseWrapper::Instance) backend->WinActiveMatch(BattleID(), {}, {});
    ClosePlayerPanels();
}

void BattleController::ComplainAboutActiveMatch(::Backend::ActiveMatchComplaint complaint) {
    if (const auto backend = FirebaseWrapper::Instance) backend->ComplainAboutActiveMatch(BattleID(), complaint, {}, {});
    ClosePlayerPanels();
}

// --- the end ---

void BattleController::ReportCancelledMatch() {
    // Described by sides A and B and not by player and opponent, so the reports of both games can
    // be laid side by side.
    const auto [a, b] = _duel->Sides();
    const auto describe = [](const char* side, const Fighter& fighter) {
        std::string effects;
        for (const auto& effect : fighter->StatusEffects())
            effects += (effects.empty() ? "" : ", ") + std::string(Engine::EnumName(effect->StatusEffectId()));
        Analytics::LogToCrashlytics(Engine::Format("Player {0} Status Effects: {1}", side, effects));
        Analytics::LogToCrashlytics(
            Engine::Format("Player {0} Health: {1} Max Health: {2}", side, fighter->Health(), fighter->MaxHealth()));
        Analytics::LogToCrashlytics(Engine::Format("Player {0} Focus: {1} Max Focus: {2} Focus Regen: {3}", side, fighter->Focus(),
            fighter->MaxFocus(), fighter->GetCharacterStat(CharacterStat::FocusRegen)));
    };
    describe("A", a);
    describe("B", b);
    Analytics::LogExceptionToCrashlytics(
        Engine::Format("Error occurred in PVP match with id {0} and local battle seed {1}", BattleID(), BattleRandom::BattleSeed()));
}

// The first line that fits is shown, so the order matters: a message set from outside, then
// victory, then defeat, and a cancelled match when neither side has won.
void BattleController::ShowDuelOutcome() {
    const auto show = [](const std::string& line, const char* sound = nullptr) {
        if (const auto view = View()) view->SetLastWord(line);
        if (sound) SoundEventReferences::PlaySound(sound);
    };
    const auto text = [](const char* key) { return LocalizationHelper::GetLocalizedString(key); };
    // If both still have health, no blow has decided the duel, so a victory then means that the
    // opponent left.
    const bool areBothStanding = Player->Health() > 0 && Opponent->Health() > 0;
    if (!OverrideFinalMessage.empty()) return show(OverrideFinalMessage);
    // Whoever leaves turns away.
    if (PlayerWon && areBothStanding) {
        Opponent->SetLookDirection(LookDirection::SouthEast);
        return show(
            LocalizationHelper::GetLocalizedString("Battle/Notifications/OpponentLeft", Opponent->ShownName()), "BattleEnemyDefeated");
    }
    if (PlayerWon) return show(text("Battle/Notifications/OpponentDefeated"), "BattleEnemyDefeated");
    // With both standing but _hasGivenUp not set, a lost match falls through to the ordinary line
    // for a defeat.
    if (OpponentWon && areBothStanding && _hasGivenUp) {
        Player->SetLookDirection(LookDirection::SouthWest);
        return show(text("Battle/Notifications/GivenUp"), "BattlePlayerDefeated");
    }
    if (OpponentWon) return show(text("Battle/Notification/Defeated"), "BattlePlayerDefeated");
    // Only a match without a winner gets here, and only then is the state of both fighters logged.
    show(text("Battle/Notifications/ErrorMatchCancelled"));
    ReportCancelledMatch();
}

// Of the things of the world's player, since the fighter was his likeness, even if he is in a dungeon now and owns other things there.
void BattleController::PayForConsumables() {
    const auto player = ::Services::Instance->Player;
    // A cancelled match costs nothing.
    if (!player || (!PlayerWon && !OpponentWon)) return;
    // The slot is looked up anew for each use, because an earlier one may have taken its last
    // item. A slot that is empty or holds something other than a consumable is passed over.
    for (const auto& [used, slot] : ConsumedConsumables) {
        const auto item = player->GetInventoryItemInSlot(slot);
        if (item && item->item && item->item->ItemType == ItemType::Consumable) player->TakeOneOf(item);
    }
}

// Takes back what EnterArena did, and has to work after a set-up that broke off early as well;
// hence the tests before the duelists and the arena are used.
void BattleController::LeaveArena() {
    WatchScreen(false);
    if (const auto cameras = ::CameraStuff::CameraController::Instance; cameras && cameras->PvpVirtualCamera())
        cameras->PvpVirtualCamera()->SetPriority(CameraAtRest);
    for (const auto& duelist : {_pvpPlayer, _pvpOpponent})
        if (duelist) duelist->Owner().SetActive(false);
    // Runs on the arena's own controller and isn't awaited, so the way home doesn't wait for the
    // scene to go.
    if (_pvpArenaController) _pvpArenaController->StartRoutine(_pvpArenaController->UnloadArenaAsync());
    if (const auto darkness = EnvironmentOfWorld()) darkness->Resume();
    // From here on, code that asks for the Instance finds the world's fight, if there is one, and
    // no longer the duel.
    Instance = PVEInstance;
}

// Whatever fails on the way, he comes home.
Engine::Routine BattleController::EndPVPFightRoutine() {
    const auto interface = UIManager::Current();
    const auto musicians = MusicManager::Instance;
    // The listener goes first, so later changes to his health on the way out no longer reach this
    // controller.
    Player->RemoveListenerOnCharacterStatChanged(
        CharacterStat::Health, Engine::Bind<&BattleController::OnPlayerCharacterStatChanged>(this));
    WatchOpponent(false);
    // The winner is read only after this wait, since the match may not have been decided when the
    // last blow falls here.
    if (!_duel->IsCompleted()) co_await _duel->AwaitResult();
    const std::string winner = _previousActiveMatchMessage ? _previousActiveMatchMessage->winner : "";
    // An empty winner leaves both flags false, which counts as cancelled. His own id makes
    // PlayerWon true, and any other id OpponentWon.
    PlayerWon = !winner.empty() && winner == Duel::LocalUserId();
    OpponentWon = !winner.empty() && !PlayerWon;
    if (const auto vignette = ::Services::Instance->VignetteController) vignette->SetVignetteIntensityToPlayerArea(1);
    TryTo("ShowDuelOutcome", [this] { ShowDuelOutcome(); });

    // A paused fight still counts as active, so this says whether he returns to one. It decides
    // below about the idle music and the filling of his slots.
    const bool isWorldFighting = PVEInstance && PVEInstance->IsBattleActive();
    const auto music = GetMusicSoundEventForCharacter(Opponent, true);
    if (musicians) {
        ::Audio::MusicData top;
        // Playing stops only if the duel's music is on top. The entry itself is taken out in
        // either case, and Play further down picks up what remains.
        if (music && musicians->TryGetTopMusicData(top) && top.SoundEvent == music) musicians->Stop();
        if (music) musicians->StopMusic(music, MusicPriority());
        if (!isWorldFighting) musicians->TransitionToIdleLayer(1);
    }
    co_await Engine::Seconds(1);
    if (interface) co_await interface->FadeOut(1);

    // Read while the fighter is still whole, because ReleaseFighter comes before the report that
    // needs it.
    const int level = Player->Level();
    SetGravity(Player);
    SetGravity(Opponent);
    _battlePositionController->CollidersRoot()->SetActive(false);
    // Paying comes first, so that slots emptied by it can be filled again. In the middle of a
    // world fight they aren't refilled. Each of these steps has its own TryTo, so one that fails
    // doesn't keep the next from running.
    TryTo("PayForConsumables", [this, isWorldFighting] {
        PayForConsumables();
        if (!isWorldFighting) ::Services::Instance->Player->AutoEquipConsumables();
    });
    TryTo("ReturnAllDetachedWeaponVisuals", [this] { ReturnAllDetachedWeaponVisuals(); });
    TryTo("ReleaseFighter", [this] { ReleaseFighter(Player, true); });
    TryTo("ReleaseFighter", [this] { ReleaseFighter(Opponent, false); });
    // Must come before ReturnToWorld, which shows the world's fight and expects its controller to
    // be the Instance again.
    TryTo("LeaveArena", [this] { LeaveArena(); });
    TryTo("ReturnToWorld", [] { ReturnToWorld(); });
    if (music && musicians) musicians->Play();

    // The type, like the outcome in the lines after it, is used before ResetBattleController
    // clears the fight. Without a match it counts as a friendly one.
    const auto type = _previousActiveMatchMessage ? _previousActiveMatchMessage->matchType : ::Backend::MatchType::FRIENDLY;
    Announce<::Core::Signals::OnBattleFinished>(Engine::Ref<BattleController>(this), type);
    Analytics::OnBattleCompleted(true, "PvPOpponent", level, PlayerWon, static_cast<float>(Engine::Time::Now() - _battleStartTime));
    Analytics::SetSection(Analytics::SectionOverworld);
    Analytics::LogToCrashlytics(Engine::Format("PVP Battle Finished - PlayerWon:{0} OpponentWon:{1}", PlayerWon, OpponentWon));
    Engine::Guard([this] { SchedulePvpSeasonChestNotification(); }, [] { return "SchedulePvpSeasonChestNotification"; });
    ResetBattleController(true);
    ::Services::Instance->LastDialogueEndOrBattleEndTime = static_cast<float>(Engine::Time::UnscaledNow());
    if (interface) {
        interface->UpdateHUDVisibility();
        // The screen has been dark since the fade-out above, and comes back only when everything
        // has been put away.
        interface->FadeIn(1);
    }
    Analytics::LogToCrashlytics("PVP Battle Ended and Battle Controller Reset");
}

// Plans one reminder for each season. Nothing happens without season data, before he was asked for
// permission, with notifications off in the settings, or once the season is over.
void BattleController::SchedulePvpSeasonChestNotification() {
    const auto interface = UIManager::Current();
    const auto hub = interface ? interface->ChatView : Engine::Ref<::UI::Chat::ChatView>();
    const auto season = hub ? hub->PvpSeasonData() : Engine::Shared<::Backend::PVPSeasonData>();
    if (!season || !CustomPrefs::GetBool("NotificationPermissionRequested") || !::Settings::Notifications.IsOn() ||
        season->SeasonEndsAt() <= Engine::DateTime::UtcNow())
        return;
    const auto notifications = ::Core::Notifications::UnifiedNotificationManager::Instance();
    notifications->CleanupOldPvpSeasonNotificationFlags(season->currentSeason);
    // The season's number is part of the flag, so a new season plans its own reminder: season 7
    // gives "PVP_Season_7_NotificationScheduled".
    const std::string flag = Engine::Format("PVP_Season_{0}_NotificationScheduled", season->currentSeason);
    if (CustomPrefs::GetBool(flag)) return;
    // One hour after the end: a season that ends at 12:00 is announced at 13:00.
    notifications->ScheduleAt(season->SeasonEndsAt() + Engine::TimeSpan::FromHours(1),
        LocalizationHelper::GetLocalizedString("Notifications/PvpSeasonEndTitle"),
        LocalizationHelper::GetLocalizedString("Notifications/PvpSeasonEndMessage", season->currentSeason));
    // Set only after the planning, so if that throws, the next duel tries again. Saved at once, so
    // the flag outlasts this session.
    CustomPrefs::SetBool(flag, true);
    CustomPrefs::Save();
}

}
