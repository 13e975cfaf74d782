#include "game/presentation/BlinkController.h"

#include "engine/animate/Animator.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"

REFLECT(BlinkController, Engine::Component)
    FIELD(BlinkIntervalMin)
    FIELD(BlinkIntervalMax)
END

void BlinkController::OnStarted() {
    Component::OnStarted();
    _hasStarted = true;
    StartRoutine(BlinkRoutine());
}

// A puppet is switched off with its rig, and its routines with it.
void BlinkController::OnEnabled() {
    Component::OnEnabled();
    if (_hasStarted) StartRoutine(BlinkRoutine());
}

Engine::Routine BlinkController::BlinkRoutine() {
    // For the eye alone: the game's own random numbers must not notice it.
    static Engine::RandomGenerator generator(11);
    while (true) {
        co_await Engine::Seconds(static_cast<double>(generator.Range(BlinkIntervalMin, BlinkIntervalMax)));
        Get<Engine::Animator>()->SetTrigger("blink");
    }
}
