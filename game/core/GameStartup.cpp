#include "game/core/GameStartup.h"

#include "engine/object/Startup.h"
#include "game/battles/BattleController.h"
#include "game/core/AppsFlyerManager.h"
#include "game/core/Bootstrap.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CraftingNotificationManager.h"
#include "game/core/CrossPlatformReviewManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/InputBlocking.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/LowMemoryDeviceChecker.h"
#include "game/core/MainThreadWatchdog.h"
#include "game/core/Services.h"
#include "game/core/SmartSources.h"
#include "game/core/TempBool.h"
#include "game/core/TextRendererResourcesAPI.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/Signals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/Yodo1Ads.h"
#include "game/input/GameInput.h"
#include "game/presentation/CameraController.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/consoles/ActionConsole.h"
#include "game/ui/framework/consoles/HierarchyViewer.h"
#include "game/ui/framework/consoles/LogConsole.h"
#include "game/util/AddressableResourceLocationCache.h"
#include "game/util/InputExtensions.h"
#include "game/util/NavMeshHelper.h"
#include "game/util/PoolManager.h"
#include "game/util/SpriteReferences.h"
#include "game/util/TweenExtensions.h"
#include "game/world/MapManager.h"
#include "game/world/scripting/GenericEnemySpawnCutscene.h"

namespace Core {

void RegisterGameStartup() {
    using enum Engine::StartupWave;
    // Signals first: the others may listen to them.
    Engine::Startup::Add(Resets, &Signals::Signals::Init);
    Engine::Startup::Add(Resets, &::Util::TextRendererInitializer::InitializeRuntime);
    Engine::Startup::Add(Resets, &::Localization::Sources::Register);
    Engine::Startup::Add(Resets, &Bootstrap::Init);
    Engine::Startup::Add(Resets, &::Services::Init);
    Engine::Startup::Add(Resets, &SaveManager::Init);
    Engine::Startup::Add(Resets, &::Util::CoroutineManager::CoroutineManager::Init);
    Engine::Startup::Add(Resets, &::Util::TempBool::Reset);
    Engine::Startup::Add(Resets, &::Util::InputBlocking::Init);
    Engine::Startup::Add(Resets, &::Util::HelperMethods::Init);
    Engine::Startup::Add(Resets, &::Util::Pooling::PoolManager::Init);
    Engine::Startup::Add(Resets, &::Util::AddressableResourceLocationCache::Init);
    Engine::Startup::Add(Resets, &::Util::LowMemoryDeviceChecker::Init);
    Engine::Startup::Add(Resets, &::Util::AppsFlyerManager::Init);
    Engine::Startup::Add(Resets, &::Util::CrossPlatformReviewManager::Init);
    Engine::Startup::Add(Resets, &Notifications::UnifiedNotificationManager::InitOnLoad);
    Engine::Startup::Add(Resets, &::CraftingNotificationManager::Init);
    Engine::Startup::Add(Resets, &::UI::GlobalCanvas::Init);
    Engine::Startup::Add(Resets, &::Ads::Yodo1Ads::Init);
    Engine::Startup::Add(Resets, &::Audio::AudioManager::Init);
    Engine::Startup::Add(Resets, &::Audio::MusicManager::Init);
    Engine::Startup::Add(Resets, &::Audio::SoundEventReferences::Init);
    Engine::Startup::Add(Resets, &::ControllerSupport::GameInput::Init);
    Engine::Startup::Add(Resets, &::Util::ExtensionMethods::InputExtensions::Init);
    Engine::Startup::Add(Resets, &::UI::Cheats::ActionConsole::Init);
    Engine::Startup::Add(Resets, &::UI::Cheats::LogConsole::Init);
    Engine::Startup::Add(Resets, &::UI::Cheats::HierarchyViewer::Init);
    Engine::Startup::Add(Resets, &::Util::NavMeshHelper::Init);
    Engine::Startup::Add(Resets, &::Util::SpriteReferences::Init);
    Engine::Startup::Add(Resets, &::Util::ExtensionMethods::TweenExtensions::Init);
    Engine::Startup::Add(Resets, &::CameraStuff::CameraController::Init);
    Engine::Startup::Add(Resets, &::Map::MapManager::Init);
    Engine::Startup::Add(Resets, &::Battles::BattleController::Init);
    Engine::Startup::Add(Resets, &::World::Dungeons::DungeonManager::Init);
    Engine::Startup::Add(Resets, &::World::Cutscenes::GenericEnemySpawnCutscene::Init);
    Engine::Startup::Add(Resets, &::Backend::FirebaseWrapper::ResetInstance);
    Engine::Startup::Add(Resets, &::Backend::RemoteConfigManager::Reset);
    Engine::Startup::Add(Resets, &::Backend::BlockedPlayersManager::Init);
    Engine::Startup::Add(BeforeFirstScene, &::Util::MainThreadWatchdog::Create);
    Engine::Startup::Add(AfterFirstScene, &::Util::LocaleFontFallbacks::Register);
    Engine::Startup::Add(AfterFirstScene, &::Backend::BlockedPlayersManager::Load);
}

}
