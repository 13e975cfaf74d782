/*
 * Runs one check a second after the component starts, comparing the available memory with a
 * threshold from the remote settings or, without them, from its own field. IsLowMemory is set
 * before the signal goes out, so listeners that read it get the new value.
 */
#include "game/core/LowMemoryDeviceChecker.h"

#include "engine/object/Application.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/core/signals/ScreenSignals.h"

REFLECT(Util::LowMemoryDeviceChecker, Engine::Component)
    FIELD(freeRamAvailableThresholdMb)
END

namespace Util {

bool LowMemoryDeviceChecker::IsLowMemory = false;
static const Engine::Startup reset(Engine::StartupWave::Resets, [] { LowMemoryDeviceChecker::IsLowMemory = false; });

void LowMemoryDeviceChecker::OnStarted() {
    Component::OnStarted();
    StartRoutine(CheckRoutine());
}

Engine::Routine LowMemoryDeviceChecker::CheckRoutine() {
    co_await Engine::Seconds(1);
    const int available = Engine::Application::AvailableMemory();  // -1 when it can't be told
    const auto remote = ::Backend::RemoteConfigManager::Instance;
    const int threshold = remote ? remote->GetLowMemoryThreshold() : freeRamAvailableThresholdMb;
    // An unknown amount doesn't count as low: with a threshold of 500, 499 is low, but 500 and -1
    // are not.
    IsLowMemory = available >= 1 && available < threshold;
    ::Core::Signals::Signals::Get<::Core::Signals::OnLessParticlesChanged>().Dispatch();
}

}
