/*
 * Plays a named animation on the character's puppet and completes the state when the given seconds
 * are over. Enter starts a routine that takes both values from the state's data, so the data must
 * be set before the state is entered.
 */
#include "game/character/statemachine/TimedAnimationState.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"
#include "game/character/Character.h"
#include "game/presentation/PuppetController.h"

REFLECT(Character::StateMachine::TimedAnimationStateData, Character::StateMachine::StateData)
    FIELD(animationStateName)
    FIELD(duration)
END
REFLECT(Character::StateMachine::TimedAnimationState, Character::StateMachine::State)
    FIELD(_data)
END

namespace Character::StateMachine {

void TimedAnimationStateData::SetData(const StateData& copyFrom) {
    // Data of another type is ignored and leaves both fields as they were.
    if (const auto* other = dynamic_cast<const TimedAnimationStateData*>(&copyFrom)) SetData(other->animationStateName, other->duration);
}

Engine::Shared<TimedAnimationStateData> TimedAnimationStateData::SetData(std::string name, float seconds) {
    animationStateName = std::move(name);
    duration = seconds;
    return Engine::SharedFromThis(this);
}

void TimedAnimationState::Enter() {
    CompletableState::Enter();
    StartRoutine(PlayAnimation());
}

Engine::Routine TimedAnimationState::PlayAnimation() {
    if (const auto puppet = Owner().PuppetController()) puppet->PlayAnimationState(_data->animationStateName);
    co_await Engine::Seconds(_data->duration);
    // He may have switched to another state during the wait, and a state he has left must not
    // complete.
    if (IsCurrent()) OnComplete();
}

}
