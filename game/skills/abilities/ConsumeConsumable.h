/*
 * Declares the ability to use up an item, whose data are made by a method of its own.
 */
#pragma once
#include "game/skills/abilities/Ability.h"

namespace Skills::Abilities {

// Drinks or eats something, as the deed of a turn.
class ConsumeConsumable : public Ability {
public:
    ConsumeConsumable() : Ability(false) {}

    std::string GetDescription(Engine::Ref<::Character::Character>, int) const override { return Description().Get(); }
    Engine::Shared<AbilityData> GenerateAbilityData(Engine::Ref<::Character::Character> source) const override;
    // The only way to get data for this ability. User and target are both the source, and the item
    // travels along.
    Engine::Shared<ConsumeConsumableAbilityData> GetAbilityData(
        Engine::Ref<::Character::Character> source, Engine::Shared<PersistentItem> consumable) const;
    ::Battles::AttackAnimation GetAttackAnimation(std::optional<bool> isFlipped = {}) const override;
    Engine::Routine PerformAbilityRoutine() override;

    REFLECTED
};

}
