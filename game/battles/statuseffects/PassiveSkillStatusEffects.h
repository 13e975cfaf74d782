#pragma once
#include "game/battles/BattlePhase.h"
#include "game/battles/statuseffects/SkillEffect.h"
#include "game/core/signals/BattleSignals.h"
#include "game/items/HandHeldMechanicType.h"

#include <algorithm>

// Effects of passives that rules of fights ask for, or that potions bring. All others stand with their passives, in game/skills/passives.
namespace Battles::StatusEffects::PassiveSkillStatusEffects {

using Who = Engine::Ref<::Character::Character>;

// One number that a rule looks up on its carrier.
template <StatusEffectId Id>
class ValueEffect : public SkillEffect<Id> {
public:
    ValueEffect(Who source, Who target, float value, SkillEffectTraits traits, int turns = -1)
        : SkillEffect<Id>(source, target, traits, turns), _value(value) {}
    float Value() const { return _value; }
    std::string StatusEffectDescription() const override { return this->Text(Value() * 100); }

private:
    float _value;
};

// So much more damage with blows of the weapon, for the first turns.
class GoodStartStatusEffect : public ValueEffect<StatusEffectId::GoodStart> {
public:
    GoodStartStatusEffect(Who source, Who target, float value)
        : ValueEffect(source, target, value, {.IsRemovable = false, .OutlivesDeath = true}) {}
    std::string StatusEffectDescription() const override { return SkillText(); }

protected:
    void Listen() override;

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase);
};

// The same, for the whole of a fight against many.
class OutnumberedStatusEffect : public ValueEffect<StatusEffectId::Outnumbered> {
public:
    OutnumberedStatusEffect(Who source, Who target, float value)
        : ValueEffect(source, target, value, {.IsRemovable = false, .OutlivesDeath = true}) {}
};

// More focus each turn.
class HolySunStatusEffect : public ValueEffect<StatusEffectId::HolySun> {
public:
    HolySunStatusEffect(Who source, Who target, float value, int turns) : ValueEffect(source, target, value, {}, turns) {}
};

// Chance to dodge; half of it behind a shield.
class EtherealPatienceStatusEffect : public SkillEffect<StatusEffectId::EtherealPatience> {
public:
    EtherealPatienceStatusEffect(Who source, Who target, float dodgeChance, int turns)
        : SkillEffect(source, target, {}, turns), _dodgeChance(dodgeChance) {}
    float DodgeChance() const;
    std::string StatusEffectDescription() const override { return Text(DodgeChance() * 100); }

private:
    float _dodgeChance;
};

// Armour of somebody who waits. It grows with each turn that he skips; what the first one brings has no limit.
class IronWillStatusEffect : public SkillEffect<StatusEffectId::IronWill, CharacterStatStatusEffect> {
public:
    IronWillStatusEffect(Who source, Who target, float armorPercentage, float maxPercentage);
    void AddArmorPercentage(float percentage);
    std::string StatusEffectDescription() const override { return Text(SkillText(), _modifications.front().Value * 100); }

private:
    float _maxPercentage;
};

// --- after a potion ---

class HpPotionEfficiencyStatusEffect : public ValueEffect<StatusEffectId::HpPotionEfficiency> {
public:
    HpPotionEfficiencyStatusEffect(Who source, Who target, float healPercent, int turns)
        : ValueEffect(source, target, healPercent, {}, turns) {}

protected:
    void Listen() override;

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase);
};

class FpPotionEfficiencyStatusEffect : public ValueEffect<StatusEffectId::FpPotionEfficiency> {
public:
    FpPotionEfficiencyStatusEffect(Who source, Who target, float fpPercent, int turns)
        : ValueEffect(source, target, fpPercent, {}, turns) {}

protected:
    Engine::Routine TickTurnsInternal() override;
};

class HeartyBrewStatusEffect : public SkillEffect<StatusEffectId::HeartyBrew> {
public:
    HeartyBrewStatusEffect(Who source, Who target, int fpRegen, int turns) : SkillEffect(source, target, {}, turns), _fpRegen(fpRegen) {}
    std::string StatusEffectDescription() const override { return Text(_fpRegen); }

protected:
    Engine::Routine TickTurnsInternal() override;

private:
    int _fpRegen;
};

class PureArmorStatusEffect : public SkillEffect<StatusEffectId::PureArmor, CharacterStatStatusEffect> {
public:
    PureArmorStatusEffect(Who source, Who target, float armorPercent, int turns);
    std::string StatusEffectDescription() const override { return CharacterStatStatusEffect::StatusEffectDescription(); }
};

class StalwartReviveStatusEffect : public SkillEffect<StatusEffectId::StalwartRevive, CharacterStatStatusEffect> {
public:
    StalwartReviveStatusEffect(Who source, Who target, int turns, int fpRegen, float extraArmorPercent);
    std::string StatusEffectDescription() const override { return CharacterStatStatusEffect::StatusEffectDescription(); }
};

// --- marks that weapons leave ---

// It goes once one of the bars that it needs is empty.
template <StatusEffectId Id>
class BuildupMark : public ValueEffect<Id> {
public:
    BuildupMark(Who source, Who target, float value, std::vector<HandHeldMechanicType> needs, bool isRemovable = false)
        : ValueEffect<Id>(source, target, value, {.Type = StatusEffectType::Negative, .IsRemovable = isRemovable}),
          _needs(std::move(needs)) {}

protected:
    void Listen() override { this->template On<::Core::Signals::OnBuildupFillAmountChanged, &BuildupMark::OnBuildupFillAmountChanged>(); }

private:
    void OnBuildupFillAmountChanged(Engine::Shared<BuildupStatusEffects::BuildupStatusEffect>, float, float) {
        const auto isEmpty = [this](HandHeldMechanicType mechanic) { return this->StatusEffectTarget()->GetBuildupPercent(mechanic) <= 0; };
        if (std::ranges::any_of(_needs, isEmpty)) this->ForceRemoveStatusEffect();
    }

    std::vector<HandHeldMechanicType> _needs;
};

// Swords hurt more.
class SwordAndDaggerStatusEffect : public BuildupMark<StatusEffectId::SwordAndDagger> {
public:
    SwordAndDaggerStatusEffect(Who source, Who target, float value) : BuildupMark(source, target, value, {HandHeldMechanicType::Poison}) {}
};

// Poison hurts more.
class DaggerAndKatanaStatusEffect : public BuildupMark<StatusEffectId::DaggerAndKatana> {
public:
    DaggerAndKatanaStatusEffect(Who source, Who target, float value)
        : BuildupMark(source, target, value, {HandHeldMechanicType::Bleed, HandHeldMechanicType::Poison}) {}
};

}
