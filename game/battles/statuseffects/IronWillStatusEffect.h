/*
 * Carries extra armour as a single percentage modification and raises that number in place,
 * refreshing the carrier's stats after each rise.
 */
#pragma once
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"

#include <algorithm>

namespace Battles::StatusEffects::PassiveSkillStatusEffects {

// Armour of somebody who waits. It grows with each turn that he skips, up to a limit.
class IronWillStatusEffect : public CharacterStatStatusEffect {
public:
    IronWillStatusEffect(
        Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target, float armorPercentage, float maxPercentage)
        : CharacterStatStatusEffect(source, target, StatusEffects::StatusEffectId::IronWill, StatusEffects::StatusEffectType::Positive,
              {{::Character::CharacterStat::Armor, ::Character::ModificationType::Percentage, armorPercentage}}, -1),
          _maxPercentage(maxPercentage) {}

    void AddArmorPercentage(float percentage) {
        float& value = _modifications.front().Value;
        // Stops at the limit: from 0.25, a step of 0.1 under a limit of 0.3 gives 0.3, not 0.35.
        value = std::min(value + percentage, _maxPercentage);
        // The modification has changed behind the stats' back, so they must be worked out again
        // here.
        UpdateStats();
    }

private:
    float _maxPercentage;
};

}
