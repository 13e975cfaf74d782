#pragma once
#include "game/skills/abilities/AttackAbility.h"

class PersistentItem;

namespace Skills::Abilities {

// A blow with what one hand holds: each kind of weapon has its own, and so has the fist. The hand counts as it is when he strikes.
class RegularWeaponAttackAbility : public AttackAbility {
public:
    static constexpr int ComboFocusCost = 20;

    std::string GetDescription(Engine::Ref<::Character::Character>, int) const override { return Description().Get(); }
    Engine::Shared<AbilityData> GenerateAbilityData(Engine::Ref<::Character::Character> source) const override;
    Engine::Shared<RegularWeaponAttackAbilityData> GenerateAbilityData(const WeaponAttack& attack) const;
    // For what lies in the hand; without an item: the fist. Raises an error when the game has none.
    static Engine::Asset<RegularWeaponAttackAbility> GetProperAbilityBasedOnPersistentItem(const Engine::Shared<PersistentItem>& item);
    // None when the game has none.
    static Engine::Asset<RegularWeaponAttackAbility> Find(::Skills::SkillID blow);
    // With what he holds there now; none when the game has none.
    static Engine::Asset<RegularWeaponAttackAbility> Find(const Engine::Ref<::Character::Character>& character, ::HeldInHand hand);

    static std::pair<int, int> GetDamageRange(Engine::Ref<::Character::Character> character, const Engine::Shared<PersistentItem>& item,
        int chargeFocus, int comboFocus, float weaponDamageModifier);
    // What the weapon in that hand does besides damage.
    static void AddMechanic(::Util::AttackResult& result, const Engine::Ref<::Character::Character>& source,
        const Engine::Ref<::Character::Character>& target, ::HeldInHand hand);
    std::pair<int, int> GetBaseDamageRange(Engine::Ref<::Character::Character> character) const override;
    ::Util::AttackResult GenerateAttackResultFromInstanceData() const override;
    ::Battles::AttackAnimation GetAttackAnimation(std::optional<bool> isFlipped = {}) const override;
    Engine::Routine PerformAbilityRoutine() override;

private:
    Engine::Shared<RegularWeaponAttackAbilityData> WeaponAttackData() const;
    ::Battles::AttackAnimation GetAttackAnimationFromAbilityData(
        const RegularWeaponAttackAbilityData& data, std::optional<bool> isFlipped) const;

    ::Battles::AttackAnimation _leftHandAttackAnimation = ::Battles::AttackAnimation::PunchLeft;

    REFLECTED
};

// A blow with what that hand holds, in words: the damage to the present opponent, and its type.
std::pair<std::string, std::string> DescribeBlow(
    const Engine::Ref<::Character::Character>& character, ::HeldInHand hand, float weaponDamageModifier);
// For abilities made of blows: they can't do without.
Engine::Asset<RegularWeaponAttackAbility> BlowOf(const Engine::Ref<::Character::Character>& character, ::HeldInHand hand);

}
