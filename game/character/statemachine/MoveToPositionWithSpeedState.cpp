/*
 * Walks a character's body to a place at the pace of his movement speed, along a found path or
 * straight. Both ways end in Begin, which gives the tween its easing, its identity and its
 * callbacks. Direction and animator values are kept in fields: LookAlong changes them at the start
 * of a straight walk or at a corner, and UpdateAnimator sets them again at each step. Completion
 * of the tween completes the state.
 */
#include "game/character/statemachine/MoveToPositionWithSpeedState.h"

#include "engine/object/Reflect.h"
#include "engine/physics/BodyTweens.h"
#include "game/character/Character.h"
#include "game/character/CharacterTables.h"
#include "game/character/statemachine/Pathing.h"
#include "game/util/VectorExtensions.h"

REFLECT(Character::StateMachine::MoveToPositionWithSpeedStateData, Character::StateMachine::StateData)
    FIELD(destination)
    FIELD(movementSpeed)
    FIELD(collisionPreset)
    FIELD(usePathing)
END
REFLECT(Character::StateMachine::MoveToPositionWithSpeedState, Character::StateMachine::State)
    FIELD(_data)
END

namespace Character::StateMachine {

using Engine::Vector2;

void MoveToPositionWithSpeedStateData::SetData(const StateData& copyFrom) {
    if (const auto* other = dynamic_cast<const MoveToPositionWithSpeedStateData*>(&copyFrom))
        SetData(other->destination, other->movementSpeed, other->collisionPreset, other->usePathing);
}

Engine::Shared<MoveToPositionWithSpeedStateData> MoveToPositionWithSpeedStateData::SetData(
    Engine::Vector3 place, MovementSpeed speed, CharacterCollisionPreset preset, bool aroundThings) {
    destination = place;
    movementSpeed = speed;
    collisionPreset = preset;
    usePathing = aroundThings;
    return Engine::SharedFromThis(this);
}

void MoveToPositionWithSpeedState::Enter() {
    CompletableState::Enter();
    Owner().SetRigidbodyType(Engine::BodyKind::Kinematic);
    Owner().SetCollidersPreset(_data->collisionPreset);
    // MoveWithPathing runs only when pathing is wanted; if it finds no way it has started no
    // tween, so the straight walk can take over.
    if (!_data->usePathing || !MoveWithPathing()) MoveWithSpeed();
}

void MoveToPositionWithSpeedState::Exit() {
    // Finds the tween by the identity set in Begin, whichever of the two walks created it.
    Engine::Tween::KillAll(this);
    StopBody();
    Owner().StandStill();
    CompletableState::Exit();
}

// The horizontal part of the velocity serves as the speed in every direction, for the tween and
// the animator alike.
float MoveToPositionWithSpeedState::Speed() const { return MovementSpeedExtensions::GetVelocity(_data->movementSpeed).X; }

bool MoveToPositionWithSpeedState::MoveWithPathing() {
    // The path is kept in a field because OnWaypointChanged reads its corners while the walk goes
    // on.
    if (!FindPath(Owner().Owner().Position(), _data->destination, _navMeshPath)) return false;
    Begin(Engine::MoveBodyAlong(*Owner().Rigidbody2D(), _navMeshPath.Corners, Speed(), Engine::PathKind::Linear,
        {this, &MoveToPositionWithSpeedState::OnWaypointChanged}));
    return true;
}

void MoveToPositionWithSpeedState::MoveWithSpeed() {
    LookAlong(_data->destination - Owner().Owner().Position());
    Begin(Engine::MoveBodyAtSpeed(*Owner().Rigidbody2D(), _data->destination, Speed()));
}

void MoveToPositionWithSpeedState::Begin(Engine::Tween walk) {
    walk.SetEase(Engine::Ease::Linear)
        .SetIdentity(this)
        .OnStep({this, &MoveToPositionWithSpeedState::UpdateAnimator})
        .OnComplete({this, &MoveToPositionWithSpeedState::OnComplete});
}

void MoveToPositionWithSpeedState::LookAlong(Vector2 way) {
    _animatorMovementDirection = way.Normalized();
    _lookDirection = ::Util::ExtensionMethods::VectorExtensions::GetMovementLookDirection(_animatorMovementDirection);
    UpdateAnimator();
}

void MoveToPositionWithSpeedState::OnWaypointChanged(int index) {
    // Looks from where he stands to the corner after the given one. With three corners, index 1
    // turns him to corner 2; index 2 would ask for corner 3, which doesn't exist, so he keeps his
    // direction on arrival.
    const auto next = static_cast<std::size_t>(index + 1);
    if (next < _navMeshPath.Corners.size()) LookAlong(_navMeshPath.Corners[next] - Vector2(Owner().Owner().Position()));
}

void MoveToPositionWithSpeedState::UpdateAnimator() {
    Owner().SetLookDirection(_lookDirection);
    Owner().SetAnimatorMovementSpeed(Speed());
    Owner().SetAnimatorMovementDirection(_animatorMovementDirection);
}

}
