#pragma once
#include "game/battles/statuseffects/SkillEffect.h"
#include "game/character/Damage.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/items/HeldInHand.h"

namespace Battles {
struct DetachedWeaponVisualData;
}
namespace Engine {
class Template;
}

// What abilities leave on those who use them, or on those who suffer them.
namespace Battles::StatusEffects::AbilityStatusEffects {

using Who = Engine::Ref<::Character::Character>;
using Visual = Engine::Asset<Engine::Template>;

// An effect that answers damage by damage must not answer itself. The guard opens again after an error, too.
class AnswerGuard {
public:
    explicit AnswerGuard(bool& isAnswering) : _isAnswering(isAnswering) { _isAnswering = true; }
    ~AnswerGuard() { _isAnswering = false; }
    AnswerGuard(const AnswerGuard&) = delete;

private:
    bool& _isAnswering;
};

// Hits with his abyssal weapons are followed by magic.
class AbyssalResonanceStatusEffect : public SkillEffect<StatusEffectId::AbyssalResonance> {
public:
    AbyssalResonanceStatusEffect(Who source, Who target, float weaponDamagePercent, int turns)
        : SkillEffect(source, target, {.OutlivesDeath = true}, turns), _weaponDamagePercent(weaponDamagePercent) {}
    std::string StatusEffectDescription() const override { return Text(_weaponDamagePercent * 100); }

protected:
    void Listen() override;
    void CleanUpInternal() override;

private:
    void ShowParticles(bool isOn) const;
    void OnCharacterTookDamage(::Character::Damage damage);

    float _weaponDamagePercent;
};

// Calls him back once, at the end of the turn in which he fell.
class AfterlifeStatusEffect : public SkillEffect<StatusEffectId::Afterlife> {
public:
    AfterlifeStatusEffect(Who source, Who target, int turns, float healthPercent, Visual skillVisual)
        : SkillEffect(source, target, {.OutlivesDeath = true}, turns),
          _healthPercent(healthPercent),
          _skillVisual(std::move(skillVisual)) {}
    std::string StatusEffectDescription() const override { return Text(_healthPercent * 100); }

protected:
    void Listen() override { On<::Core::Signals::OnInterruptBattleFlow, &AfterlifeStatusEffect::OnInterruptBattleFlow>(); }

private:
    void OnInterruptBattleFlow(Engine::Ref<BattleController> controller, BattlePhase phase,
        ::Core::Signals::Collector<::Core::Signals::InterruptBattleFlowFunc> collect);
    Engine::Routine PerformRevive();

    float _healthPercent;
    Visual _skillVisual;
};

// Bats strike at each end of his turns.
class BatSwarmStatusEffect : public SkillEffect<StatusEffectId::BatSwarm> {
public:
    BatSwarmStatusEffect(
        Who source, Who target, int turns, Engine::Shared<PersistentItem> handHeld, float weaponDamageMultiplier, Visual skillVisual)
        : SkillEffect(source, target, {.Type = StatusEffectType::Negative}, turns),
          _handHeld(std::move(handHeld)),
          _weaponDamageMultiplier(weaponDamageMultiplier),
          _skillVisual(std::move(skillVisual)) {}
    std::string StatusEffectDescription() const override;
    // All that is left of them at once, if wanted; then they are gone.
    Engine::Routine PerformBatSwarmAttack(bool dumpAllDamage);

protected:
    Engine::Routine TickTurnsInternal() override { return PerformBatSwarmAttack(false); }

private:
    std::pair<int, int> GetDamageRange() const;
    ::Util::AttackResult RollAttack();
    void OnModifyCriticalHitChance(
        ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyCriticalHitChanceFunc>> collect);
    float ModifyCriticalHitChance(Who source, Who target, float original, float current);

    Engine::Shared<PersistentItem> _handHeld;  // with which they were called
    float _weaponDamageMultiplier;
    Visual _skillVisual;
};

// Blood heals him for some turns. In a frenzy he strikes harder, too.
class BiteStatusEffect : public SkillEffect<StatusEffectId::Bite> {
public:
    BiteStatusEffect(Who source, Who target, float healPercentPerTurn, float bloodFrenzyExtraDirectDamagePercent, int turns)
        : SkillEffect(source, target, {}, turns),
          _healPercentPerTurn(healPercentPerTurn),
          _bloodFrenzyExtraDirectDamagePercent(bloodFrenzyExtraDirectDamagePercent) {}
    std::string StatusEffectDescription() const override;

protected:
    void Listen() override;
    Engine::Routine TickTurnsInternal() override;

private:
    void OnModifyAttackResult(
        ::Util::AttackResult attack, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyAttackResultFunc>> collect);
    ::Util::AttackResult ModifyAttackResult(::Util::AttackResult attack);

    float _healPercentPerTurn, _bloodFrenzyExtraDirectDamagePercent;
};

// He is hard to hit until he attacks. Behind a shield it helps him half as much.
class EtherealStatusEffect : public SkillEffect<StatusEffectId::Ethereal> {
public:
    static constexpr float ShieldMultiplier = 0.5f;

    EtherealStatusEffect(Who source, Who target, float dodgeChance, int turns)
        : SkillEffect(source, target, {}, turns), _dodgeChance(dodgeChance) {}
    float DodgeChance() const;
    std::string StatusEffectDescription() const override { return Text(DodgeChance() * 100); }

protected:
    void Listen() override { On<::Core::Signals::PostPerformAbility, &EtherealStatusEffect::OnPostPerformAbility>(); }
    Engine::Routine TickTurnsInternal() override;

private:
    void OnPostPerformAbility(Engine::Shared<::Skills::Abilities::Ability> ability);

    float _dodgeChance;
};

// Whatever heals him heals his enemy.
class LinkHealthStatusEffect : public SkillEffect<StatusEffectId::LinkHealth> {
public:
    LinkHealthStatusEffect(Who source, Who target, float percentOfHeal, int turns)
        : SkillEffect(source, target, {.Type = StatusEffectType::Negative}, turns), _percentOfHeal(percentOfHeal) {}
    bool RemoveOnSourceDeath() const override { return true; }
    std::string StatusEffectDescription() const override { return Text(_percentOfHeal * 100); }

protected:
    void Listen() override;

private:
    void OnHealthChanged(::Character::CharacterStat stat);

    float _percentOfHeal;
    int _previousHealth = 0;
    bool _isAnswering = false;
};

// A thrown weapon, or one that was knocked away, comes back.
class RecallStatusEffect : public SkillEffect<StatusEffectId::Recall> {
public:
    RecallStatusEffect(Who source, Who target, HeldInHand hand, bool wasTargetRooted, int turns)
        : SkillEffect(source, target, {.OutlivesDeath = true}, turns), _hand(hand), _wasTargetRooted(wasTargetRooted) {}
    HeldInHand Hand() const { return _hand; }
    static Engine::Shared<RecallStatusEffect> Find(const Who& character, HeldInHand hand);
    Engine::Asset<Engine::Sprite> StatusEffectIcon() const override;
    std::string StatusEffectDescription() const override;

protected:
    Engine::Routine TickTurnsInternal() override;

private:
    Engine::Routine Recall();
    Engine::Routine RecallRoutine(::Battles::DetachedWeaponVisualData weapon);

    HeldInHand _hand;
    bool _wasTargetRooted;
};

// He can't use what is Melee and Attack; the abilities ask for it.
class RootStatusEffect : public SkillEffect<StatusEffectId::Root> {
public:
    RootStatusEffect(Who source, Who target, int turns) : SkillEffect(source, target, {.Type = StatusEffectType::Negative}, turns) {}
    std::string StatusEffectDescription() const override;
};

// Direct hits hurt once more; each takes a charge.
class SetupStatusEffect : public SkillEffect<StatusEffectId::Setup> {
public:
    SetupStatusEffect(Who source, Who target, float extraDamageModifier)
        : SkillEffect(source, target, {.Type = StatusEffectType::Negative}), _extraDamageModifier(extraDamageModifier) {}
    // One more charge on whoever has the effect already.
    static void AddTo(const Who& target, const Who& source, float extraDamageModifier);
    void AddCharges(int count);
    std::string StatusEffectIconText() const override;
    std::string StatusEffectDescription() const override;

protected:
    void Listen() override { On<::Core::Signals::OnCharacterTookDamage, &SetupStatusEffect::OnCharacterTookDamage>(); }

private:
    void OnCharacterTookDamage(::Character::Damage damage);

    float _extraDamageModifier;
    int _charges = 1;
    bool _isAnswering = false;
};

// He can't use what is Ranged and Attack, and may regain less focus.
class SilenceStatusEffect : public SkillEffect<StatusEffectId::Silence> {
public:
    SilenceStatusEffect(Who source, Who target, float fpRegenReduction, int turns)
        : SkillEffect(source, target, {.Type = StatusEffectType::Negative}, turns), _focusRegenReductionPercent(fpRegenReduction) {}
    float FocusRegenReductionPercent() const { return _focusRegenReductionPercent; }
    std::string StatusEffectDescription() const override;

private:
    float _focusRegenReductionPercent;
};

// Whoever hits him hurts himself.
class ThornsStatusEffect : public SkillEffect<StatusEffectId::Thorns> {
public:
    ThornsStatusEffect(Who source, Who target, float percentOfDamageReflected, int turns)
        : SkillEffect(source, target, {}, turns), _percentOfDamageReflected(percentOfDamageReflected) {}
    std::string StatusEffectDescription() const override { return Text(_percentOfDamageReflected * 100); }

protected:
    void Listen() override { On<::Core::Signals::OnCharacterTookDamage, &ThornsStatusEffect::OnCharacterTookDamage>(); }

private:
    void OnCharacterTookDamage(::Character::Damage damage);

    float _percentOfDamageReflected;
    bool _isAnswering = false;
};

// --- shared with other effects ---

// After armour and resistances, as Status damage, with its number. The number's heading, if any, stands above it.
void DealStatusDamage(const Who& source, const Who& target, float amount, DamageType damageType, const std::string& heading = "");
// A passive's line at the end of another text: its name, and what it adds.
std::string PassiveLine(::Skills::SkillID passive, const std::string& text);

}
