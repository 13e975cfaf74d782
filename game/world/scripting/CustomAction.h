#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/character/statemachine/LookDirectionStateData.h"

namespace World::Actions {

// Something that designers make happen: a talk begins, a quest goes on, a door opens. It runs when its holder says so, at once or
// after a delay, which only the world's end calls off. What is done to a character derives from CharacterAction.
class CustomAction : public Engine::SharedObject {
public:
    void Invoke();

protected:
    // The effect waits for its delay.
    virtual void OnScheduledToInvoke() {}
    virtual void InvokeInternal() = 0;
    // Runs the effect now or after the delay; only with `announces` OnScheduledToInvoke tells of the wait.
    void Schedule(Engine::Callback<void()> effect, bool announces);

private:
    Engine::Routine InvokeInSeconds(float seconds, Engine::Callback<void()> effect, bool announces);

    ::Character::StateMachine::FloatRange delay;
    bool blockPlayerInputDuringDelay = false;

    REFLECTED
};

}
