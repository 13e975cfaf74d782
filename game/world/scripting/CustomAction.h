#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/character/statemachine/LookDirectionStateData.h"

namespace World::Actions {

// Something that designers make happen: a talk begins, a quest goes on, a door opens. It runs when its holder says so, at once or
// after a delay, which nothing can call off.
class CustomAction : public Engine::SharedObject {
public:
    void Invoke();

protected:
    // The effect waits for its delay.
    virtual void OnScheduledToInvoke() {}
    virtual void InvokeInternal() = 0;

private:
    Engine::Routine InvokeInSeconds(float seconds);

    ::Character::StateMachine::FloatRange delay;
    bool blockPlayerInputDuringDelay = false;

    REFLECTED
};

}
