#pragma once
#include "game/battles/BattleController.h"
#include "game/battles/BattlePhase.h"
#include "game/battles/statuseffects/SkillEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/Damage.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/items/HandHeldType.h"
#include "game/skills/passives/PassiveSkill.h"
#include "game/util/FloatExtensions.h"

// What the passives that act by themselves have in common: their shapes. Each of them stands whole in one of the files HandsPassives,
// ThresholdPassives, FightPassives, BuildupPassives and AnswerPassives, together with its effect.
namespace Skills::Passives {

using Steps = Core::Signals::Collector<Util::PriorityDelegate<Core::Signals::ModifyDamageFunc>>;
using AttackSteps = Core::Signals::Collector<Util::PriorityDelegate<Core::Signals::ModifyAttackResultFunc>>;

// --- questions ---

// None for an empty hand, and for one whose weapon lies somewhere else.
HandHeldType TypeInHand(const Engine::Ref<::Character::Character>& character, HeldInHand hand);
// In either hand each.
bool HoldsPair(const Engine::Ref<::Character::Character>& character, HandHeldType one, HandHeldType other);
bool IsFighting(const Engine::Ref<::Character::Character>& character);
Engine::Ref<::Character::Character> OpponentOf(const Engine::Ref<::Character::Character>& character);
// Of his health; nobody without any is below a share of it.
float HealthShare(const Engine::Ref<::Character::Character>& character);
// Struck from near, with or without a weapon.
bool IsMeleeAttack(const ::Util::AttackResult& attack);
bool RollInFight(float chance, const char* name);

// --- deeds ---

// So much more of what came in, in whole points.
::Character::Damage MoreDamage(const ::Character::Damage& original, ::Character::Damage current, float share);
::Util::AttackResult MoreDamage(::Util::AttackResult attack, float share);
// He strikes back with his right hand, right after what is being done to him now.
void QueueCounterBlow(const Engine::Ref<::Character::Character>& character);

// A passive with a life of its own on each character who has it.
class InstancePassive : public PassiveSkill {
public:
    bool NeedsInstance() const final { return true; }
    void InitInstance(Engine::Ref<::Character::Character> character) override {
        PassiveSkill::InitInstance(character);
        Listen();
    }

protected:
    // To everything that concerns it; all of that ends with the instance.
    virtual void Listen() = 0;

    const Who& Holder() const { return InstanceCharacter(); }
    bool IsFighting() const { return Passives::IsFighting(Holder()); }
    Who Opponent() const { return OpponentOf(Holder()); }
    // Its name in the middle of the screen.
    void Announce() const;
    // What he really gains rises above him, under the passive's name.
    void GainFocus(float amount) const;
    int GainHealth(float amount) const;

    // Only one of a kind.
    template <class Effect, class... Values>
    void Give(const Who& target, const Values&... values) const {
        if (target && target->GetStatusEffectCount(Effect::Id) == 0)
            target->AddStatusEffect(Engine::MakeShared<Effect>(Holder(), target, values...));
    }
    template <class Effect>
    void TakeFrom(const Who& target) const {
        if (const auto effect = target ? target->template GetStatusEffect<Effect>() : Engine::Shared<Effect>())
            effect->ForceRemoveStatusEffect();
    }
};

// An effect on its holder while his hands hold the right things, in and out of fights.
template <class Effect>
class HandsPassive : public InstancePassive {
public:
    void CleanUpInstance() override {
        TakeFrom<Effect>(Holder());
        InstancePassive::CleanUpInstance();
    }

protected:
    virtual bool Suits(HandHeldType /*left*/, HandHeldType /*right*/) const { return true; }
    // Overridden by effects that bring numbers along.
    virtual void GiveEffect() const {
        if constexpr (std::constructible_from<Effect, Who, Who>) Give<Effect>(Holder());
    }

    void Listen() override {
        OnHands<&HandsPassive::OnHandChanged>(Holder());
        On<Core::Signals::OnPlayerItemEquipped, &HandsPassive::OnItemChanged>();
        On<Core::Signals::OnPlayerItemUnequipped, &HandsPassive::OnItemChanged>();
        On<Core::Signals::OnPlayerSkillLevelChanged, &HandsPassive::OnLevelChanged>();
        Check();
    }

private:
    void Check() {
        if (Suits(TypeInHand(Holder(), HeldInHand::Left), TypeInHand(Holder(), HeldInHand::Right))) GiveEffect();
        else TakeFrom<Effect>(Holder());
    }
    void UpdateStats() {
        if constexpr (std::derived_from<Effect, Battles::StatusEffects::CharacterStatStatusEffect>)
            if (const auto effect = Holder()->template GetStatusEffect<Effect>()) effect->UpdateStats();
    }
    void OnHandChanged(HeldInHand) { OnItemChanged({}); }
    void OnItemChanged(Engine::Shared<PersistentItem>) {
        Check();
        UpdateStats();
    }
    void OnLevelChanged(::Skills::SkillID skill) {
        if (skill == SkillID()) UpdateStats();
    }
};

// An effect on its holder from the moment at which his health falls below a share, until it is back there.
class LowHealthPassive : public InstancePassive {
protected:
    virtual float Threshold() const = 0;
    virtual void GiveEffect() const = 0;
    void Listen() override;

private:
    void OnHealthChanged(::Character::CharacterStat stat);

    int _previousHealth = 0;
};

// The effect's half of it: it goes by itself.
template <Battles::StatusEffects::StatusEffectId Id, class Base = Battles::StatusEffects::StatusEffect>
class LowHealthEffect : public Battles::StatusEffects::SkillEffect<Id, Base> {
protected:
    using Battles::StatusEffects::SkillEffect<Id, Base>::SkillEffect;
    void Listen() override {
        this->template OnStat<&LowHealthEffect::OnHealthChanged>(this->StatusEffectTarget(), ::Character::CharacterStat::Health);
    }
    void OnHealthChanged(::Character::CharacterStat) {
        using namespace ::Util::ExtensionMethods::FloatExtensions;
        if (ApproximatelyGreaterThanOrEqualTo(HealthShare(this->StatusEffectTarget()), Threshold)) this->ForceRemoveStatusEffect();
    }
    float Threshold = 0;
};

// Acts when his fight comes to a phase, mostly at the start of each turn.
class PhasePassive : public InstancePassive {
protected:
    virtual void AtTurnStart(const ::Battles::BattleController& fight) = 0;
    void Listen() override { On<Core::Signals::OnBattlePhaseChanged, &PhasePassive::OnBattlePhaseChanged>(); }

private:
    void OnBattlePhaseChanged(Engine::Ref<::Battles::BattleController> fight, ::Battles::BattlePhase phase);
};

// Acts when somebody takes damage.
class DamagePassive : public InstancePassive {
protected:
    virtual void OnDamage(const ::Character::Damage& damage) = 0;
    void Listen() override { On<Core::Signals::OnCharacterTookDamage, &DamagePassive::OnCharacterTookDamage>(); }
    // The holder has just killed somebody.
    bool IsKill(const ::Character::Damage& damage) const {
        return damage.Source == Holder() && damage.Target != Holder() && damage.Target->Health() == 0;
    }

private:
    void OnCharacterTookDamage(::Character::Damage damage) { OnDamage(damage); }
};

// Acts when a bar on his opponent changes.
class BuildupPassive : public InstancePassive {
protected:
    virtual void OnBuildup(HandHeldMechanicType mechanic, float before, float after) = 0;
    void Listen() override { On<Core::Signals::OnBuildupFillAmountChanged, &BuildupPassive::OnBuildupFillAmountChanged>(); }
    // This change has filled it.
    static bool IsFilled(float before, float after);

private:
    void OnBuildupFillAmountChanged(
        Engine::Shared<::Battles::StatusEffects::BuildupStatusEffects::BuildupStatusEffect> buildup, float before, float after);
};

}
