/*
 * A sign that listens to nothing and changes no numbers: it only answers questions about itself,
 * with a name, a text drawn from the buff it was made with, and the rules for when it may go.
 */
#pragma once
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/world/areas/BelltowerBuff.h"

namespace Battles::StatusEffects {

// The sign of a bell's blessing. What the blessing does, the player's numbers know by themselves.
class BelltowerBuffStatusEffect : public StatusEffect {
public:
    BelltowerBuffStatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target,
        ::World::BelltowerBuff buff, bool doNotCleanUpAtEndOfBattle)
        : StatusEffect(source, target, -1), _buff(buff), _doNotCleanUpAtEndOfBattle(doNotCleanUpAtEndOfBattle) {}

    // The return type is qualified because the method's own name hides the enum's inside the
    // class.
    StatusEffects::StatusEffectId StatusEffectId() const override { return StatusEffects::StatusEffectId::BelltowerBuff; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return StatusEffects::StatusEffectType::Positive; }
    std::string StatusEffectName() const override { return StatusEffectIdExtensions::GetLocalizedName(StatusEffectId()); }
    // Built from the buff at each call, so no second copy of the numbers has to be kept in step.
    std::string StatusEffectDescription() const override {
        return ::World::BelltowerBuffExtensions::GetCharacterStatModification(_buff).ToString();
    }
    bool IsRemovable() const override { return false; }
    // Whoever makes the effect decides this, while outlasting death is fixed.
    bool DoNotCleanUpAtEndOfBattle() const override { return _doNotCleanUpAtEndOfBattle; }
    bool DoNotCleanUpAtDeath() const override { return true; }

private:
    ::World::BelltowerBuff _buff;
    bool _doNotCleanUpAtEndOfBattle;
};

}
