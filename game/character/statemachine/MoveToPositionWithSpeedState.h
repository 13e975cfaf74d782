/*
 * Declares a walk to a place at a given movement speed, with data that also chooses between a
 * straight line and a found path. The state keeps the path and the present direction, since the
 * tween's callbacks need them after Enter has returned.
 */
#pragma once
#include "engine/object/Vector.h"
#include "engine/physics/NavigationSurface.h"
#include "game/character/CharacterCollisionPreset.h"
#include "game/character/LookDirection.h"
#include "game/character/MovementSpeed.h"
#include "game/character/statemachine/CompletableState.h"

namespace Engine {
class Tween;
}

namespace Character::StateMachine {

class MoveToPositionWithSpeedStateData : public StateData {
public:
    Engine::Vector3 destination;
    MovementSpeed movementSpeed = MovementSpeed::NormalWalk;
    CharacterCollisionPreset collisionPreset = CharacterCollisionPreset::Default;
    bool usePathing = false;

    void SetData(const StateData& copyFrom) override;
    Engine::Shared<MoveToPositionWithSpeedStateData> SetData(
        Engine::Vector3 place, MovementSpeed speed, CharacterCollisionPreset preset, bool aroundThings);

    REFLECTED
};

// Walks somewhere: straight, or around what is in the way. Where no way leads there he goes straight after all.
class MoveToPositionWithSpeedState : public CompletableState<MoveToPositionWithSpeedStateData> {
public:
    void Enter() override;
    void Exit() override;

private:
    // False means that no path was found and no walk begun; the caller must then start the
    // straight one.
    bool MoveWithPathing();
    void MoveWithSpeed();
    void Begin(Engine::Tween walk);
    float Speed() const;
    void LookAlong(Engine::Vector2 way);
    void OnWaypointChanged(int index);
    void UpdateAnimator();

    // Filled by MoveWithPathing; a straight walk neither fills nor reads it.
    Engine::NavigationPath _navMeshPath;
    LookDirection _lookDirection = LookDirection::None;
    // Has length one, or none when there is no way to go; the speed goes to the animator
    // separately.
    Engine::Vector2 _animatorMovementDirection;

    REFLECTED
};

}
