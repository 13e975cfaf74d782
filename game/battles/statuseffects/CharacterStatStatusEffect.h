/*
 * Declares the base for effects that change their carrier's stats for as long as they last. A
 * subclass hands over its list of changes at construction, and the carrier's sums are dropped at
 * setup so that they are asked for again through GetCharacterStatModification.
 */
#pragma once
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/CharacterStatModification.h"

#include <optional>
#include <vector>

namespace Battles::StatusEffects {

// Changes stats while it lives. Of several changes to one stat the first holds.
class CharacterStatStatusEffect : public StatusEffect {
public:
    using Modifications = std::vector<::Character::CharacterStatModification>;

    CharacterStatStatusEffect(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target,
        StatusEffects::StatusEffectId id, StatusEffects::StatusEffectType type, Modifications modifications, int turns)
        : StatusEffect(source, target, turns), _modifications(std::move(modifications)), _id(id), _type(type) {}

    StatusEffects::StatusEffectId StatusEffectId() const override { return _id; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return _type; }
    std::string StatusEffectName() const override { return StatusEffectIdExtensions::GetLocalizedName(StatusEffectId()); }
    std::string StatusEffectDescription() const override;

    // The values as they were handed in. GetCharacterStatModification may answer with others, as
    // the stacking effects do.
    const Modifications& CharacterStatModifications() const { return _modifications; }
    virtual std::optional<::Character::CharacterStatModification> GetCharacterStatModification(::Character::CharacterStat stat) const;
    // The carrier adds up anew.
    void UpdateStats();

protected:
    void SetupInternal() override;

    // Whoever alters these after setup, or alters what is answered from them, must call
    // UpdateStats, or the carrier can go on with cached sums.
    Modifications _modifications;

private:
    StatusEffects::StatusEffectId _id;
    StatusEffects::StatusEffectType _type;
};

}
