/*
 * Declares a timed standing state and its battle variant, which overrides the direction and
 * collision hooks that the base's Enter calls.
 */
#pragma once
#include "game/character/statemachine/CompletableState.h"
#include "game/character/statemachine/LookDirectionStateData.h"

namespace Character {
enum class CharacterCollisionPreset;
}

namespace Character::StateMachine {

// Stands and looks somewhere for a while. Pauses don't count.
class TimedIdleLookState : public CompletableState<TimedLookDirectionStateData> {
public:
    void Enter() override;
    void OnEnable() override;
    virtual LookDirection GetLookDirection() const;
    virtual CharacterCollisionPreset CollisionPreset() const;

private:
    Engine::Routine Update();

    // Enter sets both anew, so each entry counts from zero.
    float _targetDuration = 0, _elapsedTime = 0;

    REFLECTED
};

namespace Battle {

// Also makes the body dynamic, after the base's Enter has done its part.
class TimedBattleIdleLookState : public TimedIdleLookState {
public:
    void Enter() override;
    LookDirection GetLookDirection() const override;
    CharacterCollisionPreset CollisionPreset() const override;

    REFLECTED
};

}

}
