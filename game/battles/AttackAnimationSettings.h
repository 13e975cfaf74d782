#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <vector>

namespace Engine {
class AnimatorController;
}

namespace Battles {

enum class AttackAnimation;

// How far from its target an attack is shown.
struct AttackAnimationOffset {
    ::Battles::AttackAnimation AttackAnimation{};
    float Offset = 0;
};

// When something happens in a movement: 0 is its start, 1 its end.
struct AttackAnimationTimings {
    ::Battles::AttackAnimation AttackAnimation{};
    float DodgeTime = 0.3f;  // the target begins to dodge
    float HitTime = 0.5f;    // the blow lands
    float FinishTime = 1;
};

// Other times, for figures that move in their own way.
struct AttackAnimationTimingOverrides {
    std::vector<Engine::Asset<Engine::AnimatorController>> AnimatorControllers;
    std::vector<AttackAnimationTimings> OverrideTimings;
};

// Where and when each attack strikes.
class AttackAnimationSettings : public Engine::AssetObject {
public:
    float GetOffset(AttackAnimation animation) const;
    AttackAnimationTimings GetTimings(AttackAnimation animation, const Engine::Asset<Engine::AnimatorController>& controller) const;

private:
    std::vector<AttackAnimationOffset> _defaultOffsets;
    std::vector<AttackAnimationTimings> _defaultTimings;
    std::vector<AttackAnimationTimingOverrides> _overrideTimings;

    REFLECTED
};

namespace AttackAnimationExtensions {
// The state of a figure's animator that shows it.
int GetAnimationStateHash(AttackAnimation animation);
// The same with the other hand, for figures that are mirrored.
AttackAnimation GetMirroredAnimation(AttackAnimation animation);
}

}
