/*
 * Copies an animator's current state and its parameters into a snapshot and plays them back later.
 * Parameters are sorted by kind into three maps under the hashes of their names, and RestoreState
 * hands each map to the matching setter.
 */
#include "game/util/AnimatorStateData.h"

#include "engine/animate/Animator.h"
#include "engine/animate/AnimatorController.h"
#include "engine/object/Reflect.h"

REFLECT(Util::ExtensionMethods::AnimatorStateData)
    FIELD(CurrentState)
    FIELD(NormalizedTime)
    FIELD(BoolParameters)
    FIELD(FloatParameters)
    FIELD(IntParameters)
END

namespace Util::ExtensionMethods {

// Makes a new snapshot; the overload below refills one that the caller already has.
Engine::Shared<AnimatorStateData> AnimatorExtensionMethods::GetStateData(const Engine::Animator& animator) {
    auto data = Engine::MakeShared<AnimatorStateData>();
    GetStateData(animator, *data);
    return data;
}

void AnimatorExtensionMethods::GetStateData(const Engine::Animator& animator, AnimatorStateData& data) {
    // Read once, so that hash and time belong to the same moment.
    const auto state = animator.CurrentState();
    data.CurrentState = state.Hash;
    data.NormalizedTime = state.NormalizedTime;
    // A reused snapshot would otherwise keep parameters of an earlier animator that the present
    // one doesn't have.
    data.BoolParameters->Clear();
    data.FloatParameters->Clear();
    data.IntParameters->Clear();
    for (const Engine::AnimatorParameter& parameter : animator.Parameters()) switch (parameter.Kind) {
            case Engine::ParameterKind::Float: data.SetFloat(parameter.Hash, animator.GetFloat(parameter.Hash)); break;
            case Engine::ParameterKind::Int: data.SetInt(parameter.Hash, animator.GetInt(parameter.Hash)); break;
            case Engine::ParameterKind::Bool: data.SetBool(parameter.Hash, animator.GetBool(parameter.Hash)); break;
            case Engine::ParameterKind::Trigger: break;
        }
}

void AnimatorExtensionMethods::RestoreState(Engine::Animator& animator, const AnimatorStateData& data) {
    // Drops the whole loops: a time of 2.75 resumes at 0.75, three quarters through the state.
    animator.Play(data.CurrentState, 0, std::fmod(data.NormalizedTime, 1.0f));
    // The keys are hashes already, so nothing is hashed again here.
    for (const auto& [name, value] : *data.BoolParameters) animator.SetBool(name, value);
    for (const auto& [name, value] : *data.FloatParameters) animator.SetFloat(name, value);
    for (const auto& [name, value] : *data.IntParameters) animator.SetInt(name, value);
}

}
