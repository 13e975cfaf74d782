/*
 * Declares a state that stands facing the direction in its data, and a fight variant that replaces
 * the direction and the collision preset.
 */
#pragma once
#include "game/character/statemachine/LookDirectionStateData.h"
#include "game/character/statemachine/State.h"

namespace Character {
enum class CharacterCollisionPreset;
}

namespace Character::StateMachine {

// Stands and looks somewhere.
class IdleLookState : public DataState<LookDirectionStateData> {
public:
    void Enter() override;
    // Enter starts no routine and adds no listener, so there is nothing to end here.
    void Exit() override {}
    virtual LookDirection GetLookDirection() const;
    virtual CharacterCollisionPreset CollisionPreset() const;

    REFLECTED
};

namespace Battle {

// In a fight one always sees the fighters' faces.
class BattleIdleLookState : public IdleLookState {
public:
    void Enter() override;
    LookDirection GetLookDirection() const override;
    CharacterCollisionPreset CollisionPreset() const override;

    REFLECTED
};

}

}
