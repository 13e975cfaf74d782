#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

#include <utility>

class Item;
class PersistentItem;
enum class DamageType;
namespace Character { class Character; }

namespace Util {

// The rules of combat and economy as pure computations. Chances and shares are parts of 1.
class Formulas {
public:
    // --- fights ---
    static float GetCharacterArmor(Engine::Ref<::Character::Character> character);
    static float GetBlockChance(Engine::Ref<::Character::Character> source, Engine::Ref<::Character::Character> target, bool includeWeaken);
    static float GetDodgeModifierBasedOnBlockChance(float blockChance);
    // By how much a rending buildup on the target multiplies the chance of a critical hit: empty, full.
    static std::pair<float, float> GetRendCritChanceModifierRange(Engine::Ref<::Character::Character> source);
    static float GetWeaponAttackDamage(Engine::Ref<::Character::Character> character, const PersistentItem& handHeld);
    static float GetWeaponDamageRangeModifier(const PersistentItem& handHeld);
    static std::pair<int, int> GetCharacterAttackDamageRangeWithHandHeld(Engine::Ref<::Character::Character> character, const PersistentItem& handHeld, int chargeFocus,
                                                                        int comboFocus, float weaponDamageMultiplier, DamageType overrideDamageType);
    static float GetPotionPercentage(Engine::Ref<::Character::Character> character, const Engine::Shared<PersistentItem>& potion);

    // --- seasons ---
    static int GetSeasonRank(int seasonRating);
    static int GetSeasonTeeth(int seasonRating);

    // --- the bloodstone forge ---
    // The largest int, which nobody can pay, for an item that can't be raised further.
    static int GetRequiredBloodstonesForItemUpgrade(const Item& item, int currentBloodLevel);
    static int GetBloodstoneReturnForUnbind(const Item& item, int currentBloodLevel);
    static float GetSuccessProbabilityForBloodstoneItemUpgrade(const Item& item, int currentBloodLevel, int bloodstones, bool includeResidueBonus, bool includeForgeBoost);
    static float GetDisplayedSuccessProbabilityForBloodstoneItemUpgrade(const Item& item, int currentBloodLevel, int bloodstones);
    // How far a blood level raises an item's values, 0 to 1.
    static float GetBloodLevelScalar(const Engine::Shared<const Item>& item, int currentBloodLevel);
};

}
