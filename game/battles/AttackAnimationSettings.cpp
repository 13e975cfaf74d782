/*
 * Answers how far off an attack is shown, when its dodge, hit and finish fall, and which animator
 * state plays it. Offsets and timings come from reflected lists, where timings given for a
 * particular animator controller go before the defaults. State hashes and mirrored hands need no
 * settings object, since they follow from the enum alone.
 */
#include "game/battles/AttackAnimationSettings.h"

#include "engine/animate/AnimatorController.h"
#include "engine/object/Enum.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/AttackAnimation.h"
#include "game/util/AnimatorStrings.h"

#include <algorithm>

REFLECT(Battles::AttackAnimationOffset)
    FIELD(AttackAnimation)
    FIELD(Offset)
END

REFLECT(Battles::AttackAnimationTimings)
    FIELD(AttackAnimation)
    FIELD(DodgeTime)
    FIELD(HitTime)
    FIELD(FinishTime)
END

REFLECT(Battles::AttackAnimationTimingOverrides)
    FIELD(AnimatorControllers)
    FIELD(OverrideTimings)
END

REFLECT(Battles::AttackAnimationSettings, Engine::AssetObject)
    FIELD(_defaultOffsets)
    FIELD(_defaultTimings)
    FIELD(_overrideTimings)
END

namespace Battles {

template <class T>
static const T* Find(const std::vector<T>& entries, AttackAnimation animation) {
    // With duplicates the first entry wins. The pointer leads into the vector itself, so it holds
    // only until that vector changes.
    const auto found = std::ranges::find(entries, animation, &T::AttackAnimation);
    return found == entries.end() ? nullptr : &*found;
}

float AttackAnimationSettings::GetOffset(AttackAnimation animation) const {
    const auto* offset = Find(_defaultOffsets, animation);
    return offset ? offset->Offset : 0;
}

AttackAnimationTimings AttackAnimationSettings::GetTimings(
    AttackAnimation animation, const Engine::Asset<Engine::AnimatorController>& controller) const {
    // A matching controller whose list lacks this animation doesn't end the search: later
    // overrides are tried, then the defaults.
    for (const auto& overrides : _overrideTimings)
        if (std::ranges::find(overrides.AnimatorControllers, controller) != overrides.AnimatorControllers.end())
            if (const auto* timings = Find(overrides.OverrideTimings, animation)) return *timings;
    if (const auto* timings = Find(_defaultTimings, animation)) return *timings;
    // An unlisted animation still gets times from the struct's own initializers: dodge at 0.3, hit
    // at 0.5, finish at 1.
    return {.AttackAnimation = animation};
}

int AttackAnimationExtensions::GetAnimationStateHash(AttackAnimation animation) {
    using Names = ::Util::AnimatorStrings;
    switch (animation) {
        case AttackAnimation::None:
        case AttackAnimation::PunchRight:
        case AttackAnimation::SpecterPunchRight: return Names::PunchRight;
        case AttackAnimation::PunchLeft:
        case AttackAnimation::SpecterPunchLeft: return Names::PunchLeft;
        case AttackAnimation::VampireBite: return Names::VampireBiteAttack;
        // Here the enumerator's name is the text that is hashed, so AxeLeft hashes "AxeLeft". A
        // value outside the enum falls back to the right punch.
        default: return Engine::IsEnumMember(animation) ? Engine::StableHash(Engine::EnumName(animation)) : Names::PunchRight;
    }
}

AttackAnimation AttackAnimationExtensions::GetMirroredAnimation(AttackAnimation animation) {
    using enum AttackAnimation;
    static constexpr std::pair<AttackAnimation, AttackAnimation> hands[] = {
        {PunchRight, PunchLeft},
        {DaggerRight, DaggerLeft},
        {MaceRight, MaceLeft},
        {SwordRight, SwordLeft},
        {AxeRight, AxeLeft},
        {RapierRight, RapierLeft},
        {SpearRight, SpearLeft},
        {KatanaRight, KatanaLeft},
        {ShieldRight, ShieldLeft},
        {HammerRight, HammerLeft},
        {SpecterPunchRight, SpecterPunchLeft},
    };
    // Works both ways, so mirroring twice gives the first animation back. Those without a pair,
    // such as SpellCast, come back unchanged.
    for (const auto& [right, left] : hands) {
        if (animation == right) return left;
        if (animation == left) return right;
    }
    return animation;
}

}
