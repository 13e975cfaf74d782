#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

// Lets the animator beside it blink now and then.
class BlinkController : public Engine::Component {
protected:
    void OnStarted() override;
    void OnEnabled() override;

private:
    Engine::Routine BlinkRoutine();

    float BlinkIntervalMin = 4, BlinkIntervalMax = 8;  // seconds
    bool _hasStarted = false;

    REFLECTED
};
