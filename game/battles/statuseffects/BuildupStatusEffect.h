#pragma once
#include "engine/routine/Routine.h"
#include "game/battles/statuseffects/IStatusEffect.h"

#include <vector>

enum class DamageType;
enum class HandHeldMechanicType;
namespace Skills {
enum class SkillID;
}

namespace Battles::StatusEffects::BuildupStatusEffects {

// A bar from 0 to 100 that blows with certain weapons fill, and each of its carrier's own turns drains a little. A character has one
// of each kind at most; empty ones are gone.
class BuildupStatusEffect : public IStatusEffect {
public:
    virtual ::HandHeldMechanicType HandHeldMechanicType() const = 0;
    virtual float GetFillAmount() const = 0;
    // The effect value is the weapon's damage; 0 when no weapon filled it.
    void AddFillAmount(Engine::Ref<::Character::Character> source, float effectValue, float fillAmount);
    void RemoveFillAmount(float amount);
    void RemoveFillAmountFromTickDecreaseValue();
    // The end of a turn of its carrier.
    virtual Engine::Routine Tick();

    StatusEffects::StatusEffectId StatusEffectId() const override;
    StatusEffects::StatusEffectType StatusEffectType() const override;
    Engine::Ref<::Character::Character> StatusEffectSource() const override;  // the opponent in this fight
    Engine::Ref<::Character::Character> StatusEffectTarget() const override { return _target; }
    Engine::Asset<Engine::Sprite> StatusEffectIcon() const override { return {}; }  // it has a bar
    std::string StatusEffectIconText() const override;
    std::string StatusEffectName() const override;
    std::string StatusEffectDescription() const override;
    void RemoveStatusEffect() override;

protected:
    static constexpr float Full = 100;

    explicit BuildupStatusEffect(Engine::Ref<::Character::Character> target) : _target(target) {}

    virtual void AddFillAmountInternal(Engine::Ref<::Character::Character> source, float effectValue, float fillAmount) = 0;
    virtual void RemoveFillAmountInternal(float amount) = 0;
    virtual void AfterFillAmountChanged(float fillAmountBefore, float fillAmountAfter);
    bool IsFull() const;

private:
    template <class Change>
    void ChangeFillAmount(Change change);

    Engine::Ref<::Character::Character> _target;
};

// Nothing but its fill, which the rules of fights read.
class SimpleFillBuildupStatusEffect : public BuildupStatusEffect {
public:
    SimpleFillBuildupStatusEffect(Engine::Ref<::Character::Character> target, ::HandHeldMechanicType mechanic)
        : BuildupStatusEffect(target), _mechanic(mechanic) {}
    ::HandHeldMechanicType HandHeldMechanicType() const override { return _mechanic; }
    float GetFillAmount() const override { return _fillAmount; }

protected:
    void AddFillAmountInternal(Engine::Ref<::Character::Character> source, float effectValue, float fillAmount) override;
    void RemoveFillAmountInternal(float amount) override;

private:
    ::HandHeldMechanicType _mechanic;
    float _fillAmount = 0;
};

class PenetrateBuildup : public SimpleFillBuildupStatusEffect {
public:
    explicit PenetrateBuildup(Engine::Ref<::Character::Character> target);
};
class RendBuildup : public SimpleFillBuildupStatusEffect {
public:
    explicit RendBuildup(Engine::Ref<::Character::Character> target);
};
class WeakenBuildup : public SimpleFillBuildupStatusEffect {
public:
    explicit WeakenBuildup(Engine::Ref<::Character::Character> target);
};

// Full, it costs its carrier a turn, and waits for that.
class StunBuildup : public SimpleFillBuildupStatusEffect {
public:
    explicit StunBuildup(Engine::Ref<::Character::Character> target);
    Engine::Routine Tick() override;

protected:
    void AfterFillAmountChanged(float fillAmountBefore, float fillAmountAfter) override;
};

// Remembers how strong each blow was that filled it.
class DamageBuildupStatusEffect : public BuildupStatusEffect {
public:
    float GetFillAmount() const override;

protected:
    struct Entry {
        float FillAmount, Damage;
    };

    using BuildupStatusEffect::BuildupStatusEffect;
    void AddFillAmountInternal(Engine::Ref<::Character::Character> source, float effectValue, float fillAmount) override;
    void RemoveFillAmountInternal(float amount) override;
    // Of each stored blow, by its share of the fill.
    float GetMeanDamage() const;
    // What the weapon's damage counts, in this attacker's hands.
    virtual float GetDamageMultiplier(Engine::Ref<::Character::Character> source) const = 0;
    // Damage after everything the carrier has against it; rolls for a critical one.
    int RollDamage(DamageType damageType, float baseDamage, float extraCritChance, const char* roll, bool& isCrit) const;
    int Deal(DamageType damageType, int damage);

    std::vector<Entry> _buildupEntries;  // oldest first
};

// Full, it bursts: one blow of damage, and it is empty again.
class BleedBuildup : public DamageBuildupStatusEffect {
public:
    static constexpr float BleedModifier = 5;

    explicit BleedBuildup(Engine::Ref<::Character::Character> target) : DamageBuildupStatusEffect(target) {}
    ::HandHeldMechanicType HandHeldMechanicType() const override;
    float GetBleedBaseDamage() const { return GetMeanDamage(); }
    void Haemorrhage();

protected:
    float GetDamageMultiplier(Engine::Ref<::Character::Character> source) const override;
    void AfterFillAmountChanged(float fillAmountBefore, float fillAmountAfter) override;
};

// Hurts at each end of a turn, the more the fuller it is.
class PoisonBuildup : public DamageBuildupStatusEffect {
public:
    static constexpr float MinPoisonModifier = 0.3f, MaxPoisonModifier = 0.8f;

    explicit PoisonBuildup(Engine::Ref<::Character::Character> target) : DamageBuildupStatusEffect(target) {}
    ::HandHeldMechanicType HandHeldMechanicType() const override;
    float GetPoisonBaseDamage() const;
    Engine::Routine Tick() override;

protected:
    float GetDamageMultiplier(Engine::Ref<::Character::Character> source) const override;
};

}
