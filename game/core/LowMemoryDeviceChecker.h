#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Util {

// Looks once, shortly after the start, whether the phone has little memory left. Such a phone shows fewer particles unless the
// player wants them.
class LowMemoryDeviceChecker : public Engine::Component {
public:
    static bool IsLowMemory;

protected:
    void OnStarted() override;

private:
    Engine::Routine CheckRoutine();

    int freeRamAvailableThresholdMb = 500;

    REFLECTED
};

}
