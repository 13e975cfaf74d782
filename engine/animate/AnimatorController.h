#pragma once
#include "engine/animate/AnimationClip.h"
#include "engine/object/TextForm.h"

#include <optional>

namespace Engine {

enum class ParameterKind { Float, Int, Bool, Trigger };

// Something that the game tells an animator, by which it chooses its movements.
struct AnimatorParameter {
    std::string Name;
    int Hash = 0;
    ParameterKind Kind = ParameterKind::Float;
    float Default = 0;
};

// "isTalking and not inBattle and movementSpeed > 0.1"
struct AnimatorCondition {
    struct Test {
        std::string Parameter;
        char Comparison;  // '!' for "not", '?' for a bare name; else = < >
        float Value;
        int Index = -1;  // of the parameter
    };
    std::vector<Test> Tests;
};

struct AnimatorTransition {
    std::string To;
    AnimatorCondition When;
    std::optional<float> After;  // the part of the movement that must be over; a whole one when there is no condition
    float Blend = 0.1f;          // seconds
    bool KeepsTime = false;      // goes on as far into the next movement as he was, as from walking to running
    int Target = -1;
};

struct AnimatorState {
    Asset<AnimationClip> Clip;  // none: stands still in the pose of the template
    float Speed = 1;
    std::string SpeedParameter;  // a float that multiplies the speed
    std::vector<AnimatorTransition> Transitions;
};

// Which movements there are and what leads from one to another, kept as a content file:
//
//     type: AnimatorController
//     Parameters: {movementSpeed: float, isDead: bool, flying: bool true, blink: trigger}
//     States:
//       Idle:
//         Clip: characters/human/Idle
//         Transitions: [{To: Walk, When: movementSpeed > 0.1}]
//       Walk: {Clip: characters/human/Walk, SpeedParameter: movementSpeed, Transitions: [{To: Idle, When: movementSpeed < 0.1}]}
//       GetHit: {Clip: characters/human/GetHit, Transitions: [{To: Idle}]}
//       Death: {Clip: characters/human/Death}
//     FromAnywhere: [{To: Death, When: isDead}]
//
// One that is like another with other clips: `Base: characters/human/Front`, `Clips: {Idle: characters/wolf/Idle}`.
class AnimatorController : public AssetObject {
public:
    struct NamedState : AnimatorState {
        std::string Name;
        int Hash = 0;
        int SpeedIndex = -1;
    };
    const std::vector<AnimatorParameter>& Parameters() const { return _parameters; }
    const std::vector<NamedState>& States() const { return _states; }
    int StartState() const { return _startState; }  // "Idle", else the first one
    const std::vector<AnimatorTransition>& FromAnywhere() const { return _fromAnywhere; }
    int FindParameter(int hash) const;  // -1 without one
    int FindState(int hash) const;

private:
    void Prepare();
    void Resolve(AnimatorTransition& transition) const;

    OrderedMap<std::string, std::string> _writtenParameters;
    OrderedMap<std::string, AnimatorState> _writtenStates;
    Asset<AnimatorController> _base;
    OrderedMap<std::string, Asset<AnimationClip>> _clips;

    std::vector<AnimatorParameter> _parameters;
    std::vector<NamedState> _states;
    std::vector<AnimatorTransition> _fromAnywhere;
    int _startState = 0;

    REFLECTED
};

template <>
struct TextForm<AnimatorCondition> {
    static std::string ToText(const AnimatorCondition& condition);
    static AnimatorCondition FromText(std::string_view text);
};

}
