// Passives that begin when somebody's health is low.
#include "engine/object/Reflect.h"
#include "game/battles/StatusEffectId.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/InstancePassive.h"

namespace Battles::StatusEffects::PassiveSkillStatusEffects {

using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Character::CharacterStat;
using Who = Engine::Ref<::Character::Character>;

// One stat is better while he is weak.
template <StatusEffectId Id>
class LowHealthStatEffect : public ::Skills::Passives::LowHealthEffect<Id, CharacterStatStatusEffect> {
    using Base = ::Skills::Passives::LowHealthEffect<Id, CharacterStatStatusEffect>;

public:
    // The list given to the base holds exactly one modification, and the description reads the
    // share back from its front.
    LowHealthStatEffect(Who source, Who target, CharacterStat stat, float share, float threshold)
        : Base(source, target, {{stat, ::Character::ModificationType::Percentage, share}}) {
        // Set only after the base is built, so the base's constructor cannot rely on it. The
        // "this->" is needed because the base depends on the template parameter.
        this->Threshold = threshold;
    }
    // The stat's share comes first, then the threshold, the other way round than in Tells of the
    // passives. LastStand at level 3 gives 0.05 * 3 = 0.15 with a threshold of 0.3, told as 15 and
    // 30.
    std::string StatusEffectDescription() const override {
        return this->Text(this->CharacterStatModifications().front().Value * 100, this->Threshold * 100);
    }
};
using LastResortStatusEffect = LowHealthStatEffect<StatusEffectId::LastResort>;
using LastStandStatusEffect = LowHealthStatEffect<StatusEffectId::LastStand>;

// His blows are harder while he is weak.
class LastDefianceStatusEffect : public ::Skills::Passives::LowHealthEffect<StatusEffectId::LastDefiance> {
public:
    // Takes the threshold before the extra damage, while FinisherStatusEffect takes them the other
    // way round. Both are floats, so the compiler does not notice a swap.
    LastDefianceStatusEffect(Who source, Who target, float threshold, float extraDamage)
        : LowHealthEffect(source, target), _extraDamagePercent(extraDamage) {
        Threshold = threshold;
    }
    std::string StatusEffectDescription() const override { return Text(_extraDamagePercent * 100, Threshold * 100); }

protected:
    void Listen() override {
        // The override replaces the base's Listen, so it must be called here to keep what the base
        // listens to.
        LowHealthEffect::Listen();
        On<::Core::Signals::OnModifyAttackResult, &LastDefianceStatusEffect::OnModifyAttackResult>();
    }

private:
    void OnModifyAttackResult(::Util::AttackResult attack, ::Skills::Passives::AttackSteps collect) {
        // Counts only direct damage that the bearer deals to somebody else, so what he does to
        // himself stays as it is.
        if (attack.source == StatusEffectTarget() && attack.target != StatusEffectTarget() &&
            attack.damageSourceType == ::Character::DamageSourceType::Direct)
            collect({0, ::Util::Step<&LastDefianceStatusEffect::Strengthen>(this)});
    }
    ::Util::AttackResult Strengthen(::Util::AttackResult attack) {
        return ::Skills::Passives::MoreDamage(std::move(attack), _extraDamagePercent);
    }

    float _extraDamagePercent;
};

// On an opponent who is nearly done: his enemy's blows are harder.
class FinisherStatusEffect : public ::Skills::Passives::LowHealthEffect<StatusEffectId::Finisher> {
public:
    // The bearer is the opponent, so the effect counts as negative for him, and it is marked as
    // not removable.
    FinisherStatusEffect(Who source, Who target, float extraDamage, float threshold)
        : LowHealthEffect(source, target, {.Type = StatusEffectType::Negative, .IsRemovable = false}), _extraDamagePercent(extraDamage) {
        Threshold = threshold;
    }
    std::string StatusEffectDescription() const override { return Text(_extraDamagePercent * 100, Threshold * 100); }

protected:
    void Listen() override {
        LowHealthEffect::Listen();
        On<::Core::Signals::OnCharacterTakeDamage, &FinisherStatusEffect::OnCharacterTakeDamage>();
    }

private:
    void OnCharacterTakeDamage(::Character::Damage damage, ::Skills::Passives::Steps collect) {
        // The share is measured anew at each blow: if he has been healed above the threshold, the
        // blow gets no bonus even while the effect is still on him. Only blows of the one from
        // whom the effect comes are strengthened.
        if (damage.Target == StatusEffectTarget() && damage.Source == StatusEffectSource() &&
            ::Skills::Passives::IsFighting(StatusEffectTarget()) &&
            ApproximatelyLessThan(::Skills::Passives::HealthShare(StatusEffectTarget()), Threshold))
            collect({0, ::Util::Step<&FinisherStatusEffect::ModifyDamage>(this)});
    }
    ::Character::Damage ModifyDamage(::Character::Damage original, ::Character::Damage current) {
        return ::Skills::Passives::MoreDamage(original, current, _extraDamagePercent);
    }

    float _extraDamagePercent;
};

// Whoever evokes against him does so at full strength.
class OpportunistStatusEffect : public ::Skills::Passives::LowHealthEffect<StatusEffectId::Opportunist> {
public:
    // Listens to nothing beyond what its base does. It only carries its type, its threshold and
    // its text; the stronger evoking is not worked out in this class.
    OpportunistStatusEffect(Who source, Who target, float threshold)
        : LowHealthEffect(source, target, {.Type = StatusEffectType::Negative, .IsRemovable = false}) {
        Threshold = threshold;
    }
    std::string StatusEffectDescription() const override { return Text(Threshold * 100); }
};

}

namespace Skills::Passives {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Character::CharacterStat;

// An effect on the opponent while he is weak. That he is, is enough: nobody must have seen him fall below.
class WeakOpponentPassive : public InstancePassive {
protected:
    // A share of the health between 0 and 1, not a number of points.
    virtual float Threshold() const = 0;
    // Called with the opponent alive, below the threshold and the level above 0. It can be called
    // many times in one fight, so it must bear repetition.
    virtual void GiveEffect() const = 0;
    void Listen() override { On<Core::Signals::OnCharacterStatChanged, &WeakOpponentPassive::OnCharacterStatChanged>(); }

private:
    void OnCharacterStatChanged(Who character, CharacterStat stat) {
        // Nothing here remembers an earlier call, so each change of the opponent's health below
        // the threshold gives the effect again. With a threshold of 0.2, a share of 0.15 is
        // enough, and one of 0.5 is not. Health of 0 is left out, so that the dead get no effect.
        if (stat == CharacterStat::Health && IsFighting() && character == Opponent() && character->Health() > 0 && Level() > 0 &&
            ApproximatelyLessThan(HealthShare(character), Threshold()))
            GiveEffect();
    }
};

namespace Defensive {

// Who is nearly done dodges better.
class LastResort : public LowHealthPassive, public INpcPassive {
protected:
    // Percent without a level reckons with 1, so the threshold is not multiplied: it stays at 20,
    // while the dodge bonus at level 3 is 0.01 * 3 * 100 = 3.
    Numbers Tells(int level) const override { return {Percent(_healthThreshold), Percent(_dodgePercentPerPoint, level)}; }
    float Threshold() const override { return _healthThreshold; }
    void GiveEffect() const override {
        // The share is reckoned with the level of this moment and handed over as a finished
        // number; the effect itself knows no level.
        Give<LastResortStatusEffect>(
            Holder(), CharacterStat::DodgeChance, _dodgePercentPerPoint * static_cast<float>(Level()), _healthThreshold);
    }

private:
    // Both are shares, 0.01 for one percent. Percent multiplies by 100 for the texts only.
    float _dodgePercentPerPoint = 0.01f, _healthThreshold = 0.2f;

    REFLECTED
};

// Who is nearly done stands firmer.
class LastStand : public LowHealthPassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_healthThreshold), Percent(_armorPercentPerPoint, level)}; }
    float Threshold() const override { return _healthThreshold; }
    void GiveEffect() const override {
        // At level 4 this is 0.05 * 4 = 0.2, given as a percentage modification of Armor.
        Give<LastStandStatusEffect>(Holder(), CharacterStat::Armor, _armorPercentPerPoint * static_cast<float>(Level()), _healthThreshold);
    }

private:
    // The threshold is higher than that of LastResort, so this one begins earlier, at 0.3 instead
    // of 0.2.
    float _armorPercentPerPoint = 0.05f, _healthThreshold = 0.3f;

    REFLECTED
};

}

namespace Tactical {

// The work is split: the passive watches the opponent's health and gives him the effect, and the
// effect strengthens the blows against him.
class Finisher : public WeakOpponentPassive, public INpcPassive {
protected:
    // The damage comes first and the threshold second, unlike in the passives of the Defensive
    // namespace. At level 2 the text gets 10 and 20.
    Numbers Tells(int level) const override { return {Percent(_extraDamageModifierPerPoint, level), Percent(_healthPercentageThreshold)}; }
    float Threshold() const override { return _healthPercentageThreshold; }
    void GiveEffect() const override {
        // The order must match the constructor of FinisherStatusEffect: extra damage, then
        // threshold.
        Give<FinisherStatusEffect>(Opponent(), _extraDamageModifierPerPoint * static_cast<float>(Level()), _healthPercentageThreshold);
    }

private:
    float _extraDamageModifierPerPoint = 0.05f, _healthPercentageThreshold = 0.2f;

    REFLECTED
};

}

namespace Magical {

class Opportunist : public WeakOpponentPassive, public INpcPassive {
protected:
    // The level changes none of the numbers. It matters only in WeakOpponentPassive, which gives
    // nothing at level 0.
    Numbers Tells(int) const override { return {Percent(_opponentHealthPercentLessThanCondition)}; }
    float Threshold() const override { return _opponentHealthPercentLessThanCondition; }
    void GiveEffect() const override { Give<OpportunistStatusEffect>(Opponent(), _opponentHealthPercentLessThanCondition); }

private:
    float _opponentHealthPercentLessThanCondition = 0.2f;

    REFLECTED
};

}

}

namespace Skills::Npc::Passives {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;

// Who is nearly done strikes harder. Gear brings it to players.
class LastDefiance : public ::Skills::Passives::ItemPassive<::Skills::Passives::LowHealthPassive>, public ::Skills::Passives::INpcPassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_healthThreshold), Percent(_extraDamagePercentPerPoint, level)}; }
    float Threshold() const override { return _healthThreshold; }
    void GiveEffect() const override {
        // Here the threshold goes first, as LastDefianceStatusEffect takes it. At level 2 the
        // extra damage is 0.1 * 2 = 0.2.
        Give<LastDefianceStatusEffect>(Holder(), _healthThreshold, _extraDamagePercentPerPoint * static_cast<float>(Level()));
    }

private:
    float _healthThreshold = 0.2f, _extraDamagePercentPerPoint = 0.1f;

    REFLECTED
};

}

// The classes are defined in this file, so their entries must stand here, after the definitions.
// Each names PassiveSkill as its base and passes over InstancePassive, LowHealthPassive and
// WeakOpponentPassive, and each lists the numbers of its own class.
REFLECT(Skills::Passives::Defensive::LastResort, Skills::Passives::PassiveSkill)
    FIELD(_dodgePercentPerPoint)
    FIELD(_healthThreshold)
END
REFLECT(Skills::Passives::Defensive::LastStand, Skills::Passives::PassiveSkill)
    FIELD(_armorPercentPerPoint)
    FIELD(_healthThreshold)
END
REFLECT(Skills::Passives::Tactical::Finisher, Skills::Passives::PassiveSkill)
    FIELD(_extraDamageModifierPerPoint)
    FIELD(_healthPercentageThreshold)
END
REFLECT(Skills::Passives::Magical::Opportunist, Skills::Passives::PassiveSkill)
    FIELD(_opponentHealthPercentLessThanCondition)
END
REFLECT(Skills::Npc::Passives::LastDefiance, Skills::Passives::PassiveSkill)
    FIELD(_healthThreshold)
    FIELD(_extraDamagePercentPerPoint)
END
