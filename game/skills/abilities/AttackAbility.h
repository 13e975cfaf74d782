#pragma once
#include "game/battles/AttackAnimation.h"
#include "game/items/DamageType.h"
#include "game/skills/abilities/Ability.h"

#include <functional>
#include <utility>

namespace Skills::Abilities {

// An ability that strikes its target once.
class AttackAbility : public Ability {
public:
    ::DamageType DamageType() const { return _damageType; }
    // Before armour and resistances.
    virtual std::pair<int, int> GetBaseDamageRange(Engine::Ref<::Character::Character> character) const = 0;
    // Rolls the blow, in the fight's own luck.
    virtual ::Util::AttackResult GenerateAttackResultFromInstanceData() const;
    ::Battles::AttackAnimation GetAttackAnimation(std::optional<bool> isFlipped = {}) const override;
    Engine::Routine PerformAbilityRoutine() override;

protected:
    ::Battles::AttackAnimation Mirrored(::Battles::AttackAnimation animation, const AbilityData* data, std::optional<bool> isFlipped) const;
    // Shows it, and waits for its end. Something else may happen on the way: 0 is its start, 1 its end.
    struct Moment {
        float NormalizedTime;
        std::function<void()> Happens;
    };
    Engine::Routine Strike(::Util::AttackResult result, ::Battles::AttackAnimation animation, Moment moment = {});

    ::Battles::AttackAnimation _attackAnimation = ::Battles::AttackAnimation::PunchRight;
    ::DamageType _damageType{};

    REFLECTED
};

class SimpleRandomDamageAttackAbility : public AttackAbility {
public:
    std::pair<int, int> GetBaseDamageRange(Engine::Ref<::Character::Character> character) const override;

private:
    int _minDamage = 0, _maxDamage = 0;

    REFLECTED
};

}
