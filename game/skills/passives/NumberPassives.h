#pragma once
#include "game/battles/AttackAnimation.h"
#include "game/items/DamageType.h"
#include "game/skills/passives/PassiveSkill.h"

// Passives that are nothing but numbers. The rule that each one changes asks for it, and does nothing at level 0:
//
//     damage *= 1 + PassiveBonus(character, SkillID::Simpleton, &Physical::Simpleton::_extraDamagePercentPerPoint);
namespace Skills::Passives {

// --- what a fighter is ---

namespace Physical {

class HardHitter : public PassiveSkill {
public:
    int _extraDamagePerLevel = 2;

protected:
    Numbers Tells(int level) const override { return {_extraDamagePerLevel * level}; }

    REFLECTED
};

// With weapons that have no mechanic.
class Simpleton : public PassiveSkill {
public:
    float _extraDamagePercentPerPoint = 0.1f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercentPerPoint, level)}; }

    REFLECTED
};

// For blows that take all focus.
class Charge : public PassiveSkill {
public:
    float _extraDamageMultiplierPerLevel = 0.05f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamageMultiplierPerLevel, level)}; }

    REFLECTED
};

// With daggers, axes and katanas.
class Tormentor : public PassiveSkill {
public:
    float _extraDamagePercentPerPoint = 0.03f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercentPerPoint, level)}; }

    REFLECTED
};

class RendMastery : public PassiveSkill {
public:
    float _extraCritChancePercentPerPoint = 0.01f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraCritChancePercentPerPoint, level)}; }

    REFLECTED
};

class BleedExpert : public PassiveSkill {
public:
    float _extraBleedDamagePercentPerPoint = 0.06f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraBleedDamagePercentPerPoint, level)}; }

    REFLECTED
};

class BleedMastery : public PassiveSkill {
public:
    float _extraBleedCritChancePerPoint = 0.02f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraBleedCritChancePerPoint, level)}; }

    REFLECTED
};

class PoisonExpert : public PassiveSkill {
public:
    float _extraPoisonDamagePercentPerPoint = 0.07f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraPoisonDamagePercentPerPoint, level)}; }

    REFLECTED
};

class PoisonMastery : public PassiveSkill {
public:
    float _extraPoisonCritChancePerPoint = 0.02f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraPoisonCritChancePerPoint, level)}; }

    REFLECTED
};

}

// --- spells and focus ---

namespace Magical {

// Evoke hurts who has no focus, too.
class BareMinimum : public PassiveSkill, public INpcPassive {
public:
    float _increaseMinimumEvokeWeaponDamagePerLevel = 0.2f;

protected:
    Numbers Tells(int level) const override { return {Percent(_increaseMinimumEvokeWeaponDamagePerLevel, level)}; }

    REFLECTED
};

class EvokeCrits : public PassiveSkill {
public:
    float _extraEvokeCriticalHitChancePerLevel = 0.01f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraEvokeCriticalHitChancePerLevel, level)}; }

    REFLECTED
};

// Sunlight hurts more and costs more.
class DenseRays : public PassiveSkill {
public:
    float _extraDamagePercentPerPoint = 0.05f, _extraFocusCostPerPoint = 0.05f;

protected:
    Numbers Tells(int level) const override {
        return {Percent(_extraDamagePercentPerPoint, level), Percent(_extraFocusCostPerPoint, level)};
    }

    REFLECTED
};

class SpellFocus : public PassiveSkill {
public:
    float _costReductionPerPoint = 0.02f;

protected:
    Numbers Tells(int level) const override;

    REFLECTED
};

// A spell may come twice.
class SpellEcho : public PassiveSkill, public INpcPassive {
public:
    float _percentChancePerPoint = 0.01f;

protected:
    Numbers Tells(int level) const override;

    REFLECTED
};

class PersistentSwarm : public PassiveSkill {
public:
    int _extraBatSwarmTurnsPerLevel = 1;

protected:
    Numbers Tells(int level) const override { return {_extraBatSwarmTurnsPerLevel * level}; }

    REFLECTED
};

class ViciousSwarm : public PassiveSkill, public INpcPassive {
public:
    float _extraWeaponDamagePerLevel = 0.05f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraWeaponDamagePerLevel, level)}; }

    REFLECTED
};

class BatSwarmCrits : public PassiveSkill {
public:
    float _extraBatSwarmCriticalHitChancePerLevel = 0.01f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraBatSwarmCriticalHitChancePerLevel, level)}; }

    REFLECTED
};

// An Evoke may make the bats bite all at once.
class Trigger : public PassiveSkill {
public:
    float _chanceToTriggerBatSwarmDumpPerLevel = 0.005f;

protected:
    Numbers Tells(int level) const override { return {Percent(_chanceToTriggerBatSwarmDumpPerLevel, level)}; }

    REFLECTED
};

class ComboMastery : public PassiveSkill {
public:
    int _focusRegenPerPoint = 1;

protected:
    Numbers Tells(int level) const override { return {_focusRegenPerPoint * level}; }

    REFLECTED
};

// For who skips a turn.
class Patience : public PassiveSkill {
public:
    int _fpPerPoint = 1;

protected:
    Numbers Tells(int level) const override { return {_fpPerPoint * level}; }

    REFLECTED
};

class Hammertime : public PassiveSkill {
public:
    float _extraStunBuildupPerPoint = 0.02f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraStunBuildupPerPoint, level)}; }

    REFLECTED
};

class SeekerOfShards : public PassiveSkill {
public:
    float _extraChancePerPoint = 0.05f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraChancePerPoint, level)}; }

    REFLECTED
};

class SeekerOfBloodstones : public PassiveSkill {
public:
    float _extraChancePerPoint = 0.05f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraChancePerPoint, level)}; }

    REFLECTED
};

class SeekerOfItems : public PassiveSkill {
public:
    float _premiumChestChanceIncreasePerPoint = 0.05f;

protected:
    Numbers Tells(int level) const override { return {Percent(_premiumChestChanceIncreasePerPoint, level)}; }

    REFLECTED
};

}

// --- what keeps one alive ---

namespace Defensive {

// One more Afterlife in each fight, whatever the level.
class LiveAgain : public PassiveSkill {
public:
    REFLECTED
};

class DeeperBite : public PassiveSkill, public INpcPassive {
public:
    float _extraBiteWeaponDamagePerPoint = 0.1f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraBiteWeaponDamagePerPoint, level)}; }

    REFLECTED
};

// In place of what a Bite heals.
class SweetBlood : public PassiveSkill, public INpcPassive {
public:
    float _healPercent = 0.07f;

protected:
    Numbers Tells(int /*level*/) const override;

    REFLECTED
};

// Mist that lingers when Ethereal ends.
class EtherealPatience : public PassiveSkill, public INpcPassive {
public:
    static constexpr float ShieldMultiplier = 0.5f;
    float _extraDodgePerPoint = 0.02f;
    int _turns = 5;

protected:
    Numbers Tells(int level) const override {
        return {Percent(_extraDodgePerPoint, level), Percent(_extraDodgePerPoint * ShieldMultiplier, level), _turns};
    }

    REFLECTED
};

// A potion goes on healing. The turn of the sip counts, too.
class HpPotionEfficiency : public PassiveSkill {
public:
    float _healPercentPerPoint = 0.02f;
    int _turns = 6;

protected:
    Numbers Tells(int level) const override { return {Percent(_healPercentPerPoint, level), _turns - 1}; }

    REFLECTED
};

class FpPotionEfficiency : public PassiveSkill {
public:
    float _fpPercentPerPoint = 0.02f;
    int _turns = 6;

protected:
    Numbers Tells(int level) const override { return {Percent(_fpPercentPerPoint, level), _turns - 1}; }

    REFLECTED
};

// A potion takes one bad effect away.
class Purify : public PassiveSkill {
public:
    REFLECTED
};

// For whom a potion has purified.
class PureArmor : public PassiveSkill {
public:
    float _armorPercentPerPoint = 0.05f;
    int _turns = 5;

protected:
    Numbers Tells(int level) const override { return {Percent(_armorPercentPerPoint, level), _turns}; }

    REFLECTED
};

class ExtendedAfterlife : public PassiveSkill {
public:
    int _increaseTurnsBy = 1;

protected:
    Numbers Tells(int level) const override { return {_increaseTurnsBy * level}; }

    REFLECTED
};

class EtherealPotions : public PassiveSkill {
public:
    REFLECTED
};

class WellPrepared : public PassiveSkill {
public:
    int _extraConsumableSlots = 1;

protected:
    Numbers Tells(int level) const override { return {_extraConsumableSlots * level}; }

    REFLECTED
};

// Now and then death passes by.
class DodgingDeath : public PassiveSkill, public INpcPassive {
public:
    float _chancePerPoint = 0.01f, _healthPercentToRestore = 0.25f;

protected:
    Numbers Tells(int level) const override { return {Percent(_chancePerPoint, level), Percent(_healthPercentToRestore)}; }

    REFLECTED
};

class HealingDodge : public PassiveSkill, public INpcPassive {
public:
    float _healPercentOfMaxHealthPerPoint = 0.005f;

protected:
    Numbers Tells(int level) const override { return {Percent(_healPercentOfMaxHealthPerPoint, level)}; }

    REFLECTED
};

class RefreshingDodge : public PassiveSkill {
public:
    int _fpPerPoint = 1;

protected:
    Numbers Tells(int level) const override { return {_fpPerPoint * level}; }

    REFLECTED
};

// Armour for who skips a turn.
class IronWill : public PassiveSkill, public INpcPassive {
public:
    float _armorPercent = 0.05f, _maxArmorPercent = 0.5f;

protected:
    Numbers Tells(int level) const override { return {Percent(_armorPercent, level), Percent(_maxArmorPercent)}; }

    REFLECTED
};

}

// --- tricks, and life outside of fights ---

namespace Tactical {

// A sword weakens with the shield in the other hand.
class SwordAndShield : public PassiveSkill, public INpcPassive {
public:
    REFLECTED
};

// Setup hurts the rooted more.
class Trapped : public PassiveSkill {
public:
    float _extraDamagePercentPerPoint = 0.04f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercentPerPoint, level)}; }

    REFLECTED
};

// Who is silenced regains less focus.
class Suppress : public PassiveSkill, public INpcPassive {
public:
    float _fpRegenReductionPercentPerPoint = 0.03f;

protected:
    Numbers Tells(int level) const override { return {Percent(_fpRegenReductionPercentPerPoint, level)}; }

    REFLECTED
};

// A weapon thrown at somebody rooted may come back early.
class PerfectTarget : public PassiveSkill, public INpcPassive {
public:
    float _percentChance = 0.05f;

protected:
    Numbers Tells(int level) const override { return {Percent(_percentChance, level)}; }

    REFLECTED
};

// Who rises by an Afterlife sets his enemy up.
class TheLongGame : public PassiveSkill {
public:
    REFLECTED
};

// Drinking takes no turn.
class QuickHands : public PassiveSkill {
public:
    REFLECTED
};

// Bottles fill faster.
class AbyssalCraft : public PassiveSkill {
public:
    float _extraSpeedMultiplierPerPoint = 0.03f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraSpeedMultiplierPerPoint, level)}; }

    REFLECTED
};

// Bloodstones take less time.
class BloodDiamonds : public PassiveSkill {
public:
    float _craftTimeReductionPerPoint = 0.03f;

protected:
    Numbers Tells(int level) const override { return {Percent(_craftTimeReductionPerPoint, level)}; }

    REFLECTED
};

// One more slot to brew in for each level.
class Brewer : public PassiveSkill {
public:
    REFLECTED
};

// Merchants ask less of whoever knows how to talk.
class Negotiator : public PassiveSkill {
public:
    float _shopDiscountPerPoint = 0.02f;

protected:
    Numbers Tells(int level) const override { return {Percent(_shopDiscountPerPoint, level)}; }

    REFLECTED
};

// Enemies notice him later.
class Stealthy : public PassiveSkill {
public:
    float _decreasePercentPerPoint = 0.05f;

protected:
    Numbers Tells(int level) const override { return {Percent(_decreasePercentPerPoint, level)}; }

    REFLECTED
};

class Traveler : public PassiveSkill {
public:
    float _extraSpeedPercentPerPoint = 0.01f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraSpeedPercentPerPoint, level)}; }

    REFLECTED
};

class Wanderer : public PassiveSkill {
public:
    float _extraSpeedPercentPerPoint = 0.01f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraSpeedPercentPerPoint, level)}; }

    REFLECTED
};

}

// --- only gear and its sets bring these ---

namespace Items {

// Bare hands strike like a part of the weapon in the other one.
class Claws : public ItemPassive<> {
public:
    float _weaponDamagePercent = 0.5f;
    ::DamageType _damageType = ::DamageType::Slashing;
    ::Battles::AttackAnimation _rightAttackAnimation = ::Battles::AttackAnimation::ShieldRight,
                               _leftAttackAnimation = ::Battles::AttackAnimation::ShieldLeft;

protected:
    Numbers Tells(int /*level*/) const override;

    REFLECTED
};

// A critical hit leaves the target set up.
class CriticalSetup : public ItemPassive<> {
public:
    REFLECTED
};

// Every ability costs less.
class Focused : public ItemPassive<> {
public:
    float _costReductionPerPoint = 0.1f;

protected:
    Numbers Tells(int level) const override { return {Percent(_costReductionPerPoint, level)}; }

    REFLECTED
};

class PowerfulControl : public ItemPassive<> {
public:
    float _extraDamagePercentPerPoint = 0.2f;

protected:
    Numbers Tells(int /*level*/) const override;

    REFLECTED
};

// Whoever sets a target up grows thorns.
class SetupThorns : public ItemPassive<> {
public:
    float _percentOfDamageReflected = 0.3f;
    int _turns = 3;

protected:
    Numbers Tells(int /*level*/) const override { return {Percent(_percentOfDamageReflected), _turns}; }

    REFLECTED
};

// A talisman that counts as several pieces of any set.
class Tactician : public ItemPassive<> {
public:
    int _numberOfPiecesToCountAs = 2;

protected:
    Numbers Tells(int /*level*/) const override { return {_numberOfPiecesToCountAs}; }

    REFLECTED
};

// Health potions bring focus for some turns.
class HeartyBrew : public ItemPassive<> {
public:
    int _focusRegenPerTurn = 10, _turns = 5;

protected:
    Numbers Tells(int /*level*/) const override { return {_focusRegenPerTurn, _turns}; }

    REFLECTED
};

// Focus potions heal.
class EnchantedBrew : public ItemPassive<> {
public:
    float _healPercent = 0.2f;

protected:
    Numbers Tells(int /*level*/) const override { return {Percent(_healPercent)}; }

    REFLECTED
};

// Who was just revived stands firm for a while.
class StalwartRevive : public ItemPassive<> {
public:
    void SetupStatusEffect(Engine::Ref<::Character::Character> character) const;
    int _fpRegen = 5, _turns = 5;
    float _extraArmorPercent = 0.25f;

protected:
    Numbers Tells(int level) const override { return {_fpRegen * level, Percent(_extraArmorPercent, level), _turns}; }

    REFLECTED
};

}

}

namespace Skills::Npc::Passives {

// Who has bitten strikes harder.
class BloodFrenzy : public ::Skills::Passives::ItemPassive<>, public ::Skills::Passives::INpcPassive {
public:
    float _extraDirectDamagePercentPerPoint = 0.1f;

protected:
    Numbers Tells(int level) const override { return {Percent(_extraDirectDamagePercentPerPoint, level)}; }

    REFLECTED
};

}

// --- what they add up to ---

#include "game/skills/SkillRepository.h"

namespace Skills::Passives {

// A passive's number times the character's level in it; 0 for nobody.
template <class Passive, class Number>
float PassiveBonus(const Engine::Ref<::Character::Character>& character, SkillID skill, Number Passive::* perLevel) {
    const int level = character ? character->GetSkillLevel(skill) : 0;
    return level > 0 ? static_cast<float>(level) * static_cast<float>((*SkillRepository::GetInstance()->GetSkill<Passive>(skill)).*perLevel)
                     : 0;
}

}
