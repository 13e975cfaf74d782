#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"
#include "game/util/AttackResult.h"

#include <utility>

class Item;
namespace Skills {
enum class SkillCategory;
}

namespace Util {

// The rules of combat and economy as pure computations. Chances and shares are parts of 1.
class Formulas {
public:
    // --- fights; an item may be none, which means the bare hand ---
    using Who = Engine::Ref<::Character::Character>;
    struct Attack {
        ::Skills::SkillID SkillID{};
        ::Skills::Abilities::AbilityType AbilityType{};
        Engine::Shared<PersistentItem> Weapon;
        float BaseDamage = 0;
        ::Character::DamageSourceType DamageSourceType = ::Character::DamageSourceType::Direct;
        ::DamageType DamageType{};
        bool CanDodge = true, CanBlock = true, CanCrit = true;
        bool UseArmor = true, UseResistances = true;
    };
    // Decides an attack. It draws one random number for each thing that may happen, whatever the chances.
    static AttackResult GetAttackResult(Who source, Who target, const Attack& attack);
    static float GetDamageWithArmorAndResistances(
        Who source, Who target, float baseDamage, DamageType damageType, bool isCrit, bool useArmor, bool useResistances);
    static std::pair<int, int> GetDamageRangeWithArmorAndResistances(
        Who source, Who target, std::pair<int, int> range, DamageType damageType, bool isCrit, bool useArmor, bool useResistances);
    static float GetCharacterArmor(Who character);
    static DamageEffectiveness GetDamageEffectivenessFromResistance(float resistance);
    static float GetDodgeChance(Who source, Who target);
    // That the target blocks; the source may be none.
    static float GetBlockChance(Who source, Who target, bool includeWeaken);
    static float GetDodgeModifierBasedOnBlockChance(float blockChance);
    static float GetCritChance(Who source, Who target);
    static float GetCritDamageModifier(Who source, Who target);
    // By how much a rending buildup on the target multiplies the chance of a critical hit: empty, full.
    static std::pair<float, float> GetRendCritChanceModifierRange(Who source);
    static float GetRendCritChanceModifier(Who source, Who target);  // as it is filled now
    static float GetWeaponAttackDamage(Who character, const PersistentItem* handHeld);
    static float GetWeaponDamageRangeModifier(const PersistentItem* handHeld);
    static std::pair<int, int> GetCharacterAttackDamageRangeWithHandHeld(Who character, const PersistentItem* handHeld, int chargeFocus,
        int comboFocus, float weaponDamageMultiplier, DamageType overrideDamageType);
    static std::pair<int, int> ModifyDamageRange(Who character, DamageType damageType, int min, int max);
    static float GetHandHeldMechanicBuildup(const PersistentItem* handHeld);
    static float GetHandHeldMechanicBuildupWithResistances(HandHeldMechanicType mechanicType, float baseBuildup, Who target);
    static int GetFocusCostForRegularAttackHoldTime(float timeHeld, bool isCombo);
    static int GetFocusRegen(Who character, bool isComboTurn);
    static int GetAbilityFocusCost(::Skills::SkillID skillId, ::Skills::SkillCategory category, int focusCost, Who character);
    static float GetPotionPercentage(Who character, const Engine::Shared<PersistentItem>& potion);

    // --- seasons ---
    static int GetSeasonRank(int seasonRating);
    static int GetSeasonTeeth(int seasonRating);

    // --- the bloodstone forge ---
    // The largest int, which nobody can pay, for an item that can't be raised further.
    static int GetRequiredBloodstonesForItemUpgrade(const Item& item, int currentBloodLevel);
    static int GetBloodstoneReturnForUnbind(const Item& item, int currentBloodLevel);
    static float GetSuccessProbabilityForBloodstoneItemUpgrade(
        const Item& item, int currentBloodLevel, int bloodstones, bool includeResidueBonus, bool includeForgeBoost);
    static float GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(const Item& item, int currentBloodLevel, int bloodstones);
    // How far a blood level raises an item's values, 0 to 1.
    static float GetBloodLevelScalar(const Engine::Shared<const Item>& item, int currentBloodLevel);
};

}
