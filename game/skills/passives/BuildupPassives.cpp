// Passives that watch the bars which weapons fill on an opponent.
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/CharacterStat.h"
#include "game/character/PuppetTransform.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/InstancePassive.h"
#include "game/util/ColorExtensions.h"
#include "game/util/StringExtensions.h"

namespace Battles::StatusEffects::PassiveSkillStatusEffects {

using namespace ::Skills::Passives;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Character::CharacterStat, ::Character::Damage, ::Character::PuppetTransform;

// Turns changes of an opponent's buildup bars into status effects that alter later blows. A
// passive gets a bar's change in OnBuildup, with the value before and after, and hands out an
// effect if the mechanic, the bar and, for some, the pair of weapons held all fit. The effects
// subscribe to battle signals in Listen and then either act at once on damage that was dealt or
// collect a step that changes the damage or attack result passing through it. Effects built on
// BuildupMark name the mechanic they belong to, while the hammer and twin axe effects remove
// themselves once they are used up.
static constexpr Engine::Color Cyan{0, 1, 1, 1};

static bool IsStruckWith(const ::Util::AttackResult& attack, HandHeldType weapon) {
    // An attack may come without a weapon, so the pointer is tested first; such an attack matches
    // no weapon type.
    return attack.weapon && attack.weapon->item->GetHandHeldType() == weapon;
}

// --- while a bar isn't empty ---

// Each blow of a mace costs him focus.
class AxeAndMaceStatusEffect : public BuildupMark<StatusEffectId::AxeAndMace> {
public:
    // The mark's own value stays 0 because the loss is a range, kept in the two fields and rolled
    // anew for each blow.
    AxeAndMaceStatusEffect(Who source, Who target, int minFpLoss, int maxFpLoss)
        : BuildupMark(source, target, 0, {HandHeldMechanicType::Rend}), _minFpLoss(minFpLoss), _maxFpLoss(maxFpLoss) {}
    std::string StatusEffectDescription() const override { return Text(_minFpLoss, _maxFpLoss); }

protected:
    void Listen() override {
        // The override hides the base version, so without this call whatever BuildupMark
        // subscribes to would be lost.
        BuildupMark::Listen();
        On<::Core::Signals::OnCharacterTookDamage, &AxeAndMaceStatusEffect::OnCharacterTookDamage>();
    }

private:
    // Counts any melee blow of a mace against the marked character, whoever strikes it, since the
    // source of the damage isn't compared.
    void OnCharacterTookDamage(Damage damage) {
        const Who target = StatusEffectTarget();
        if (damage.Target != target || !IsMeleeAttack(damage.AttackResult) || !IsStruckWith(damage.AttackResult, HandHeldType::Mace))
            return;
        // The lambda ends the BattleRandom scope as soon as the number is drawn, so the scope
        // covers this one roll and not the focus change below.
        const int percent = [this] {
            const BattleRandom::Scope random;
            return Engine::Random::Range(_minFpLoss, _maxFpLoss + 1);
        }();
        // The roll is a percentage of the maximum focus, not of what is left: 3 with a maximum of
        // 200 takes 6. With a small maximum the loss can round to nothing, as 1 percent of 20 is
        // 0.2 and becomes 0.
        const int before = target->Focus(), loss = RoundToInt(static_cast<float>(percent) / 100 * static_cast<float>(target->MaxFocus()));
        target->SetCharacterStat(CharacterStat::Focus, static_cast<float>(before - loss));
        // Focus is read again after the set, so the number shown is what he really lost and not
        // what was worked out. If it didn't drop, no number appears.
        if (target->Focus() >= before) return;
        DamageNumbersManager::SetHeading(DamageNumbersManager::DoFocusNumber(static_cast<float>(target->Focus() - before),
                                             target->GetTransform(PuppetTransform::Above)->Position()),
            StatusEffectName());
    }

    int _minFpLoss, _maxFpLoss;
};

// A rapier may make the bleeding burst.
class KatanaAndRapierStatusEffect : public BuildupMark<StatusEffectId::KatanaAndRapier> {
public:
    // The chance is stored as the mark's value and read back through Value() when a blow lands.
    KatanaAndRapierStatusEffect(Who source, Who target, float chance)
        : BuildupMark(source, target, chance, {HandHeldMechanicType::Bleed}, true) {}

protected:
    void Listen() override {
        BuildupMark::Listen();
        On<::Core::Signals::OnCharacterTookDamage, &KatanaAndRapierStatusEffect::OnCharacterTookDamage>();
    }

private:
    void OnCharacterTookDamage(Damage damage) {
        // The roll stands last, so a blow that doesn't count never uses one up.
        if (damage.Target != StatusEffectTarget() || !IsMeleeAttack(damage.AttackResult) ||
            !IsStruckWith(damage.AttackResult, HandHeldType::Rapier) || !RollInFight(Value(), "Katana and Rapier"))
            return;
        // The cast result can be null when there is no bleeding buildup to be had; then the lucky
        // roll has no effect.
        const auto bleeding = Engine::SharedCast<BuildupStatusEffects::BleedBuildup>(
            StatusEffectTarget()->GetBuildupStatusEffect(HandHeldMechanicType::Bleed));
        if (bleeding) bleeding->Haemorrhage();
    }
};

// Whatever his enemy does to him hurts more.
class RendExpertStatusEffect : public BuildupMark<StatusEffectId::RendExpert> {
public:
    RendExpertStatusEffect(Who source, Who target, float share) : BuildupMark(source, target, share, {HandHeldMechanicType::Rend}) {}

protected:
    void Listen() override {
        BuildupMark::Listen();
        On<::Core::Signals::OnCharacterTakeDamage, &RendExpertStatusEffect::OnCharacterTakeDamage>();
    }

private:
    // Only damage dealt by the one who set the mark is raised, not damage from others. Nothing is
    // changed here: the step is handed to the collector, which runs it with the original and the
    // current damage.
    void OnCharacterTakeDamage(Damage damage, Steps collect) {
        if (damage.Source == StatusEffectSource() && damage.Target == StatusEffectTarget())
            collect({0, ::Util::Step<&RendExpertStatusEffect::OnModifyDamage>(this)});
    }
    Damage OnModifyDamage(Damage original, Damage current) { return MoreDamage(original, current, Value()); }
};

// --- once a bar is full ---

// The next blows of a mace are harder, one for each time that he was stunned.
class HammerAndMaceStatusEffect : public ValueEffect<StatusEffectId::HammerAndMace> {
public:
    HammerAndMaceStatusEffect(Who source, Who target, float extraMaceDamage)
        : ValueEffect(source, target, extraMaceDamage, {.Type = StatusEffectType::Negative}) {}
    // Called with 1 by the passive for a further stun and with -1 by the step below for a blow.
    // The icon and the description both show the count, hence the refresh.
    void AddCharges(int count) {
        _charges += count;
        UpdateUI();
    }
    std::string StatusEffectIconText() const override {
        return ::Util::ExtensionMethods::StringExtensions::AddColorTag(std::to_string(_charges), Cyan);
    }
    std::string StatusEffectDescription() const override {
        return Text(Value() * 100, _charges, ::Util::ExtensionMethods::ColorExtensions::ToTmpTag(Cyan));
    }

protected:
    void Listen() override { On<::Core::Signals::OnModifyAttackResult, &HammerAndMaceStatusEffect::OnModifyAttackResult>(); }

private:
    // The blow may come from anyone but the marked character himself, so an ally's mace uses up a
    // charge too. A miss uses none.
    bool Concerns(const ::Util::AttackResult& attack) const {
        return attack.IsHit() && attack.source != StatusEffectTarget() && attack.target == StatusEffectTarget() &&
            IsStruckWith(attack, HandHeldType::Mace);
    }
    void OnModifyAttackResult(::Util::AttackResult attack, AttackSteps collect) {
        if (Concerns(attack)) collect({0, ::Util::Step<&HammerAndMaceStatusEffect::ModifyAttackResult>(this)});
    }
    ::Util::AttackResult ModifyAttackResult(::Util::AttackResult attack) {
        // Asked a second time because the attack reaching this step may have been altered since
        // the step was collected, and a charge must not be spent on a blow that no longer counts.
        if (!Concerns(attack)) return attack;
        // One charge goes per blow, and the bonus is the same however many are left. After two
        // stuns the count is 2: the first blow leaves 1, the second leaves 0 and takes the effect
        // away.
        AddCharges(-1);
        if (_charges <= 0) ForceRemoveStatusEffect();
        return MoreDamage(std::move(attack), Value());
    }

    // Starts at 1 so that the stun which creates the effect is already counted.
    int _charges = 1;
};

// The next hit is critical.
class TwinAxesStatusEffect : public SkillEffect<StatusEffectId::TwinAxes> {
public:
    TwinAxesStatusEffect(Who source, Who target) : SkillEffect(source, target, {.Type = StatusEffectType::Negative}) {}
    std::string StatusEffectDescription() const override { return Text(); }

protected:
    void Listen() override { On<::Core::Signals::OnModifyAttackResult, &TwinAxesStatusEffect::OnModifyAttackResult>(); }

private:
    bool Concerns(const ::Util::AttackResult& attack) const {
        // Unlike the hammer effect, this one doesn't ask for a weapon: any hit by someone else
        // will do.
        return attack.IsHit() && attack.source != StatusEffectTarget() && attack.target == StatusEffectTarget();
    }
    void OnModifyAttackResult(::Util::AttackResult attack, AttackSteps collect) {
        if (Concerns(attack)) collect({0, ::Util::Step<&TwinAxesStatusEffect::ModifyAttackResult>(this)});
    }
    ::Util::AttackResult ModifyAttackResult(::Util::AttackResult attack) {
        if (!Concerns(attack)) return attack;
        // std::exchange sets the flag and returns the old one, so damage is worked out again only
        // if the hit wasn't critical already. The effect is spent in both cases.
        if (!std::exchange(attack.isCrit, true)) attack.RecalculateDamageFromBaseDamage();
        ForceRemoveStatusEffect();
        return attack;
    }
};

// The next Evoke is free.
class PiercingTriggerStatusEffect : public SkillEffect<StatusEffectId::PiercingTrigger> {
public:
    // Has no value and adds no handler of its own; here it serves purely as a mark on the
    // character who carries it.
    PiercingTriggerStatusEffect(Who source, Who target) : SkillEffect(source, target) {}
    std::string StatusEffectDescription() const override { return Text(); }
};

}

namespace Skills::Passives {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;

namespace Tactical {

// Marks the opponent while his Rend bar holds anything, provided that the holder carries an axe
// and a mace. The range of focus loss is set here and copied into the mark.
class AxeAndMace : public BuildupPassive, public INpcPassive {
protected:
    Numbers Tells(int) const override { return {_minFpLoss, _maxFpLoss}; }
    void OnBuildup(HandHeldMechanicType mechanic, float, float) override {
        if (mechanic == HandHeldMechanicType::Rend && Opponent()->GetBuildupPercent(mechanic) > 0 &&
            HoldsPair(Holder(), HandHeldType::Axe, HandHeldType::Mace))
            Give<AxeAndMaceStatusEffect>(Opponent(), _minFpLoss, _maxFpLoss);
    }

private:
    int _minFpLoss = 1, _maxFpLoss = 3;

    REFLECTED
};

class DaggerAndKatana : public BuildupPassive, public INpcPassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraPoisonDamageModifier, level)}; }
    void OnBuildup(HandHeldMechanicType mechanic, float, float) override {
        using enum HandHeldMechanicType;
        // The call tells of one bar only, so both are read from the opponent. Either may be the
        // one that completes the pair: if he already bleeds, the first poison gives the effect,
        // and the other way round.
        if ((mechanic == Bleed || mechanic == Poison) && Opponent()->GetBuildupPercent(Bleed) > 0 &&
            Opponent()->GetBuildupPercent(Poison) > 0 && HoldsPair(Holder(), HandHeldType::Katana, HandHeldType::Dagger))
            Give<DaggerAndKatanaStatusEffect>(Opponent(), _extraPoisonDamageModifier);
    }

private:
    float _extraPoisonDamageModifier = 0.3f;

    REFLECTED
};

// Whatever made him bleed.
class KatanaAndRapier : public BuildupPassive, public INpcPassive {
protected:
    Numbers Tells(int) const override { return {Percent(_chance)}; }
    void OnBuildup(HandHeldMechanicType mechanic, float, float after) override {
        // The holder's weapons aren't asked about, so bleeding from any source is enough.
        if (mechanic == HandHeldMechanicType::Bleed && after > 0) Give<KatanaAndRapierStatusEffect>(Opponent(), _chance);
    }

private:
    float _chance = 0.1f;

    REFLECTED
};

// Whatever poisoned him.
class SwordAndDagger : public BuildupPassive, public INpcPassive {
protected:
    Numbers Tells(int) const override { return {Percent(_extraDamagePercent)}; }
    void OnBuildup(HandHeldMechanicType mechanic, float, float after) override {
        // As with bleeding above, only the bar counts and not the weapons held.
        if (mechanic == HandHeldMechanicType::Poison && after > 0) Give<SwordAndDaggerStatusEffect>(Opponent(), _extraDamagePercent);
    }

private:
    float _extraDamagePercent = 0.1f;

    REFLECTED
};

// Gives the mace bonus each time the Stun bar is filled while the holder carries a hammer and a
// mace.
class HammerAndMace : public BuildupPassive, public INpcPassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamageMultiplier, level)}; }
    void OnBuildup(HandHeldMechanicType mechanic, float before, float after) override {
        if (mechanic != HandHeldMechanicType::Stun || !IsFilled(before, after) ||
            !HoldsPair(Holder(), HandHeldType::Hammer, HandHeldType::Mace))
            return;
        // A mark that is still there gets one more charge instead of being given anew. A new one
        // begins with its single charge, so the first stun must not add another.
        if (const auto mark = Opponent()->GetStatusEffect<HammerAndMaceStatusEffect>()) mark->AddCharges(1);
        else Give<HammerAndMaceStatusEffect>(Opponent(), _extraDamageMultiplier);
    }

private:
    float _extraDamageMultiplier = 1;

    REFLECTED
};

// Makes the next hit on the opponent critical when his Rend bar fills and the holder carries two
// axes, then waits some of the holder's turns before it can do so again.
class TwinAxes : public BuildupPassive, public INpcPassive {
protected:
    Numbers Tells(int) const override { return {_turnCooldown}; }
    void Listen() override {
        BuildupPassive::Listen();
        On<Core::Signals::OnBattlePhaseChanged, &TwinAxes::OnBattlePhaseChanged>();
    }
    void OnBuildup(HandHeldMechanicType mechanic, float before, float after) override {
        if (_cooldownTurnsLeft > 0 || mechanic != HandHeldMechanicType::Rend || !IsFilled(before, after) ||
            !HoldsPair(Holder(), HandHeldType::Axe, HandHeldType::Axe))
            return;
        Opponent()->AddStatusEffect(Engine::MakeShared<TwinAxesStatusEffect>(Holder(), Opponent()));
        // The extra 1 makes up for the count going down at the start of a turn. With a cooldown of
        // 5 it is set to 6; five of the holder's turn starts bring it to 1, which still blocks,
        // and the sixth frees it.
        _cooldownTurnsLeft = _turnCooldown + 1;
    }

private:
    void OnBattlePhaseChanged(Engine::Ref<::Battles::BattleController> fight, ::Battles::BattlePhase phase) {
        // The signal can tell of a fight that the holder has no part in, and that must not touch
        // his cooldown.
        if (!fight->IsCharacterPartOfBattle(Holder(), false)) return;
        // Clears what is left from an earlier fight, so each one starts with the passive ready.
        if (phase == ::Battles::BattlePhase::Setup) _cooldownTurnsLeft = 0;
        // Only the holder's own turns count, and the value stops at 0.
        if (phase == ::Battles::BattlePhase::TurnStart && fight->TurnManager()->GetTurnCharacter() == Holder())
            _cooldownTurnsLeft = std::max(_cooldownTurnsLeft - 1, 0);
    }

    // The first is a setting and is listed for reflection below; the second is running state of
    // the current fight and isn't.
    int _turnCooldown = 5, _cooldownTurnsLeft = 0;

    REFLECTED
};

}

namespace Magical {

class PiercingTrigger : public BuildupPassive {
protected:
    void OnBuildup(HandHeldMechanicType mechanic, float before, float after) override {
        // The effect goes to the holder himself, not to the opponent whose bar was filled.
        if (mechanic == HandHeldMechanicType::Penetrate && IsFilled(before, after)) Give<PiercingTriggerStatusEffect>(Holder());
    }

    REFLECTED
};

}

namespace Physical {

// Raises the holder's damage against an opponent whose Rend bar isn't empty, more so with each
// level.
class RendExpert : public BuildupPassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercentPerPoint, level)}; }
    void OnBuildup(HandHeldMechanicType mechanic, float, float after) override {
        // The share is fixed when the mark is made, from the level at that moment: level 3 gives
        // 0.03 * 3 = 0.09, or 9 percent.
        if (mechanic == HandHeldMechanicType::Rend && after > 0)
            Give<RendExpertStatusEffect>(Opponent(), _extraDamagePercentPerPoint * static_cast<float>(Level()));
    }

private:
    float _extraDamagePercentPerPoint = 0.03f;

    REFLECTED
};

}

}

// The entries name the members directly, so a field that is renamed in its class must be renamed
// here too.
REFLECT(Skills::Passives::Tactical::AxeAndMace, Skills::Passives::PassiveSkill)
    FIELD(_minFpLoss)
    FIELD(_maxFpLoss)
END
REFLECT(Skills::Passives::Tactical::DaggerAndKatana, Skills::Passives::PassiveSkill)
    FIELD(_extraPoisonDamageModifier)
END
REFLECT(Skills::Passives::Tactical::KatanaAndRapier, Skills::Passives::PassiveSkill)
    FIELD(_chance)
END
REFLECT(Skills::Passives::Tactical::SwordAndDagger, Skills::Passives::PassiveSkill)
    FIELD(_extraDamagePercent)
END
REFLECT(Skills::Passives::Tactical::HammerAndMace, Skills::Passives::PassiveSkill)
    FIELD(_extraDamageMultiplier)
END
REFLECT(Skills::Passives::Tactical::TwinAxes, Skills::Passives::PassiveSkill)
    FIELD(_turnCooldown)
END
REFLECT(Skills::Passives::Magical::PiercingTrigger, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Physical::RendExpert, Skills::Passives::PassiveSkill)
    FIELD(_extraDamagePercentPerPoint)
END
