#pragma once
#include "game/character/statemachine/CompletableState.h"

#include <string>

namespace Character::StateMachine {

class TimedAnimationStateData : public StateData {
public:
    std::string animationStateName;
    float duration = 0;

    bool IsValid() const override { return !animationStateName.empty(); }
    void SetData(const StateData& copyFrom) override;
    Engine::Shared<TimedAnimationStateData> SetData(std::string name, float seconds);

    REFLECTED
};

// Plays a movement of his figure for a while. Where he looks and what he bumps into stays as it is.
class TimedAnimationState : public CompletableState<TimedAnimationStateData> {
public:
    void Enter() override;

private:
    Engine::Routine PlayAnimation();

    REFLECTED
};

}
