#include "game/core/GameStartup.h"

#include "engine/object/Startup.h"
#include "game/core/AppsFlyerManager.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CraftingNotificationManager.h"
#include "game/core/CrossPlatformReviewManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/InputBlocking.h"
#include "game/core/LowMemoryDeviceChecker.h"
#include "game/core/MainThreadWatchdog.h"
#include "game/core/Services.h"
#include "game/core/TempBool.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/Signals.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/util/AddressableResourceLocationCache.h"
#include "game/util/InputExtensions.h"
#include "game/util/PoolManager.h"

namespace Core {

void RegisterGameStartup() {
    using enum Engine::StartupWave;
    // Signals first: the others may listen to them.
    Engine::Startup::Add(Resets, &Signals::Signals::Init);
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
    Engine::Startup::Add(Resets, &::ControllerSupport::GameInput::Init);
    Engine::Startup::Add(Resets, &::Util::ExtensionMethods::InputExtensions::Init);
    Engine::Startup::Add(BeforeFirstScene, &::Util::MainThreadWatchdog::Create);
}

}
