#pragma once
#include "game/battles/AttackAnimation.h"
#include "game/items/DamageType.h"
#include "game/skills/passives/PassiveSkill.h"

#include <variant>

// Passives that are nothing but numbers. The rule that each one changes asks for it, and does nothing at level 0:
//
//     damage *= 1 + PassiveBonus(character, SkillID::Simpleton);
namespace Skills::Passives {

// Whole, or a share of something.
using PerLevel = std::variant<int, float>;

class NumberPassive : public PassiveSkill {
public:
    // What each level of it adds.
    virtual PerLevel Number() const = 0;

protected:
    Numbers Tells(int level) const override;

    REFLECTED
};

// A passive's number times the character's level in it; 0 for nobody.
float PassiveBonus(const Engine::Ref<::Character::Character>& character, SkillID skill);

// --- what a fighter is ---

namespace Physical {

class HardHitter : public NumberPassive {
public:
    int _extraDamagePerLevel = 2;
    PerLevel Number() const override { return _extraDamagePerLevel; }

    REFLECTED
};

// With weapons that have no mechanic.
class Simpleton : public NumberPassive {
public:
    float _extraDamagePercentPerPoint = 0.1f;
    PerLevel Number() const override { return _extraDamagePercentPerPoint; }

    REFLECTED
};

// For blows that take all focus.
class Charge : public NumberPassive {
public:
    float _extraDamageMultiplierPerLevel = 0.05f;
    PerLevel Number() const override { return _extraDamageMultiplierPerLevel; }

    REFLECTED
};

// With daggers, axes and katanas.
class Tormentor : public NumberPassive {
public:
    float _extraDamagePercentPerPoint = 0.03f;
    PerLevel Number() const override { return _extraDamagePercentPerPoint; }

    REFLECTED
};

class RendMastery : public NumberPassive {
public:
    float _extraCritChancePercentPerPoint = 0.01f;
    PerLevel Number() const override { return _extraCritChancePercentPerPoint; }

    REFLECTED
};

class BleedExpert : public NumberPassive {
public:
    float _extraBleedDamagePercentPerPoint = 0.06f;
    PerLevel Number() const override { return _extraBleedDamagePercentPerPoint; }

    REFLECTED
};

class BleedMastery : public NumberPassive {
public:
    float _extraBleedCritChancePerPoint = 0.02f;
    PerLevel Number() const override { return _extraBleedCritChancePerPoint; }

    REFLECTED
};

class PoisonExpert : public NumberPassive {
public:
    float _extraPoisonDamagePercentPerPoint = 0.07f;
    PerLevel Number() const override { return _extraPoisonDamagePercentPerPoint; }

    REFLECTED
};

class PoisonMastery : public NumberPassive {
public:
    float _extraPoisonCritChancePerPoint = 0.02f;
    PerLevel Number() const override { return _extraPoisonCritChancePerPoint; }

    REFLECTED
};

}

// --- spells and focus ---

namespace Magical {

// Evoke hurts who has no focus, too.
class BareMinimum : public NumberPassive, public INpcPassive {
public:
    float _increaseMinimumEvokeWeaponDamagePerLevel = 0.2f;
    PerLevel Number() const override { return _increaseMinimumEvokeWeaponDamagePerLevel; }

    REFLECTED
};

class EvokeCrits : public NumberPassive {
public:
    float _extraEvokeCriticalHitChancePerLevel = 0.01f;
    PerLevel Number() const override { return _extraEvokeCriticalHitChancePerLevel; }

    REFLECTED
};

// Sunlight hurts more and costs more.
class DenseRays : public NumberPassive {
public:
    float _extraDamagePercentPerPoint = 0.05f, _extraFocusCostPerPoint = 0.05f;
    PerLevel Number() const override { return _extraDamagePercentPerPoint; }

protected:
    Numbers Tells(int level) const override {
        return {Percent(_extraDamagePercentPerPoint, level), Percent(_extraFocusCostPerPoint, level)};
    }

    REFLECTED
};

class SpellFocus : public NumberPassive {
public:
    float _costReductionPerPoint = 0.02f;
    PerLevel Number() const override { return _costReductionPerPoint; }

protected:
    Numbers Tells(int level) const override;

    REFLECTED
};

// A spell may come twice.
class SpellEcho : public NumberPassive, public INpcPassive {
public:
    float _percentChancePerPoint = 0.01f;
    PerLevel Number() const override { return _percentChancePerPoint; }

protected:
    Numbers Tells(int level) const override;

    REFLECTED
};

class PersistentSwarm : public NumberPassive {
public:
    int _extraBatSwarmTurnsPerLevel = 1;
    PerLevel Number() const override { return _extraBatSwarmTurnsPerLevel; }

    REFLECTED
};

class ViciousSwarm : public NumberPassive, public INpcPassive {
public:
    float _extraWeaponDamagePerLevel = 0.05f;
    PerLevel Number() const override { return _extraWeaponDamagePerLevel; }

    REFLECTED
};

class BatSwarmCrits : public NumberPassive {
public:
    float _extraBatSwarmCriticalHitChancePerLevel = 0.01f;
    PerLevel Number() const override { return _extraBatSwarmCriticalHitChancePerLevel; }

    REFLECTED
};

// An Evoke may make the bats bite all at once.
class Trigger : public NumberPassive {
public:
    float _chanceToTriggerBatSwarmDumpPerLevel = 0.005f;
    PerLevel Number() const override { return _chanceToTriggerBatSwarmDumpPerLevel; }

    REFLECTED
};

class ComboMastery : public NumberPassive {
public:
    int _focusRegenPerPoint = 1;
    PerLevel Number() const override { return _focusRegenPerPoint; }

    REFLECTED
};

// For who skips a turn.
class Patience : public NumberPassive {
public:
    int _fpPerPoint = 1;
    PerLevel Number() const override { return _fpPerPoint; }

    REFLECTED
};

class Hammertime : public NumberPassive {
public:
    float _extraStunBuildupPerPoint = 0.02f;
    PerLevel Number() const override { return _extraStunBuildupPerPoint; }

    REFLECTED
};

class SeekerOfShards : public NumberPassive {
public:
    float _extraChancePerPoint = 0.05f;
    PerLevel Number() const override { return _extraChancePerPoint; }

    REFLECTED
};

class SeekerOfBloodstones : public NumberPassive {
public:
    float _extraChancePerPoint = 0.05f;
    PerLevel Number() const override { return _extraChancePerPoint; }

    REFLECTED
};

class SeekerOfItems : public NumberPassive {
public:
    float _premiumChestChanceIncreasePerPoint = 0.05f;
    PerLevel Number() const override { return _premiumChestChanceIncreasePerPoint; }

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

class DeeperBite : public NumberPassive, public INpcPassive {
public:
    float _extraBiteWeaponDamagePerPoint = 0.1f;
    PerLevel Number() const override { return _extraBiteWeaponDamagePerPoint; }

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
class EtherealPatience : public NumberPassive, public INpcPassive {
public:
    static constexpr float ShieldMultiplier = 0.5f;
    float _extraDodgePerPoint = 0.02f;
    int _turns = 5;
    PerLevel Number() const override { return _extraDodgePerPoint; }

protected:
    Numbers Tells(int level) const override {
        return {Percent(_extraDodgePerPoint, level), Percent(_extraDodgePerPoint * ShieldMultiplier, level), _turns};
    }

    REFLECTED
};

// A potion goes on healing. The turn of the sip counts, too.
class HpPotionEfficiency : public NumberPassive {
public:
    float _healPercentPerPoint = 0.02f;
    int _turns = 6;
    PerLevel Number() const override { return _healPercentPerPoint; }

protected:
    Numbers Tells(int level) const override { return {Percent(_healPercentPerPoint, level), _turns - 1}; }

    REFLECTED
};

class FpPotionEfficiency : public NumberPassive {
public:
    float _fpPercentPerPoint = 0.02f;
    int _turns = 6;
    PerLevel Number() const override { return _fpPercentPerPoint; }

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
class PureArmor : public NumberPassive {
public:
    float _armorPercentPerPoint = 0.05f;
    int _turns = 5;
    PerLevel Number() const override { return _armorPercentPerPoint; }

protected:
    Numbers Tells(int level) const override { return {Percent(_armorPercentPerPoint, level), _turns}; }

    REFLECTED
};

class ExtendedAfterlife : public NumberPassive {
public:
    int _increaseTurnsBy = 1;
    PerLevel Number() const override { return _increaseTurnsBy; }

    REFLECTED
};

class EtherealPotions : public PassiveSkill {
public:
    REFLECTED
};

class WellPrepared : public NumberPassive {
public:
    int _extraConsumableSlots = 1;
    PerLevel Number() const override { return _extraConsumableSlots; }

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

class HealingDodge : public NumberPassive, public INpcPassive {
public:
    float _healPercentOfMaxHealthPerPoint = 0.005f;
    PerLevel Number() const override { return _healPercentOfMaxHealthPerPoint; }

    REFLECTED
};

class RefreshingDodge : public NumberPassive {
public:
    int _fpPerPoint = 1;
    PerLevel Number() const override { return _fpPerPoint; }

    REFLECTED
};

// Armour for who skips a turn.
class IronWill : public NumberPassive, public INpcPassive {
public:
    float _armorPercent = 0.05f, _maxArmorPercent = 0.5f;
    PerLevel Number() const override { return _armorPercent; }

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
class Trapped : public NumberPassive {
public:
    float _extraDamagePercentPerPoint = 0.04f;
    PerLevel Number() const override { return _extraDamagePercentPerPoint; }

    REFLECTED
};

// Who is silenced regains less focus.
class Suppress : public NumberPassive, public INpcPassive {
public:
    float _fpRegenReductionPercentPerPoint = 0.03f;
    PerLevel Number() const override { return _fpRegenReductionPercentPerPoint; }

    REFLECTED
};

// A weapon thrown at somebody rooted may come back early.
class PerfectTarget : public NumberPassive, public INpcPassive {
public:
    float _percentChance = 0.05f;
    PerLevel Number() const override { return _percentChance; }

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
class AbyssalCraft : public NumberPassive {
public:
    float _extraSpeedMultiplierPerPoint = 0.03f;
    PerLevel Number() const override { return _extraSpeedMultiplierPerPoint; }

    REFLECTED
};

// Bloodstones take less time.
class BloodDiamonds : public NumberPassive {
public:
    float _craftTimeReductionPerPoint = 0.03f;
    PerLevel Number() const override { return _craftTimeReductionPerPoint; }

    REFLECTED
};

// One more slot to brew in for each level.
class Brewer : public PassiveSkill {
public:
    REFLECTED
};

// Merchants ask less of whoever knows how to talk.
class Negotiator : public NumberPassive {
public:
    float _shopDiscountPerPoint = 0.02f;
    PerLevel Number() const override { return _shopDiscountPerPoint; }

    REFLECTED
};

// Enemies notice him later.
class Stealthy : public NumberPassive {
public:
    float _decreasePercentPerPoint = 0.05f;
    PerLevel Number() const override { return _decreasePercentPerPoint; }

    REFLECTED
};

class Traveler : public NumberPassive {
public:
    float _extraSpeedPercentPerPoint = 0.01f;
    PerLevel Number() const override { return _extraSpeedPercentPerPoint; }

    REFLECTED
};

class Wanderer : public NumberPassive {
public:
    float _extraSpeedPercentPerPoint = 0.01f;
    PerLevel Number() const override { return _extraSpeedPercentPerPoint; }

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
class Focused : public ItemPassive<NumberPassive> {
public:
    float _costReductionPerPoint = 0.1f;
    PerLevel Number() const override { return _costReductionPerPoint; }

    REFLECTED
};

class PowerfulControl : public ItemPassive<NumberPassive> {
public:
    float _extraDamagePercentPerPoint = 0.2f;
    PerLevel Number() const override { return _extraDamagePercentPerPoint; }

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
class BloodFrenzy : public ::Skills::Passives::ItemPassive<::Skills::Passives::NumberPassive>, public ::Skills::Passives::INpcPassive {
public:
    float _extraDirectDamagePercentPerPoint = 0.1f;
    ::Skills::Passives::PerLevel Number() const override { return _extraDirectDamagePercentPerPoint; }

    REFLECTED
};

}

// --- what they add up to ---

#include "game/skills/SkillRepository.h"

namespace Skills::Passives {

// The same for a further number, and for one of a passive that does more.
template <class Passive, class Number>
float PassiveBonus(const Engine::Ref<::Character::Character>& character, SkillID skill, Number Passive::* perLevel) {
    const int level = character ? character->GetSkillLevel(skill) : 0;
    return level > 0 ? static_cast<float>(level) * static_cast<float>((*SkillRepository::GetInstance()->GetSkill<Passive>(skill)).*perLevel)
                     : 0;
}

}
