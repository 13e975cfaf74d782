/*
 * Declares the effects that special consumables leave on a character. Some build on the stat
 * effect and work through the list of changes they pass to it; the others build on the plain
 * effect and act through signals, and the Moonfang candy does both. Each keeps the item it came
 * from, whose name it shows as its own. Whoever uses a further stacking item calls IncreaseStack
 * on the effect already there.
 */
#pragma once
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/core/signals/AttackSignals.h"

class PersistentItem;

// What the rarer things to eat and drink do. Each is called like the thing that was used.
namespace Battles::StatusEffects::ConsumableStatusEffects {

using Who = Engine::Ref<::Character::Character>;
using Consumable = Engine::Shared<PersistentItem>;

// Changes stats, once more with each further one.
class StackingStatStatusEffect : public CharacterStatStatusEffect {
public:
    // Sets no upper limit; a caller who wants one must check before the call.
    void IncreaseStack();
    std::optional<::Character::CharacterStatModification> GetCharacterStatModification(::Character::CharacterStat stat) const override;
    std::string StatusEffectName() const override;
    std::string StatusEffectDescription() const override;
    std::string StatusEffectIconText() const override;

protected:
    // The changes are those of a single stack. There must be at least one, and all should be of
    // the same size, because Share reads only the first.
    StackingStatStatusEffect(Who source, Who target, Consumable consumable, StatusEffects::StatusEffectId id,
        StatusEffects::StatusEffectType type, Modifications perStack)
        : CharacterStatStatusEffect(source, target, id, type, std::move(perStack), -1), _consumable(std::move(consumable)) {}
    // Used for the description, and by the Moonfang candy for the extra damage its carrier takes.
    float Share() const;  // of all stacks

private:
    Consumable _consumable;
    // The item that creates the effect is the first stack, so IncreaseStack is only for those
    // after it.
    int _stack = 1;
};

// A gamble: twice the health for a while, or half of it.
class CursedCandyAppleStatusEffect : public CharacterStatStatusEffect {
public:
    static constexpr int DefaultTurns = 5;

    // Good or bad is settled by the caller and arrives as the type. It sets the factor for maximum
    // health here, and IsGood reads it again later, so setup and cleanup agree.
    CursedCandyAppleStatusEffect(
        Who source, Who target, Consumable consumable, StatusEffects::StatusEffectType type, int turns = DefaultTurns);
    std::string StatusEffectName() const override;
    std::string StatusEffectDescription() const override;

protected:
    void SetupInternal() override;
    void CleanUpInternal() override;

private:
    bool IsGood() const { return StatusEffectType() == StatusEffects::StatusEffectType::Positive; }
    // Takes the health from before the change and must be called after SetHealth, since it
    // compares it with the present one.
    void ShowChange(int healthBefore) const;

    Consumable _consumable;
};

// Who eats it strikes harder, and is hurt more.
class MoonfangCandyStatusEffect : public StackingStatStatusEffect {
public:
    // Serves both sides of the bargain: with two stacks the carrier's six damage stats rise by
    // 0.5, and half of the original damage is added to what he takes.
    static constexpr float DamageIncreasePerStack = 0.25f;

    MoonfangCandyStatusEffect(Who source, Who target, Consumable consumable);

protected:
    void SetupInternal() override;
    void CleanUpInternal() override;

private:
    void OnCharacterTakeDamage(
        ::Character::Damage damage, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyDamageFunc>> collect);
    ::Character::Damage ModifyDamage(::Character::Damage original, ::Character::Damage current);
};

// Each blow with a weapon is followed by a spark of magic.
class PrismaticPotionStatusEffect : public StatusEffect {
public:
    static constexpr int DefaultTurns = 5;
    // A fraction, not a percentage, despite the name: 0.2 is shown as 20 in the description.
    static constexpr float DefaultWeaponDamagePercent = 0.2f;

    PrismaticPotionStatusEffect(
        Who source, Who target, Consumable consumable, float weaponDamagePercent = DefaultWeaponDamagePercent, int turns = DefaultTurns)
        : StatusEffect(source, target, turns), _consumable(std::move(consumable)), _weaponDamagePercent(weaponDamagePercent) {}
    StatusEffects::StatusEffectId StatusEffectId() const override { return StatusEffects::StatusEffectId::PrismaticPotion; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return StatusEffects::StatusEffectType::Positive; }
    std::string StatusEffectName() const override;
    std::string StatusEffectDescription() const override;

protected:
    void SetupInternal() override;
    void CleanUpInternal() override;

private:
    void ShowParticles(bool isOn) const;
    // Hears of damage to others as well, and picks out the carrier's own blows itself.
    void OnCharacterTookDamage(::Character::Damage damage);

    Consumable _consumable;
    float _weaponDamagePercent;
};

// Whoever is looked at like this can't withstand much.
class WatchersEyeStatusEffect : public StackingStatStatusEffect {
public:
    // Kept positive; the constructor turns it into a decrease. Four stacks take 0.6 from each of
    // the six resistances.
    static constexpr float ResistancesDecreasePerStack = 0.15f;

    WatchersEyeStatusEffect(Who source, Who target, Consumable consumable);
};

// Whoever is pointed at dodges and blocks half as often.
class WitchFingerStatusEffect : public StatusEffect {
public:
    WitchFingerStatusEffect(Who source, Who target, Consumable consumable)
        : StatusEffect(source, target, -1), _consumable(std::move(consumable)) {}
    StatusEffects::StatusEffectId StatusEffectId() const override { return StatusEffects::StatusEffectId::WitchFinger; }
    StatusEffects::StatusEffectType StatusEffectType() const override { return StatusEffects::StatusEffectType::Negative; }
    std::string StatusEffectName() const override;
    std::string StatusEffectDescription() const override;

protected:
    void SetupInternal() override;
    void CleanUpInternal() override;

private:
    using Collect = ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyChanceFunc>>;
    void OnModifyChance(Collect collect);
    // Here the target is the one whose chance to dodge or block is asked for, and only the
    // carrier's is changed.
    float ModifyChance(Who source, Who target, float original, float current);
    // Needed whenever the listeners come or go, as the carrier caches its dodge chance.
    void DropCachedDodgeChance() const;

    Consumable _consumable;
};

}
