/*
 * Answers questions about a character's animator by polling it. Setup starts a routine that
 * compares the present answer each frame with the one the holder got last, and calls the holder
 * back when they differ; CleanUp ends it. The derived conditions add just their comparison, made
 * on the animator that the base class finds for them.
 */
#include "game/world/scripting/AnimatorConditions.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"
#include "game/character/Character.h"
#include "game/core/CoroutineManager.h"
#include "game/presentation/PuppetController.h"

REFLECT(World::ConditionalEvents::AnimatorCondition, World::ConditionalEvents::Condition)
    FIELD(_character)
END
REFLECT(World::ConditionalEvents::CharacterAnimatorStateCondition, World::ConditionalEvents::AnimatorCondition)
    FIELD(_stateName)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::CharacterBoolAnimatorParameterCondition, World::ConditionalEvents::AnimatorCondition)
    FIELD(_parameterName)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::CharacterFloatAnimatorParameterCondition, World::ConditionalEvents::AnimatorCondition)
    FIELD(_parameterName)
    FIELD(_comparison)
    FIELD(_condition)
END

namespace World::ConditionalEvents {

void AnimatorCondition::Setup(Engine::Callback<void()> reevaluate) {
    // The callback has to be in place before Watch runs, because Watch calls it.
    Condition::Setup(std::move(reevaluate));
    _routine = ::Util::CoroutineManager::CoroutineManager::StartRoutine(Watch());
}
void AnimatorCondition::CleanUp() {
    ::Util::CoroutineManager::CoroutineManager::StopRoutine(_routine);
    // Comes after the routine has stopped, so that Watch can't call a callback that was already
    // emptied.
    Condition::CleanUp();
}

// Only the holder's own question changes what was answered last.
Engine::Routine AnimatorCondition::Watch() {
    while (true) {
        // Nothing is reported until the holder has asked once. Peek doesn't store its answer, so
        // if the last one was true and it is false now, the callback comes again every frame until
        // the holder calls IsConditionMet.
        if (LastEvaluation() && *LastEvaluation() != Peek()) Reevaluate();
        co_await Engine::NextFrame();
    }
}

// Looked up anew for each question, so a puppet that appears or goes between two frames is taken
// into account.
Engine::Ref<Engine::Animator> AnimatorCondition::Animator() const {
    const auto puppet = _character ? _character->PuppetController() : nullptr;
    return puppet ? puppet->GetActiveAnimator() : nullptr;
}

bool CharacterAnimatorStateCondition::IsConditionMetInternal() {
    const auto animator = Animator();
    // No animator counts as "not in that state": with _condition false the condition is then met,
    // with true it isn't.
    return (animator && animator->CurrentState().Hash == Engine::AnimatorName(_stateName).Hash) == _condition;
}
bool CharacterBoolAnimatorParameterCondition::IsConditionMetInternal() {
    const auto animator = Animator();
    return (animator && animator->GetBool(_parameterName)) == _condition;
}
bool CharacterFloatAnimatorParameterCondition::IsConditionMetInternal() {
    const auto animator = Animator();
    // Without an animator the parameter counts as 0, so a test for less than 1 would hold.
    return ::Util::ValueComparisonExtensions::Evaluate(_comparison, animator ? animator->GetFloat(_parameterName) : 0, _condition);
}

}
