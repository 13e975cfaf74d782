#pragma once
#include "game/battles/AttackAnimation.h"
#include "game/skills/abilities/Ability.h"

namespace Engine {
class Animator;
class Template;
}

namespace Skills::Abilities {

// Done from where one stands: a movement, something to see, and in the moment of the blow the deed itself. Derived abilities say only what
// that is:
//
//     void Thorns::Affect(const Who& source, const Who& target) { target->AddStatusEffect(...); }
class CastAbility : public Ability {
public:
    // Always with its user's figure.
    ::Battles::AttackAnimation GetAttackAnimation(std::optional<bool> isFlipped = {}) const override;
    Engine::Routine PerformAbilityRoutine() override;

protected:
    using Who = Engine::Ref<::Character::Character>;

    // In seconds: before anything is seen, and after the movement. Designers may change both.
    explicit CastAbility(float delayBeforeSkillVisual = 0, float delayAfterSkillAnimation = 0)
        : Ability(false), _delayBeforeSkillVisual(delayBeforeSkillVisual), _delayAfterSkillAnimation(delayAfterSkillAnimation) {}

    virtual void PlayFirstSounds() const { PlayAbilityAudio(); }
    // Before he begins to move.
    virtual void Begin(const Who& /*source*/, const Who& /*target*/) {}
    // False: nothing comes of it, and nothing is seen but the movement.
    virtual bool CanAffect(const Who& /*source*/, const Who& /*target*/) const { return true; }
    virtual void Affect(const Who& source, const Who& target) = 0;
    // False: the last delay begins with the deed.
    virtual bool FinishesMovement() const { return true; }

    ::Battles::AttackAnimation _attackAnimation = ::Battles::AttackAnimation::Buff;
    Engine::Asset<Engine::Template> _skillVisual;
    float _delayBeforeSkillVisual, _delayAfterSkillAnimation;

    REFLECTED
};

// Its user is its target.
class SelfCastAbility : public CastAbility {
public:
    Engine::Shared<AbilityData> GenerateAbilityData(Engine::Ref<::Character::Character> source) const override;

protected:
    using CastAbility::CastAbility;
};

// Waits until the movement that his front shows has come so far. Over at once without a figure.
Engine::Routine WaitForHit(
    Engine::Ref<::Character::Character> source, ::Battles::AttackAnimation shown, ::Battles::AttackAnimation timedBy);
Engine::Routine WaitForFinish(
    Engine::Ref<::Character::Character> source, ::Battles::AttackAnimation shown, ::Battles::AttackAnimation timedBy);
void PlayMovement(const Engine::Ref<::Character::Character>& source, ::Battles::AttackAnimation movement);
::Battles::AttackAnimation MirroredWith(const Engine::Ref<::Character::Character>& source, ::Battles::AttackAnimation movement);

}
