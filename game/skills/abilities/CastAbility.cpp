/*
 * Runs a cast from the first movement to the last delay, and leaves the deed itself to derived
 * classes through Affect. The free functions find the front animator and the timings of a
 * movement, and other abilities can use them without being casts. The order is fixed: Begin,
 * movement, sounds, the question whether it can work, visual, hit, finish.
 */
#include "game/skills/abilities/CastAbility.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/battles/AttackAnimationSettings.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/core/YieldInstructions.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/SkillVisual.h"

REFLECT(Skills::Abilities::CastAbility, Skills::Abilities::Ability)
    FIELD(_attackAnimation)
    FIELD(_skillVisual)
    FIELD(_delayBeforeSkillVisual)
    FIELD(_delayAfterSkillAnimation)
END

namespace Skills::Abilities {

using ::Battles::AttackAnimation, ::Battles::AttackAnimationTimings;
namespace Animations = ::Battles::AttackAnimationExtensions;
using Who = Engine::Ref<::Character::Character>;

// --- movements ---

static Engine::Ref<Engine::Animator> FrontOf(const Who& source) {
    // A missing source or puppet gives an empty animator, which the callers have to expect.
    const auto puppet = source ? source->PuppetController() : Engine::Ref<::Character::PuppetController>();
    return puppet ? puppet->FrontAnimator() : Engine::Ref<Engine::Animator>();
}

void PlayMovement(const Who& source, AttackAnimation movement) {
    if (const auto front = FrontOf(source)) front->Play(Animations::GetAnimationStateHash(movement));
}

AttackAnimation MirroredWith(const Who& source, AttackAnimation movement) {
    const auto puppet = source ? source->PuppetController() : Engine::Ref<::Character::PuppetController>();
    return puppet && puppet->IsFlipped() ? Animations::GetMirroredAnimation(movement) : movement;
}

// Two movements are needed, because the animator may show the mirrored one while the timings are
// looked up under the plain one. The last parameter picks which timing to wait for.
static Engine::Routine WaitFor(Who source, AttackAnimation shown, AttackAnimation timedBy, float AttackAnimationTimings::* moment) {
    const auto front = FrontOf(source);
    const auto settings = ::Battles::BattleController::Instance ? ::Battles::BattleController::Instance->AttackAnimationSettings()
                                                                : Engine::Asset<::Battles::AttackAnimationSettings>();
    // Without settings or an animator, the timings are those that the struct sets up for itself
    // from the movement.
    const AttackAnimationTimings timings =
        settings && front ? settings->GetTimings(timedBy, front->Controller()) : AttackAnimationTimings{timedBy};
    co_await ::Util::YieldInstructions::WaitForAnimatorStateNormalizedTime(
        front, Animations::GetAnimationStateHash(shown), timings.*moment);
}

Engine::Routine WaitForHit(Who source, AttackAnimation shown, AttackAnimation timedBy) {
    return WaitFor(source, shown, timedBy, &AttackAnimationTimings::HitTime);
}
Engine::Routine WaitForFinish(Who source, AttackAnimation shown, AttackAnimation timedBy) {
    return WaitFor(source, shown, timedBy, &AttackAnimationTimings::FinishTime);
}

// --- the deed ---

AttackAnimation CastAbility::GetAttackAnimation(std::optional<bool>) const {
    // The argument is ignored: the source's own figure decides. Without instance data the movement
    // stays as it is.
    return MirroredWith(InstanceData() ? InstanceData()->Source : Who(), _attackAnimation);
}

Engine::Routine CastAbility::PerformAbilityRoutine() {
    const Who source = InstanceData()->Source, target = InstanceData()->Target;
    Begin(source, target);
    // Asked after Begin, so a turn made there still counts for the mirroring.
    const AttackAnimation movement = GetAttackAnimation();
    PlayMovement(source, movement);
    PlayFirstSounds();
    // One frame passes even when the delay is 0.
    co_await Engine::NextFrame();
    if (_delayBeforeSkillVisual > 0) co_await Engine::Seconds(_delayBeforeSkillVisual);
    // Asked only after the delay, so it judges the state at that time. A no skips the visual, the
    // wait for the hit and the deed, but the movement's end and the last delay still follow.
    if (CanAffect(source, target)) {
        SkillVisual::Show(_skillVisual, source, target);
        co_await WaitForHit(source, movement, _attackAnimation);
        // Either of them may be gone after the wait, so Affect can count on both.
        if (source && target) Affect(source, target);
    }
    if (FinishesMovement()) co_await WaitForFinish(source, movement, _attackAnimation);
    if (_delayAfterSkillAnimation > 0) co_await Engine::Seconds(_delayAfterSkillAnimation);
}

Engine::Shared<AbilityData> SelfCastAbility::GenerateAbilityData(Who source) const {
    // The base fills in everything first; only the target is replaced.
    const auto data = CastAbility::GenerateAbilityData(source);
    data->Target = source;
    return data;
}

}
