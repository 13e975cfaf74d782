/*
 * Starts, continues, pauses and ends dungeon runs and answers where the player is. EnterDungeon
 * and MoveToNextDungeon lead to LoadDungeon, which makes a run if there is none, writes depth and
 * state into CurrentRunData and starts the loading routine; LeaveDungeon and PauseDungeon share
 * one leaving routine. CurrentDungeon stands for a loaded room and CurrentRunData for a run, so a
 * paused run can have the second without the first. Where the player is asked a question,
 * CanTravel is checked again after the answer.
 */
#include "game/dungeons/DungeonManager.h"

#include "engine/object/Application.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/sound/SoundEvent.h"
#include "engine/store/Value.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManagerData.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/objects/Chest.h"

#include <limits>

REFLECT(World::Dungeons::DungeonManager, Engine::Component)
    FIELD(_stagingPosition)
    FIELD(_dungeonExitPosition)
    FIELD(_dungeonExitLookDirection)
    FIELD(_dungeonData)
    FIELD(_fightTriggerRadius)
END

namespace World::Dungeons {

using ::Battles::BattleController;
using ::Core::SaveManager;
using ::Localization::LocalizationHelper;
using ::UI::ConfirmButtonStyle;
using ::UI::ConfirmPopup;

Engine::Ref<DungeonManager> DungeonManager::Instance;
// OnDestroyed leaves Instance as it is; the reference is set to null here, in the Resets wave.
static const Engine::Startup reset(Engine::StartupWave::Resets, [] { DungeonManager::Instance = nullptr; });

bool DungeonManager::IsInDungeon() { return Instance && Instance->CurrentDungeon; }
bool DungeonManager::IsInSafeRoom() { return IsInDungeon() && Instance->CurrentDungeon->DungeonRoomType == DungeonRoomType::Safe; }
bool DungeonManager::HasOngoingDungeonRun() { return Instance && Instance->CurrentRunData; }
bool DungeonManager::IsLoadingOrUnloadingDungeon() { return Instance && Instance->_isLoadingOrLeavingDungeon; }
// The last case covers a run that is marked as being below while no room is loaded. A paused run
// doesn't count, since its state is Paused.
bool DungeonManager::IsPlayerAway() {
    return IsInDungeon() || IsLoadingOrUnloadingDungeon() ||
        (HasOngoingDungeonRun() && Instance->CurrentRunData->State == DungeonState::InDungeon);
}
int DungeonManager::CurrentDungeonDepth() const { return CurrentRunData ? CurrentRunData->CurrentDepth : -1; }
void DungeonManager::SetCurrentDungeonDepth(int depth) {
    if (CurrentRunData) CurrentRunData->CurrentDepth = depth;
}
int DungeonManager::GetSeedForDepth(int depth, int offset) const {
    // Sums that run over begin again at the other end.
    const unsigned seed = CurrentRunData ? static_cast<unsigned>(CurrentRunData->Seed) : 0;
    // Unsigned arithmetic wraps, where a signed overflow would be undefined. Seed 100, depth 2 and
    // offset 3 give 100 + 138840 + 3 = 138943. Neighbouring depths lie 69420 apart, so smaller
    // offsets from 0 up don't run into the next depth.
    return static_cast<int>(seed + static_cast<unsigned>(depth) * 69420u + static_cast<unsigned>(offset));
}

void DungeonManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

// SaveManager::Instance is used without a check, so it has to be set before this component starts.
void DungeonManager::OnStarted() {
    Component::OnStarted();
    SaveManager::Instance->AddOnSaveListener(Engine::Bind<&DungeonManager::SaveData>(this));
    SaveManager::Instance->AddOnLoadListener(Engine::Bind<&DungeonManager::LoadSaveData>(this));
}

void DungeonManager::OnDestroyed() {
    PlayMusic({});
    Component::OnDestroyed();
}

// --- going down ---

bool DungeonManager::CanTravel() const {
    // A battle that is only scheduled blocks the way as much as one that has begun.
    return !_isLoadingOrLeavingDungeon && !BattleController::IsAnyBattleActive() && !BattleController::IsAnyBattleScheduled();
}

void DungeonManager::EnterDungeon() {
    if (!CanTravel() || CurrentDungeon) return;
    ::Util::Analytics::SetSection(::Util::Analytics::SectionDungeon);
    if (const auto backend = ::Services::FirebaseWrapper()) backend->CallCloudFunction("trackDungeonEntered", {}, {}, {});
    // A run under way goes on at its own depth and doesn't raise TimesEntered; only a new one
    // does, and starts at depth 1.
    if (HasOngoingDungeonRun()) return LoadDungeon(CurrentRunData->CurrentDepth);
    if (_dungeonSaveData) ++_dungeonSaveData->TimesEntered;
    LoadDungeon(1);
}

void DungeonManager::LoadDungeon(int depth, const std::string& scene) {
    // Only travel is checked here, not battles, so callers that must not interrupt a fight ask
    // CanTravel first.
    if (_isLoadingOrLeavingDungeon) return;
    if (!CurrentRunData) {
        CurrentRunData = Engine::MakeShared<DungeonRunData>();
        CurrentRunData->Version = Engine::Application::Version();
        CurrentRunData->Seed = Engine::Random::Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
        _isNewRun = true;
        // The player of an older run isn't this one's.
        if (_dungeonSaveData) _dungeonSaveData->Health = 0;
    }
    CurrentRunData->CurrentDepth = depth;
    // This also turns a paused run back into an active one.
    CurrentRunData->State = DungeonState::InDungeon;
    StartRoutine(LoadDungeonRoutine(scene.empty() ? RandomizeDungeonSceneForDungeonDepth(depth) : scene));
}

void DungeonManager::TryMoveToNextDungeon() {
    if (!CurrentDungeon || !CanTravel()) return;
    if (!CurrentDungeon->IsExitOpen()) {
        ::Services::Instance->NotificationsManager->AddNotification(
            LocalizationHelper::GetLocalizedString("Dungeon/ExitRequiredKillsNotification"));
        return;
    }
    const auto chest = CurrentDungeon->ExitDoor ? CurrentDungeon->ExitDoor->Chest() : nullptr;
    // A room without an exit door or chest has nothing to leave behind, so it needs no question.
    if (!chest || chest->HasBeenOpened()) return MoveToNextDungeon();
    ::Services::Instance->UIManager()->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("Dungeon/ContinueWithoutLoot"),
        {this,
            [this](bool yes) {
                // A battle may have begun while the question was open; MoveToNextDungeon asks
                // CanTravel again and then does nothing.
                if (yes) MoveToNextDungeon();
            }},
        LocalizationHelper::GetLocalizedString("Continue"), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Red);
}

void DungeonManager::MoveToNextDungeon() {
    if (!CurrentRunData || !CanTravel()) return;
    DungeonRunData& run = *CurrentRunData;
    // This has to look at the depth being left, so it comes before LoadDungeon overwrites
    // CurrentDepth.
    if (_dungeonSaveData && IsSetChestValidDungeonClearRewardTypeForDungeonDepth(run.CurrentDepth))
        ++_dungeonSaveData->ValidDepthsClearedSinceLastSetChestDropped;
    // These counts and lists belong to a single depth and are emptied before the next room loads.
    run.DungeonLootRolls = run.DungeonSetChestRolls = 0;
    run.OpenedChests->clear();
    run.ShopBoughtInventory->Clear();
    LoadDungeon(run.CurrentDepth + 1);
}

// --- and home ---

void DungeonManager::ConfirmLeaveDungeon() {
    if (!CurrentDungeon || !CanTravel()) return;
    ::Services::Instance->UIManager()->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("Dungeons/ConfirmLeave"),
        {this,
            [this](bool yes) {
                if (yes && CanTravel()) LeaveDungeon();
            }},
        LocalizationHelper::GetLocalizedString("Leave"), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Green);
}

// Unlike PauseDungeon, this doesn't ask about battles; ConfirmLeaveDungeon does so before calling
// it. The false ends the run instead of pausing it.
void DungeonManager::LeaveDungeon() {
    if (CurrentDungeon && !_isLoadingOrLeavingDungeon) StartRoutine(LeaveDungeonRoutine(false));
}

void DungeonManager::PauseDungeon() {
    if (!CurrentDungeon || !CanTravel()) return;
    // The state is set before the routine starts. A loaded room is taken to mean that a run
    // exists, so CurrentRunData isn't checked.
    CurrentRunData->State = DungeonState::Paused;
    StartRoutine(LeaveDungeonRoutine(true));
}

}
