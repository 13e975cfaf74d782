/*
 * Brings the world scene from the selected save to running play, then keeps its clock-driven work
 * going. OnCreated freezes the world, claims Instance and loads the slot; OnStarted launches the
 * routines, of which WaitForGameToLoadRoutine lifts the freeze and uncovers the screen. IsStarting
 * and IsQuittingOrPaused are static state that also decides whether play time is counted. Two more
 * routines watch for a new day, one by the device's clock alone and one that also asks the server.
 * They read SaveDataDTO without a check, so the save has to be loaded before they start.
 */
#include "game/core/Services.h"

#include "engine/object/Application.h"
#include "engine/object/Format.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "engine/routine/Tween.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/Sound.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/ServerClock.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CrossPlatformReviewManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/Settings.h"
#include "game/core/TempBool.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dialogue/YarnBridge.h"
#include "game/dungeons/DungeonManager.h"
#include "game/items/ItemRepository.h"
#include "game/presentation/UIManager.h"
#include "game/presentation/VignetteController.h"
#include "game/progression/AchievementsManager.h"
#include "game/progression/QuestManager.h"
#include "game/skills/SkillRepository.h"
#include "game/title/CharacterCreatorView.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/ScreenOrientationSetter.h"
#include "game/world/environment/DecorationGridStreamer.h"
#include "game/world/scripting/InteractionOverlaps.h"
#include "game/world/scripting/IntroCutscene.h"

REFLECT(Services, Engine::Component)
    FIELD(_uiManager)
    FIELD(_itemRepository)
    FIELD(_skillRepository)
    FIELD(QuestManager)
    FIELD(NotificationsManager)
    FIELD(DialogueRunner)
    FIELD(VignetteController)
    FIELD(Player)
    FIELD(DungeonPlayer)
    FIELD(CurrentPlayer)
    FIELD(PlayerSpawnPoint)
    FIELD(IntroCutscene)
    ORDER(-1000)
END

using ::Character::StateMachine::StateMachine;
using ::Util::Analytics;
using Engine::DateTime;

Engine::Ref<Services> Services::Instance;
// Falls once WaitForGameToLoadRoutine has started the quests, and rises again when the live hub is
// destroyed.
bool Services::IsStarting = true;
bool Services::IsQuittingOrPaused = false;
int Services::StartedFrame = 0;
std::string Services::LoadedSaveVersion;

Engine::Ref<::Backend::FirebaseWrapper> Services::FirebaseWrapper() { return ::Backend::FirebaseWrapper::Instance; }
Engine::Ref<::Core::SaveManager> Services::SaveManager() { return ::Core::SaveManager::Instance; }

void Services::Init() {
    // A leftover Instance would make OnCreated take the new hub for a second one and destroy it.
    Instance = nullptr;
    IsStarting = true;
    IsQuittingOrPaused = false;
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &Services::Init);

void Services::OnCreated() {
    Component::OnCreated();
    // Things that take their places make no noise.
    Engine::Sound::IsStarting = true;
    // Both stay on until the end of the wait in WaitForGameToLoadRoutine, so nothing that obeys
    // them moves or attacks while the world is being set up.
    StateMachine::SetGlobalPause(true);
    StateMachine::SetGlobalDisableEnemyAttackAi(true);
    if (Instance && Instance.Get() != this) {
        Destroy();
        return;
    }
    // Set before the slot is loaded, so that code reached from the load already finds this hub.
    Instance = this;
    LoadSelectedSlot();
}

void Services::LoadSelectedSlot() {
    using ::UI::CharacterCreatorView;
    // The look picked in the character creator wins; without one the player's default is used.
    const auto& appearance = CharacterCreatorView::CharacterAppearanceData ? *CharacterCreatorView::CharacterAppearanceData
                                                                           : Player->_defaultCharacterAppearance;
    const bool isLoaded = SaveManager()->LoadSavedData(CharacterCreatorView::ChosenName(), PlayerSpawnPoint, appearance,
        CharacterCreatorView::Lineage.value_or(::Character::Lineage::Radevizoz));
    if (isLoaded) {
        LoadedSaveVersion = SaveManager()->SaveDataDTO->saveVersion;
        QuestManager->Init();
        PlayerSpawnPoint->SetActive(false);
        return;
    }
    Owner().SetActive(false);
    ::UI::ConfirmPopup::ShowNotice("Fatal data corruption error, please contact support.\n\nPlayerID: " +
            ::Backend::FirebaseWrapper::GetUserIdOrDeviceId() + ". Screenshot this message.",
        ::UI::ConfirmPopupTextStyle::Merriweather, {this, [](bool) { GoToTitle(); }});  // where the other characters are
    // The loading screen stays until then.
    if (const auto canvas = ::UI::GlobalCanvas::Instance; canvas && canvas->ConfirmPopup()) canvas->ConfirmPopup()->BringToFront();
}

// The signal goes out before the scene load is asked for, so listeners in the world can still
// answer it. TempBool is emptied on the way, which keeps its flags from the character that is
// chosen next.
void Services::GoToTitle(const std::string& startScene) {
    ::Core::Signals::Signals::Get<::Core::Signals::OnReturningToMainMenu>().Dispatch();
    if (const auto backend = FirebaseWrapper()) backend->UnsubscribeFromEverything();
    ::Util::TempBool::Reset();
    Analytics::LogToCrashlytics("Loading scene: start");
    Engine::SceneLoader::Load(startScene);
}

void Services::OnStarted() {
    Component::OnStarted();
    Engine::Application::SetKeepsAwake(true);
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_WorldSceneWaiting);
    StartRoutine(WaitForGameToLoadRoutine());
    StartRoutine(NewLocalDayRoutine());
    StartRoutine(NewServerVerifiedDayRoutine());
    const bool allowsPortrait = ::Settings::Portrait.IsOn();
    StartRoutine(::Util::ScreenOrientationSetter::SetScreenOrientationRoutine(
        Engine::ScreenOrientation::AutoRotation, allowsPortrait, allowsPortrait, true, true));
}

// Start-up in fixed steps: a few frames for the scene, the end of the decoration warm-up, the
// quests, the fall of IsStarting, three more frames, and only then the release of the world. What
// the player sees first depends on the save: the intro, a dungeon run to go on with, or the plain
// world.
Engine::Routine Services::WaitForGameToLoadRoutine() {
    co_await Engine::Frames(5);
    co_await Engine::Until([] { return !::World::DecorationGridStreamer::IsWarmingUp(); });
    // Written to the save before the quest parts start, so that they find the current value there.
    if (::Util::CrossPlatformReviewManager::HasDoneReviewFlow()) SaveManager()->SetValue("$hasDoneReviewFlow", true);
    QuestManager->StartQuestParts();
    QuestManager->CheckEventQuests();
    // From here on OnFrame counts play time.
    IsStarting = false;
    Engine::Sound::IsStarting = false;
    StartedFrame = Engine::Time::FrameNumber();
    for (const std::string& places : ::World::FindInteractionOverlaps())
        Engine::Log::Warning("The interact button knows only one of two places that overlap: {0}", places);
    for (int i = 0; i < 3; ++i) co_await Engine::NextFrame();
    StateMachine::SetGlobalPause(false);
    StateMachine::SetGlobalDisableEnemyAttackAi(false);

    const auto uncover = [] {
        return ::UI::GlobalCanvas::Instance ? ::UI::GlobalCanvas::Instance->FadeOutLoadingScreen(1, 1.0f) : Engine::Tween();
    };
    const auto dungeons = ::World::Dungeons::DungeonManager::Instance;
    // The exchange reads the old flag and sets it in one step. A new save gives false, so this is
    // a first visit; the next start reads true. The flag is spent even if skipIntroCutscene then
    // sends the player on to the other branches.
    const bool isFirstVisit = !std::exchange(SaveManager()->SaveDataDTO->HasSeenIntroCutscene, true);
    if (isFirstVisit && !IntroCutscene->skipIntroCutscene) {
        IntroCutscene->StartCutscene();
        uncover();
    } else if (dungeons && dungeons->CurrentRunData && dungeons->CurrentRunData->State == ::World::Dungeons::DungeonState::InDungeon) {
        // The world stays dark until the room is there.
        _uiManager->FadeOut(0);
        // The run is entered only after the loading screen has faded; without a canvas there is an
        // empty tween to wait for.
        co_await uncover();
        dungeons->LoadDungeon(dungeons->CurrentRunData->CurrentDepth);
    } else {
        _uiManager->FadeOut(0);
        co_await Engine::Seconds(0.1);
        _uiManager->FadeIn(1);
        uncover();
    }
    ::Achievements::AchievementsManager::EvaluateAllAchievements();
}

void Services::OnFrame() {
    Component::OnFrame();
    // IsStarting is tested first because the save may not be loaded before it falls.
    if (!IsStarting && !IsQuittingOrPaused) SaveManager()->SaveDataDTO->playTime += static_cast<double>(Engine::Time::Delta());
}

// --- pauses and days ---

static Engine::Routine UnloadInNextFrame() {
    // Puts the unloading one frame after the resume, outside the pause callback itself.
    co_await Engine::NextFrame();
    co_await ::Util::HelperMethods::ConsumeUnloadUnusedAssets();
}

void Services::OnApplicationPaused(bool paused) {
    Component::OnApplicationPaused(paused);
    IsQuittingOrPaused = paused;
    if (paused) {
        // UTC: over a change of the clocks local times are an hour wrong.
        _pauseTime = DateTime::UtcNow();
        _isPaused = true;
        return;
    }
    // A resume that no pause came before would report two thousand years.
    if (std::exchange(_isPaused, false))
        ::Core::Signals::Signals::Get<::Core::Signals::OnElapsedTimeDuringPause>().Dispatch(DateTime::UtcNow() - _pauseTime);
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(UnloadInNextFrame());
}

void Services::OnApplicationQuit() {
    Component::OnApplicationQuit();
    IsQuittingOrPaused = true;
}

void Services::OnDestroyed() {
    Component::OnDestroyed();
    // A second hub that goes leaves the running world alone.
    if (Instance.Get() != this) return;
    // The next world scene starts from the same state as the first, and its own hub lowers the
    // flag again.
    IsStarting = true;
    Engine::Sound::IsStarting = false;  // the title is heard
}

// The calendar day on this device, not the UTC day: 23:30 UTC on 4 March is 5 March at UTC+2.
static DateTime LocalDayOf(std::int64_t utcTicks) { return DateTime(utcTicks, DateTime::Kind::Utc).ToLocal().Date(); }

Engine::Routine Services::NewLocalDayRoutine() {
    // Begins with the day of the last save, so a midnight that passed while the game was closed is
    // noticed at the first check.
    DateTime day = LocalDayOf(SaveManager()->SaveDataDTO->saveTime);
    while (true) {
        // Compares for a difference, not for a later date: a device clock set back by a day also
        // counts as a new day.
        co_await Engine::Until([&] { return DateTime::Today() != day; });
        SaveManager()->SaveDataDTO->dailyStats->ResetOnLocalNewDay();
        day = DateTime::Today();
    }
}

// Like NewLocalDayRoutine, but the day counts only once the server agrees with the device's clock.
// Until then the old day is kept, and the shops and the OnNewDay signal wait with it.
Engine::Routine Services::NewServerVerifiedDayRoutine() {
    struct Answer {
        bool IsDone = false, Agrees = false;
    };
    const auto save = SaveManager()->SaveDataDTO;
    const std::int64_t verified = save->dailyStats->LastServerVerifiedDayUtcTicks();
    // Zero ticks mean that no day has been verified yet; the time of the last save then serves as
    // the starting point.
    DateTime day = LocalDayOf(verified != 0 ? verified : save->saveTime);
    while (true) {
        co_await Engine::Until([&] { return DateTime::Today() != day; });
        // The answer may come after this routine has gone.
        const auto answer = Engine::MakeShared<Answer>();
        ::Backend::ServerClock::CompareWithDevice({answer,
                                                      [answer = answer.Get()](bool agrees) {
                                                          answer->Agrees = agrees;
                                                          // Set after Agrees, since the routine below goes on
                                                          // as soon as it sees IsDone.
                                                          answer->IsDone = true;
                                                      }},
            {answer, [answer = answer.Get()](::Backend::FailureType type, std::string message) {
                 Analytics::LogErrorToCrashlytics(
                     Engine::Format("Failed to get server time for new server verified day: {0} - {1}", Engine::EnumName(type), message));
                 // Agrees stays false here, so a failed request ends in the same wait as a clock
                 // that disagrees.
                 answer->IsDone = true;
             }});
        co_await Engine::Until([&] { return answer->IsDone; });
        if (answer->Agrees) {
            SaveManager()->SaveDataDTO->dailyStats->ResetOnServerVerifiedNewDay();
            // Without this the loop would find the same difference again and reset the day over
            // and over.
            day = DateTime::Today();
            ::Core::Signals::Signals::Get<::Core::Signals::OnNewDay>().Dispatch();
            YarnBridge::RestockAllShops();
            continue;
        }
        // The day is unchanged, so after five minutes the condition at the top still holds and the
        // server is asked again. If the clock has gone back to the old day by then, no request is
        // made until it differs once more.
        co_await Engine::Seconds(300);
    }
}
