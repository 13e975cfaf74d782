/*
 * Moves a character's body to a place in a given time and reports completion afterwards. Enter
 * either puts him there at once or starts a linear tween, whose steps keep the animator up to
 * date. The end of the tween starts a routine that completes the state one frame later. Exit kills
 * the tween by the identity it got in Enter.
 */
#include "game/character/statemachine/MoveToPositionOverTimeState.h"

#include "engine/object/Reflect.h"
#include "engine/physics/BodyTweens.h"
#include "game/character/Character.h"
#include "game/util/FloatExtensions.h"
#include "game/util/VectorExtensions.h"

REFLECT(Character::StateMachine::MoveToPositionOverTimeStateData, Character::StateMachine::StateData)
    FIELD(destination)
    FIELD(duration)
    FIELD(collisionPreset)
END
REFLECT(Character::StateMachine::MoveToPositionOverTimeState, Character::StateMachine::State)
    FIELD(_data)
END

namespace Character::StateMachine {

void MoveToPositionOverTimeStateData::SetData(const StateData& copyFrom) {
    if (const auto* other = dynamic_cast<const MoveToPositionOverTimeStateData*>(&copyFrom))
        SetData(other->destination, other->duration, other->collisionPreset);
}

Engine::Shared<MoveToPositionOverTimeStateData> MoveToPositionOverTimeStateData::SetData(
    Engine::Vector3 place, float seconds, CharacterCollisionPreset preset) {
    destination = place;
    duration = seconds;
    collisionPreset = preset;
    return Engine::SharedFromThis(this);
}

void MoveToPositionOverTimeState::Enter() {
    CompletableState::Enter();
    // Must come before the division by the duration below. On this path no tween starts, and body
    // kind and collision preset stay as they are.
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(_data->duration, 0)) {
        Owner().Owner().SetPosition(_data->destination);
        OnComplete();
        return;
    }
    Owner().SetRigidbodyType(Engine::BodyKind::Kinematic);
    Owner().SetCollidersPreset(_data->collisionPreset);
    const Engine::Vector3 way = _data->destination - Owner().Owner().Position();
    _lookDirection = ::Util::ExtensionMethods::VectorExtensions::GetMovementLookDirection(way);
    // The animation fits the real pace: 6 units in 3 seconds give a speed of 2.
    _animatorMovementSpeed = way.Length() / _data->duration;
    Engine::MoveBodyTo(*Owner().Rigidbody2D(), _data->destination, _data->duration)
        .SetEase(Engine::Ease::Linear)
        .SetIdentity(this)
        .OnStep({this, &MoveToPositionOverTimeState::UpdateAnimator})
        .OnKill({this, &MoveToPositionOverTimeState::OnTweenComplete});
    UpdateAnimator();
}

void MoveToPositionOverTimeState::Exit() {
    // The tween goes first, so that it doesn't push on a body that has just been stopped.
    Engine::Tween::KillAll(this);
    StopBody();
    Owner().StandStill();
    CompletableState::Exit();
}

void MoveToPositionOverTimeState::UpdateAnimator() {
    Owner().SetAnimatorMovementSpeed(_animatorMovementSpeed);
    Owner().SetLookDirection(_lookDirection);
}

void MoveToPositionOverTimeState::OnTweenComplete() { StartRoutine(CompleteInNextFrame()); }

Engine::Routine MoveToPositionOverTimeState::CompleteInNextFrame() {
    co_await Engine::NextFrame();
    // A frame has passed, and the state may have been left in it; a state that is no longer
    // current must not report that it is done.
    if (IsCurrent()) OnComplete();
}

}
