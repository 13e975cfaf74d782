/*
 * Gives effects that consist of one number a common base, and makes a type for each out of an id
 * and a kind. ValueStatusEffect stores the number and finds name and description by the id, which
 * it asks of the derived class; ValueStatusEffectOf answers with its template arguments.
 */
#pragma once
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/StatusEffect.h"

namespace Battles::StatusEffects {

// An effect that is one number, which the rules of fights look up on its carrier.
class ValueStatusEffect : public StatusEffect {
public:
    float Value() const { return _value; }
    std::string StatusEffectName() const override { return StatusEffectIdExtensions::GetLocalizedName(StatusEffectId()); }
    std::string StatusEffectDescription() const override;

protected:
    ValueStatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target, float value, int turns)
        : StatusEffect(source, target, turns), _value(value) {}

private:
    // The description multiplies this by 100, so 0.25 is told to the player as 25.
    float _value;
};

// Different arguments give different types, so the aliases below can be told apart by type as well
// as by id. A new effect of this sort needs only another alias, and a description text under the
// name of its id.
template <StatusEffectId Id, StatusEffectType Type>
class ValueStatusEffectOf : public ValueStatusEffect {
public:
    ValueStatusEffectOf(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target, float value, int turns)
        : ValueStatusEffect(source, target, value, turns) {}
    StatusEffects::StatusEffectId StatusEffectId() const override { return Id; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return Type; }
};

using EtherealStatusEffect = ValueStatusEffectOf<StatusEffectId::Ethereal, StatusEffectType::Positive>;                  // chance to dodge
using EtherealPatienceStatusEffect = ValueStatusEffectOf<StatusEffectId::EtherealPatience, StatusEffectType::Positive>;  // the same
using HolySunStatusEffect = ValueStatusEffectOf<StatusEffectId::HolySun, StatusEffectType::Positive>;                // more focus each turn
using SilenceStatusEffect = ValueStatusEffectOf<StatusEffectId::Silence, StatusEffectType::Negative>;                // less focus each turn
using SwordAndDaggerStatusEffect = ValueStatusEffectOf<StatusEffectId::SwordAndDagger, StatusEffectType::Negative>;  // swords hurt more
using DaggerAndKatanaStatusEffect = ValueStatusEffectOf<StatusEffectId::DaggerAndKatana, StatusEffectType::Negative>;  // poison hurts more

}
