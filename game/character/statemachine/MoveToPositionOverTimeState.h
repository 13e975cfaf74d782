/*
 * Declares a timed move to a place, together with the data that tells where to, how long and with
 * which collision preset.
 */
#pragma once
#include "engine/object/Vector.h"
#include "game/character/CharacterCollisionPreset.h"
#include "game/character/LookDirection.h"
#include "game/character/statemachine/CompletableState.h"

namespace Character::StateMachine {

class MoveToPositionOverTimeStateData : public StateData {
public:
    Engine::Vector3 destination;
    float duration = 0;
    CharacterCollisionPreset collisionPreset = CharacterCollisionPreset::Default;

    void SetData(const StateData& copyFrom) override;
    Engine::Shared<MoveToPositionOverTimeStateData> SetData(Engine::Vector3 place, float seconds, CharacterCollisionPreset preset);

    REFLECTED
};

// Is somewhere else after a given time, however far that is. Without time he stands there at once.
class MoveToPositionOverTimeState : public CompletableState<MoveToPositionOverTimeStateData> {
public:
    void Enter() override;
    void Exit() override;

private:
    void UpdateAnimator();
    void OnTweenComplete();
    Engine::Routine CompleteInNextFrame();

    // Worked out once in Enter and set again at each tween step; the way is straight, so neither
    // value changes until the state is entered anew.
    LookDirection _lookDirection = LookDirection::None;
    // Length of the way divided by the duration, for the animator alone: the tween gets its pace
    // from the duration.
    float _animatorMovementSpeed = 0;

    REFLECTED
};

}
