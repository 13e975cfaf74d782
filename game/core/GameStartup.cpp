/*
 * Hands the game's start-up functions to Engine::Startup, sorted into three waves: resets of
 * static state, one step before the first scene and two after it. None of them is called from
 * here; pointers are passed on, and the wave decides when each one has its turn. The loop serves
 * the long list of resets, while the three later steps are added one by one. Some classes also
 * register themselves with a static Engine::Startup object in their own file, so this list is not
 * the whole of what runs at the start.
 */
#include "game/core/GameStartup.h"

#include "engine/object/Startup.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/AppsFlyerManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/Bootstrap.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CraftingNotificationManager.h"
#include "game/core/CrossPlatformReviewManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/InputBlocking.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/LowMemoryDeviceChecker.h"
#include "game/core/MainThreadWatchdog.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/core/signals/Signals.h"
#include "game/core/SmartSources.h"
#include "game/core/TempBool.h"
#include "game/core/TextRendererResourcesAPI.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/dialogue/ActionRegistration.h"
#include "game/dialogue/YarnBridge.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/Yodo1Ads.h"
#include "game/input/GameInput.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/CullingManager.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/consoles/ActionConsole.h"
#include "game/ui/framework/consoles/HierarchyViewer.h"
#include "game/ui/framework/consoles/LogConsole.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/util/AddressableResourceLocationCache.h"
#include "game/util/InputExtensions.h"
#include "game/util/NavMeshHelper.h"
#include "game/util/PoolManager.h"
#include "game/util/SpriteReferences.h"
#include "game/util/TweenExtensions.h"
#include "game/world/areas/Area.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/map/MapManager.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/scripting/GenericEnemySpawnCutscene.h"
#include "game/world/scripting/MoveCinematicCameraBackToMainCamera.h"
#include "game/world/scripting/MoveCinematicCameraToObjectCutscene.h"
#include "game/world/scripting/QuestEventsManager.h"
#include "game/world/scripting/YarnEventTriggerManager.h"
#include "game/world/scripting/YarnVariableEventsManager.h"

namespace Core {

// The loop deduces one type for the whole braced list, so the entries must share exactly the same
// signature; a function with a parameter, another return type or noexcept would not compile beside
// the rest. Names with a leading :: are looked up from the global scope, so a namespace of the
// same name inside Core can't catch them; the others are found through Core. HelperMethods::Init
// and InputBlocking::Init are also registered in their own files, so they have to stay harmless
// when run twice. Nothing here remembers an earlier call: calling again hands everything over
// again.
void RegisterGameStartup() {
    using enum Engine::StartupWave;
    // Signals first: the others may listen to them.
    for (const auto reset : {
             &Signals::Signals::Init,
             &::Util::TextRendererInitializer::InitializeRuntime,
             &::Localization::Sources::Register,
             &Bootstrap::Init,
             &::Services::Init,
             &SaveManager::Init,
             &::Util::CoroutineManager::CoroutineManager::Init,
             &::Util::TempBool::Reset,
             &::Util::InputBlocking::Init,
             &::Util::HelperMethods::Init,
             &::Util::Pooling::PoolManager::Init,
             &::Util::AddressableResourceLocationCache::Init,
             &::Util::LowMemoryDeviceChecker::Init,
             &::Util::AppsFlyerManager::Init,
             &::Util::CrossPlatformReviewManager::Init,
             &Notifications::UnifiedNotificationManager::InitOnLoad,
             &::CraftingNotificationManager::Init,
             &::UI::GlobalCanvas::Init,
             &::Ads::Yodo1Ads::Init,
             &::Audio::AudioManager::Init,
             &::Audio::MusicManager::Init,
             &::Audio::SoundEventReferences::Init,
             &::ControllerSupport::GameInput::Init,
             &::Util::ExtensionMethods::InputExtensions::Init,
             &::UI::Cheats::ActionConsole::Init,
             &::UI::Cheats::LogConsole::Init,
             &::UI::Cheats::HierarchyViewer::Init,
             &::Util::NavMeshHelper::Init,
             &::Util::SpriteReferences::Init,
             &::Util::ExtensionMethods::TweenExtensions::Init,
             &::CameraStuff::CameraController::Init,
             &::Util::Culling::CullingManager::Init,
             &::Map::MapManager::Init,
             &::World::Area::Init,
             &::Battles::BattleController::Init,
             &::Battles::BattleRandom::Init,
             &::World::LootBags::LootBagManager::Init,
             &::Character::StateMachine::StateMachine::Init,
             &::World::Dungeons::DungeonManager::Init,
             &::World::Cutscenes::Cutscene::Init,
             &::World::Cutscenes::GenericEnemySpawnCutscene::Init,
             &::World::Cutscenes::GlobalGenericMoveCinematicCameraToObjectCutscene::Init,
             &::World::Cutscenes::MoveCinematicCameraBackToMainCamera::Init,
             &::Util::YarnEventTriggerManager::Init,
             &::World::ConditionalEvents::YarnVariableEventsManager::Init,
             &::World::ConditionalEvents::QuestEventsManager::Init,
             &::QuestSystem::QuestPartRequirement::InitRunning,
             &::UI::Tutorials::TutorialBase::Init,
             &::Character::NPCManager::Init,
             &::ActionRegistration::AddRegisterFunction,
             &::YarnBridge::Init,
             &::Backend::FirebaseWrapper::ResetInstance,
             &::Backend::RemoteConfigManager::Reset,
             &::Backend::BlockedPlayersManager::Init,
         })
        Engine::Startup::Add(Resets, reset);
    // This one belongs to the wave before the first scene, so Create can't count on objects of a
    // scene being there. Keeping it out of the loop leaves the Resets wave to functions that put
    // state back.
    Engine::Startup::Add(BeforeFirstScene, &::Util::MainThreadWatchdog::Create);
    // Register records the fallback fonts as it finds them, so it has to come when that list is in
    // place. Its own file puts it into this same wave too. A second run does no harm: it clears
    // its state, takes its own fonts out of the list and removes its handlers before adding them.
    Engine::Startup::Add(AfterFirstScene, &::Util::LocaleFontFallbacks::Register);
    // Init of the same class is among the resets above. The load stands in a later wave, so that
    // its result doesn't hang on where the two would stand in one list.
    Engine::Startup::Add(AfterFirstScene, &::Backend::BlockedPlayersManager::Load);
}

}
