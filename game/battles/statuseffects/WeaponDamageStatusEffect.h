/*
 * Holds a change in weapon damage as a value and its kind of modification, and leaves applying it
 * to whoever reads the two.
 */
#pragma once
#include "game/battles/statuseffects/StatusEffect.h"

namespace Character {
enum class ModificationType;
}

namespace Battles::StatusEffects {

// Changes what its carrier's weapons do.
class WeaponDamageStatusEffect : public StatusEffect {
public:
    // The id is passed in, not fixed by the class, so effects with different names can share it.
    WeaponDamageStatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target,
        StatusEffects::StatusEffectId id, ::Character::ModificationType modificationType, float value, int turns)
        : StatusEffect(source, target, turns), _id(id), _modificationType(modificationType), _value(value) {}

    float Value() const { return _value; }
    ::Character::ModificationType ModificationType() const { return _modificationType; }

    StatusEffects::StatusEffectId StatusEffectId() const override { return _id; }
    StatusEffects::StatusEffectType StatusEffectType() const override;
    std::string StatusEffectName() const override { return StatusEffectIdExtensions::GetLocalizedName(_id); }
    std::string StatusEffectDescription() const override;

private:
    StatusEffects::StatusEffectId _id;
    ::Character::ModificationType _modificationType;
    // Flat points or a fraction, depending on _modificationType. Its sign decides whether the
    // effect is Positive or Negative.
    float _value;
};

}
