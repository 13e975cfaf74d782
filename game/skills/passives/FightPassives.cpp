// Passives that a fight brings along: its first turn, each turn, a new opponent.
#include "engine/object/Reflect.h"
#include "engine/text/FloatingNumber.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/character/PuppetTransform.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Afterlife.h"
#include "game/skills/abilities/Setup.h"
#include "game/skills/passives/InstancePassive.h"
#include "game/util/ColorExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/StringExtensions.h"

namespace Battles::StatusEffects::PassiveSkillStatusEffects {

using namespace ::Skills::Passives;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Character::CharacterStat, ::Character::Damage, ::Character::ModificationType;
using ::Util::AttackResult, ::Util::AttackResultType;

// --- whoever strikes him may be struck back ---

template <StatusEffectId Id>
class CounterEffect : public ValueEffect<Id> {
public:
    // The chance is a fraction and becomes the effect's Value. The roll's name is kept as a bare
    // pointer, so it has to outlive the effect; the subclasses here pass string literals. The two
    // flags decide which outcomes are answered.
    CounterEffect(Who source, Who target, float chance, const char* roll, bool answersDodges, bool answersBlocks)
        : ValueEffect<Id>(source, target, chance, {.IsRemovable = false, .OutlivesDeath = true}),
          _roll(roll),
          _answersDodges(answersDodges),
          _answersBlocks(answersBlocks) {}

protected:
    // The three signals belong together: the first marks that a melee ability is aimed at the
    // holder, the last may answer its result, and the one between them clears the mark once the
    // ability is over. A subclass with its own Listen has to call this one too.
    void Listen() override {
        this->template On<::Core::Signals::PrePerformAbility, &CounterEffect::OnPrePerformAbility>();
        this->template On<::Core::Signals::PostPerformAbility, &CounterEffect::OnPostPerformAbility>();
        this->template On<::Core::Signals::OnFinalAttackResult, &CounterEffect::OnFinalAttackResult>();
    }

private:
    // Set anew for each ability, so an older mark can't linger. An ability without instance data,
    // one of the holder's own, one aimed at somebody else or one that isn't melee leaves it false.
    void OnPrePerformAbility(Engine::Shared<::Skills::Abilities::Ability> ability) {
        const auto data = ability->InstanceData();
        _isAttacked = data && data->Source != this->StatusEffectTarget() && data->Target == this->StatusEffectTarget() &&
            ability->HasAllFlags(::Skills::Abilities::MeleeAttack);
    }
    void OnPostPerformAbility(Engine::Shared<::Skills::Abilities::Ability>) { _isAttacked = false; }
    void OnFinalAttackResult(AttackResult attack) {
        // The mark tells only about the ability; the result is checked for itself, because one
        // that comes in meanwhile may concern other characters.
        if (!_isAttacked || attack.source == this->StatusEffectTarget() || attack.target != this->StatusEffectTarget()) return;
        const auto outcome = attack.AttackResultType();
        // Any outcome other than a dodge or a block stays unanswered. A dodge is answered by
        // Counter and Evasive Counter, a block by Counter and Spear and Shield.
        const bool isAnswered =
            (outcome == AttackResultType::Dodged && _answersDodges) || (outcome == AttackResultType::Blocked && _answersBlocks);
        // The roll stands behind the outcome, so no roll is made for an attack that couldn't be
        // answered anyway.
        if (isAnswered && RollInFight(this->Value(), _roll)) QueueCounterBlow(this->StatusEffectTarget());
    }

    const char* _roll;
    bool _answersDodges, _answersBlocks, _isAttacked = false;
};

class CounterStatusEffect : public CounterEffect<StatusEffectId::Counter> {
public:
    CounterStatusEffect(Who source, Who target, float chance) : CounterEffect(source, target, chance, "Counter", true, true) {}
    std::string StatusEffectDescription() const override {
        // The chance is stored as a fraction: 0.5 is shown as 50.
        return ::Localization::LocalizationHelper::GetLocalizedString("Skills/Description/Counter", Value() * 100);
    }
};

class EvasiveCounterStatusEffect : public CounterEffect<StatusEffectId::EvasiveCounter> {
public:
    // Blocks are left out: only an attack that was dodged gives a chance to strike back.
    EvasiveCounterStatusEffect(Who source, Who target, float chance)
        : CounterEffect(source, target, chance, "Evasive Counter", true, false) {}
};

// As long as he holds both at the end of each turn.
class SpearAndShieldStatusEffect : public CounterEffect<StatusEffectId::SpearAndShield> {
public:
    // The reverse of the evasive one: only a block, not a dodge, gives the chance.
    SpearAndShieldStatusEffect(Who source, Who target, float chance)
        : CounterEffect(source, target, chance, "Spear and Shield", false, true) {}

protected:
    void Listen() override {
        // Without this call the effect would still end when the pair is gone, but it would never
        // strike back.
        CounterEffect::Listen();
        On<::Core::Signals::OnBattlePhaseChanged, &SpearAndShieldStatusEffect::OnBattlePhaseChanged>();
    }

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase) {
        // The phase signal is tested against the holder's own fight first. Laying down a weapon in
        // the middle of a turn doesn't end the effect at once. After it is gone, SpearAndShield
        // can give it again at a turn start when both are in hand.
        if (phase == BattlePhase::TurnEnd && fight->IsCharacterPartOfBattle(StatusEffectTarget(), false) &&
            !HoldsPair(StatusEffectTarget(), HandHeldType::Spear, HandHeldType::Shield))
            ForceRemoveStatusEffect();
    }
};

// --- what grows in a fight ---

// With each blow that misses.
class VengeanceStatusEffect : public GrowingStatEffect<StatusEffectId::Vengeance> {
public:
    // Steps is put to 0 because this effect is given before any blow has missed; it should be
    // worth nothing until then. The level is already part of perMiss.
    VengeanceStatusEffect(Who source, Who target, float perMiss, float most) : GrowingStatEffect(source, target, AllDamage(perMiss)) {
        Steps = 0;
        Most = most;
    }
    // The figure of one stat, slashing damage, stands in the text for the whole effect.
    std::string StatusEffectDescription() const override { return Text(SkillText(), CurrentPercent(CharacterStat::SlashingDamage)); }

protected:
    // Just the count of steps: the level mustn't be multiplied in again, since Vengeance has done
    // so when giving the effect.
    float Factor() const override { return static_cast<float>(Steps); }
    void Listen() override { On<::Core::Signals::OnFinalAttackResult, &VengeanceStatusEffect::OnFinalAttackResult>(); }

private:
    void OnFinalAttackResult(AttackResult attack) {
        // Counts the holder's own direct attacks on others that weren't hits. Damage from other
        // sources, and attacks on himself, don't count as misses.
        if (attack.source == StatusEffectTarget() && attack.target != StatusEffectTarget() && !attack.IsHit() &&
            attack.damageSourceType == ::Character::DamageSourceType::Direct)
            Grow();
    }
};

// With each pair of combo turns.
class SnowballStatusEffect : public GrowingStatEffect<StatusEffectId::Snowball> {
public:
    // Leaves Steps at the value the base starts with, unlike VengeanceStatusEffect, which sets it
    // to 0.
    SnowballStatusEffect(Who source, Who target, float perCombo, float most) : GrowingStatEffect(source, target, MagicalDamage(perCombo)) {
        Most = most;
    }
    std::string StatusEffectDescription() const override { return Text(SkillText(), CurrentPercent(CharacterStat::ArcaneDamage)); }
    // True only in the first turn of a combo: a normal turn followed by a combo turn opens one, a
    // combo turn after another doesn't. It is static so that the Snowball passive can ask before
    // there is an effect.
    static bool OpensCombo(const BattleController& fight) {
        return fight.TurnManager()->IsComboTurn() && !fight.TurnManager()->WasPreviousTurnComboTurn();
    }

protected:
    // Without a level the factor is 0 however many steps there are. The steps themselves aren't
    // lost, so they count again as soon as Level is above 0.
    float Factor() const override { return Level() > 0 ? static_cast<float>(Steps) : 0; }
    void Listen() override { On<::Core::Signals::OnBattlePhaseChanged, &SnowballStatusEffect::OnBattlePhaseChanged>(); }

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> fight, BattlePhase phase) {
        // Grows once for each combo, not for each of its turns, and only in a fight the holder
        // takes part in.
        if (phase == BattlePhase::TurnStart && fight->IsCharacterPartOfBattle(StatusEffectTarget(), false) && OpensCombo(*fight)) Grow();
    }
};

class LastManStandingStatusEffect : public SkillEffect<StatusEffectId::LastManStanding, CharacterStatStatusEffect> {
public:
    // The bonus is fixed when the effect is made; nothing here lets it grow later.
    LastManStandingStatusEffect(Who source, Who target, float bonus)
        : SkillEffect(source, target, Added(bonus), {.IsRemovable = false, .OutlivesDeath = true}) {}
    // Reads the first change for all of them, as Added gives each the same type and PhysicalDamage
    // takes a single bonus. The list mustn't be empty.
    std::string StatusEffectDescription() const override { return Text(CharacterStatModifications().front().Value * 100); }

private:
    // Takes the list from PhysicalDamage and makes each change additive. It is static because it
    // runs while the base's constructor arguments are being worked out, before this object exists.
    static Modifications Added(float bonus) {
        Modifications changes = PhysicalDamage(bonus);
        for (auto& change : changes) change.ModificationType = ModificationType::Additive;
        return changes;
    }
};

// --- what fills bars ---

// A share of whatever fills a bar of its carrier comes on top, or stays away.
template <StatusEffectId Id>
class BuildupShareEffect : public ValueEffect<Id> {
public:
    // The sign is 1 to add the share and -1 to take it away; the share itself is given as a
    // positive fraction in both cases.
    BuildupShareEffect(Who source, Who target, float share, float sign, StatusEffectType type)
        : ValueEffect<Id>(source, target, share, {.Type = type, .IsRemovable = false}), _sign(sign) {}

protected:
    void Listen() override { this->template On<::Core::Signals::OnModifyBuildupFillAmount, &BuildupShareEffect::Register>(); }

private:
    // Changes no amount itself: it hands in Modify, bound to this effect, for whoever asks for the
    // steps of a buildup.
    void Register(::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyBuildupFillAmountFunc>> collect) {
        collect({0, ::Util::Step<&BuildupShareEffect::Modify>(this)});
    }
    float Modify(Who, Who target, HandHeldMechanicType, float original, float current) {
        // The step is handed in whoever the buildup is meant for, so amounts for others have to
        // pass through unchanged.
        if (target != this->StatusEffectTarget()) return current;
        // The share is taken from the original amount, not from the current one, so several steps
        // add up instead of building on each other. Of 20, a resistance of 0.3 takes 6 and an
        // extra 0.2 adds 4; both together give 18 in either order. Rounding keeps the change a
        // whole number.
        return current + _sign * static_cast<float>(RoundToInt(this->Value() * original));
    }

    float _sign;
};

class HighToleranceStatusEffect : public BuildupShareEffect<StatusEffectId::HighTolerance> {
public:
    // Works for its carrier, hence Positive: part of what would fill his bars is taken off.
    HighToleranceStatusEffect(Who source, Who target, float share)
        : BuildupShareEffect(source, target, share, -1, StatusEffectType::Positive) {}
};
class PowerfulBuildupStatusEffect : public BuildupShareEffect<StatusEffectId::PowerfulBuildup> {
public:
    // Sits on the opponent of whoever has the passive. More buildup is bad for its carrier, hence
    // Negative.
    PowerfulBuildupStatusEffect(Who source, Who target, float share)
        : BuildupShareEffect(source, target, share, 1, StatusEffectType::Negative) {}
};

// Who was just stunned is open to blows.
class HammerAndSpearStatusEffect : public ValueEffect<StatusEffectId::HammerAndSpear> {
public:
    // The carrier is the one who gets stunned, not the one with the passive. Despite its name,
    // penetratePercent is a fraction of a full bar.
    HammerAndSpearStatusEffect(Who source, Who target, float penetratePercent)
        : ValueEffect(source, target, penetratePercent, {.Type = StatusEffectType::Negative, .IsRemovable = false, .OutlivesDeath = true}) {
    }

protected:
    void Listen() override { On<::Core::Signals::OnBuildupFillAmountChanged, &HammerAndSpearStatusEffect::OnBuildupFillAmountChanged>(); }

private:
    void OnBuildupFillAmountChanged(Engine::Shared<BuildupStatusEffects::BuildupStatusEffect> buildup, float before, float after) {
        constexpr float Full = 100;
        // Only a stun bar of the carrier that rises and ends at 100 or more goes on from here. A
        // falling bar or a partly filled one is left alone, and the comparisons allow for float
        // inaccuracy.
        if (buildup->StatusEffectTarget() != StatusEffectTarget() || buildup->HandHeldMechanicType() != HandHeldMechanicType::Stun ||
            !ApproximatelyGreaterThan(after, before) || !ApproximatelyGreaterThanOrEqualTo(after / Full, 1))
            return;
        // Fills up to the goal rather than by it: with a Value of 0.5 the goal is 50, so a carrier
        // at 30 gets 20 more, and one at 50 or above gets nothing. This keeps repeated stuns from
        // piling it up.
        const float missing = Full * Value() - StatusEffectTarget()->GetCharacterStat(CharacterStat::Penetrate);
        if (ApproximatelyGreaterThan(missing, 0))
            StatusEffectTarget()->AddBuildup(StatusEffectSource(), HandHeldMechanicType::Penetrate, 0, missing);
    }
};

// --- the others ---

// Spells come back to whoever cast them.
class BacklashStatusEffect : public SkillEffect<StatusEffectId::Backlash> {
public:
    // The share is a fraction of the damage taken, so 1 sends all of it back. Each reflected blow
    // costs one charge.
    BacklashStatusEffect(Who source, Who target, float share, int charges)
        : SkillEffect(source, target, {.OutlivesDeath = true}), _damageReflectionPercentage(share), _charges(charges) {}
    std::string StatusEffectIconText() const override {
        return ::Util::ExtensionMethods::StringExtensions::AddColorTag(std::to_string(_charges), Engine::Color(0, 1, 1));
    }
    std::string StatusEffectDescription() const override {
        // The colour handed to the text is the same as that of the icon's number, so change both
        // together.
        return Text(
            _damageReflectionPercentage * 100, _charges, ::Util::ExtensionMethods::ColorExtensions::ToTmpTag(Engine::Color(0, 1, 1)));
    }

protected:
    void Listen() override { On<::Core::Signals::OnCharacterTookDamage, &BacklashStatusEffect::OnCharacterTookDamage>(); }

private:
    void OnCharacterTookDamage(Damage damage) {
        const Who holder = StatusEffectTarget();
        // Only direct magical damage from somebody else is sent back, and only while the holder
        // still has health. Damage without a source has nobody to return to. A blow that fails
        // here costs no charge.
        if (_isReflecting || damage.Target != holder || !damage.Source || damage.Source == holder || holder->Health() == 0 ||
            damage.DamageSourceType != ::Character::DamageSourceType::Direct || !DamageTypeExtensions::IsMagical(damage.DamageType))
            return;
        const AbilityStatusEffects::AnswerGuard guard(_isReflecting);  // two who reflect would never end
        // Keeps the type of the blow: with a share of 0.5, 40 points of damage send 20 of the same
        // type back to the caster.
        AbilityStatusEffects::DealStatusDamage(
            holder, damage.Source, _damageReflectionPercentage * static_cast<float>(damage.Value), damage.DamageType, StatusEffectName());
        // Paid after the reflection and before UpdateUI, so that the icon shows what is left. With
        // 5 charges, the fifth reflection brings the count to 0 and ends the effect.
        --_charges;
        UpdateUI();
        if (_charges <= 0) ForceRemoveStatusEffect();
    }

    float _damageReflectionPercentage;
    int _charges;
    bool _isReflecting = false;
};

// The first bad thing that befalls him goes at once.
class DispelStatusEffect : public SkillEffect<StatusEffectId::Dispel> {
public:
    DispelStatusEffect(Who source, Who target, float focusPercentToRestore)
        : SkillEffect(source, target), _focusPercentToRestore(focusPercentToRestore) {}

protected:
    void Listen() override { On<::Core::Signals::OnStatusEffectAdded, &DispelStatusEffect::OnStatusEffectAdded>(); }

private:
    void OnStatusEffectAdded(Engine::Shared<IStatusEffect> added) {
        const Who holder = StatusEffectTarget();
        // Effects that can't be removed don't use it up; it waits for a negative one that can.
        // Effects on other characters are passed over as well.
        if (added->StatusEffectTarget() != holder || added->StatusEffectType() != StatusEffectType::Negative || !added->IsRemovable())
            return;
        added->RemoveStatusEffect();
        DamageNumbersManager::DoNameMiddle(StatusEffectName());
        // A share of the full focus, not of what is missing: 0.2 of a maximum of 50 asks for 10.
        RegainFocus(holder, RoundToInt(_focusPercentToRestore * static_cast<float>(holder->MaxFocus())));
        // Ends itself after one success. The Dispel passive gives it in the first turn only, so it
        // isn't renewed later in the fight.
        ForceRemoveStatusEffect();
    }

    float _focusPercentToRestore;
};

// His blows from near may set the target up.
class LuckySetupStatusEffect : public ValueEffect<StatusEffectId::LuckySetup> {
public:
    LuckySetupStatusEffect(Who source, Who target, float chance)
        : ValueEffect(source, target, chance, {.IsRemovable = false, .OutlivesDeath = true}) {}
    std::string StatusEffectDescription() const override {
        return ::Localization::LocalizationHelper::GetLocalizedString("Skills/Description/LuckySetup", Value() * 100);
    }

protected:
    void Listen() override { On<::Core::Signals::OnCharacterTookDamage, &LuckySetupStatusEffect::OnCharacterTookDamage>(); }

private:
    void OnCharacterTookDamage(Damage damage) {
        // The roll comes last, so chances are rolled only for a direct melee blow of the holder
        // against somebody else.
        if (damage.Source != StatusEffectTarget() || damage.Target == StatusEffectTarget() ||
            damage.DamageSourceType != ::Character::DamageSourceType::Direct || !IsMeleeAttack(damage.AttackResult) ||
            !RollInFight(Value(), "Lucky Setup"))
            return;
        // The strength is that of the Setup skill in the repository. The holder's own level in
        // Setup isn't asked for here, so he needn't have learned it for this to work.
        const auto setup =
            ::Skills::SkillRepository::GetInstance()->GetSkill<::Skills::Abilities::Tactical::Setup>(::Skills::SkillID::Setup);
        // The one who was struck carries the setup, and the holder is named as its source.
        AbilityStatusEffects::SetupStatusEffect::AddTo(damage.Target, StatusEffectTarget(), setup->ExtraDamageModifier());
        DamageNumbersManager::DoNameMiddle(StatusEffectName());
    }
};

// The fight itself asks for it: who spends all of his focus strikes once more.
class ExhaustStatusEffect : public SkillEffect<StatusEffectId::Exhaust> {
public:
    // Listens to no signal of its own, so it does nothing here by itself; what counts is that the
    // character has it.
    ExhaustStatusEffect(Who source, Who target) : SkillEffect(source, target, {.IsRemovable = false}, 1) {}
};

}

namespace Skills::Passives {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;
using ::Battles::BattleController;

// Acts when somebody steps into the holder's fight.
class OpponentPassive : public InstancePassive {
protected:
    // Called only when the holder is in this fight and has a level, so subclasses needn't test
    // either again.
    virtual void OnOpponent(const BattleController& fight) = 0;
    void Listen() override { On<Core::Signals::OnOpponentAppeared, &OpponentPassive::OnOpponentAppeared>(); }

private:
    // The newcomer isn't passed on; subclasses learn from the fight which opponent it is and how
    // many there are.
    void OnOpponentAppeared(Engine::Ref<BattleController> fight, Who) {
        if (fight->IsCharacterPartOfBattle(Holder(), false) && Level() > 0) OnOpponent(*fight);
    }
};

namespace Physical {

class GoodStart : public InstancePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraRegularAttackDamageModifier, level)}; }
    void Listen() override { On<Core::Signals::OnBattlePhaseChanged, &GoodStart::OnBattlePhaseChanged>(); }

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> fight, ::Battles::BattlePhase phase) {
        // Setup comes once for a fight, so this isn't tied to the start of each turn. The strength
        // is fixed at this moment: 0.1 at level 3 gives 0.3.
        if (phase == ::Battles::BattlePhase::Setup && fight->IsCharacterPartOfBattle(Holder(), false) && Level() > 0)
            Holder()->AddStatusEffect(Engine::MakeShared<GoodStartStatusEffect>(
                Holder(), Holder(), _extraRegularAttackDamageModifier * static_cast<float>(Level())));
    }

    float _extraRegularAttackDamageModifier = 0.1f;

    REFLECTED
};

// For each of them, from the first one on.
class Outnumbered : public OpponentPassive {
protected:
    Numbers Tells(int level) const override {
        // The share is told for a single opponent, since no fight is known here; OnOpponent
        // multiplies by their number.
        return {_minimumOpponents, Percent(_extraRegularAttackDamageModifierPerPointAndOpponent, level)};
    }
    void OnOpponent(const BattleController& fight) override {
        const int opponents = fight.GetTotalOpponentsCount();
        // Tied to the first opponent so that it is given once, though the signal comes for later
        // ones too. The total is counted in at once: 0.05 at level 2 against 3 opponents gives
        // 0.3.
        if (opponents >= _minimumOpponents && fight.GetCurrentOpponentNumber() == 1)
            Holder()->AddStatusEffect(Engine::MakeShared<OutnumberedStatusEffect>(
                Holder(), Holder(), _extraRegularAttackDamageModifierPerPointAndOpponent * static_cast<float>(Level() * opponents)));
    }

private:
    int _minimumOpponents = 2;
    float _extraRegularAttackDamageModifierPerPointAndOpponent = 0.05f;

    REFLECTED
};

// Against the last one of many.
class LastManStanding : public OpponentPassive {
protected:
    Numbers Tells(int level) const override { return {_minimumOpponents, Percent(_extraPhysicalDamagePerPoint, level)}; }
    void OnOpponent(const BattleController& fight) override {
        const int opponents = fight.GetTotalOpponentsCount();
        // The numbers count from 1, so being equal to the total means the last one. Against 3,
        // nothing happens at the first and second; against 2, nothing happens at all with the
        // default minimum.
        if (opponents >= _minimumOpponents && fight.GetCurrentOpponentNumber() == opponents)
            Holder()->AddStatusEffect(Engine::MakeShared<LastManStandingStatusEffect>(
                Holder(), Holder(), _extraPhysicalDamagePerPoint * static_cast<float>(Level())));
    }

private:
    int _minimumOpponents = 3;
    float _extraPhysicalDamagePerPoint = 0.05f;

    REFLECTED
};

}

namespace Tactical {

class HammerAndSpear : public PhasePassive {
protected:
    // Told without the level, because the share handed to the effect isn't multiplied by it
    // either.
    Numbers Tells(int) const override { return {Percent(_penetratePercent)}; }
    void AtTurnStart(const BattleController&) override {
        // The weapons are looked at anew at each turn start, so changing them takes effect from
        // the next turn. The holder carries the weapons, but the opponent gets the effect.
        if (HoldsPair(Holder(), HandHeldType::Hammer, HandHeldType::Spear)) Give<HammerAndSpearStatusEffect>(Opponent(), _penetratePercent);
    }

private:
    float _penetratePercent = 0.5f;

    REFLECTED
};

class SpearAndShield : public PhasePassive, public INpcPassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_counterAttackChance, level)}; }
    void AtTurnStart(const BattleController&) override {
        if (HoldsPair(Holder(), HandHeldType::Spear, HandHeldType::Shield))
            Give<SpearAndShieldStatusEffect>(Holder(), _counterAttackChance);
    }

private:
    float _counterAttackChance = 0.1f;

    REFLECTED
};

}

namespace Magical {

class Exhaust : public PhasePassive {
protected:
    void AtTurnStart(const BattleController& fight) override {
        // A combo turn alone isn't enough: it also has to be the holder's own, so the opponent's
        // combo turns give him nothing.
        if (fight.TurnManager()->IsComboTurn() && fight.TurnManager()->GetTurnCharacter() == Holder()) Give<ExhaustStatusEffect>(Holder());
    }

    REFLECTED
};

class Snowball : public PhasePassive {
protected:
    Numbers Tells(int level) const override {
        return {Percent(_extraDamagePercentPerPointAndComboTurn, level), Percent(_maxExtraDamagePercent)};
    }
    void AtTurnStart(const BattleController& fight) override {
        // Asks the same question by which the effect grows, so it is first given when a combo
        // opens. The limit isn't multiplied by the level: at level 2, steps of 0.1 stand against a
        // limit of 1.
        if (SnowballStatusEffect::OpensCombo(fight))
            Give<SnowballStatusEffect>(
                Holder(), _extraDamagePercentPerPointAndComboTurn * static_cast<float>(Level()), _maxExtraDamagePercent);
    }

private:
    float _extraDamagePercentPerPointAndComboTurn = 0.05f, _maxExtraDamagePercent = 1;

    REFLECTED
};

}

namespace Items {

// An Afterlife for nothing, in each fight's first turn.
class Aegis : public ItemPassive<InstancePassive> {
protected:
    // Uses the signal that collects routines for the fight to run, rather than a plain phase
    // signal, because giving the Afterlife takes a routine with a frame of waiting.
    void Listen() override { On<Core::Signals::OnInterruptBattleFlow, &Aegis::OnInterruptBattleFlow>(); }

private:
    void OnInterruptBattleFlow(Engine::Ref<BattleController> fight, ::Battles::BattlePhase phase,
        Core::Signals::Collector<Core::Signals::InterruptBattleFlowFunc> collect) {
        // Only hands in the routine; nothing is given yet. A holder who already has an Afterlife
        // is left out, so he gets no second one on top.
        if (phase == ::Battles::BattlePhase::TurnStart && fight->IsCharacterPartOfBattle(Holder(), false) &&
            fight->TurnManager()->CurrentTurn == 1 &&
            Holder()->GetStatusEffectCount(::Battles::StatusEffects::StatusEffectId::Afterlife) == 0)
            collect(::Util::Step<&Aegis::SetupStatusEffectRoutine>(this));
    }
    Engine::Routine SetupStatusEffectRoutine() {
        const auto afterlife = SkillRepository::GetInstance()->GetSkill<Abilities::Defensive::Afterlife>(::Skills::SkillID::Afterlife);
        // Looked at again because time passes between handing in the routine and running it:
        // another one may have given an Afterlife by then. Without charges left in this fight, it
        // ends without effect or text.
        if (Holder()->GetStatusEffectCount(::Battles::StatusEffects::StatusEffectId::Afterlife) > 0 ||
            !afterlife->DoesCharacterHaveAfterlifeChargesLeft(*BattleController::Instance, Holder()))
            co_return;
        afterlife->GiveForGood(Holder());
        ::Battles::DamageNumbersManager::DoGenericText(
            "<uppercase>" + GetName() + "</uppercase>", Holder()->GetTransform(::Character::PuppetTransform::Above)->Position());
        co_await Engine::NextFrame();
    }

    REFLECTED
};

class Backlash : public ItemPassive<InstancePassive> {
protected:
    // Neither number depends on the level, in the text or in the effect.
    Numbers Tells(int) const override { return {Percent(_damageReflectionPercent), _charges}; }
    void Listen() override { On<Core::Signals::OnBattleInit, &Backlash::OnBattleInit>(); }

private:
    void OnBattleInit(Engine::Ref<BattleController> fight) {
        // Given once when the fight begins and not at each turn, so the charges have to last for
        // the whole of it.
        if (fight->IsCharacterPartOfBattle(Holder(), false))
            Holder()->AddStatusEffect(Engine::MakeShared<BacklashStatusEffect>(Holder(), Holder(), _damageReflectionPercent, _charges));
    }

    float _damageReflectionPercent = 1;
    int _charges = 5;

    REFLECTED
};

class Counter : public ItemPassive<PhasePassive> {
protected:
    Numbers Tells(int level) const override { return {Percent(_counterAttackChancePerPoint, level)}; }
    void AtTurnStart(const BattleController&) override {
        // At level 1 the default gives a chance of 0.5, at level 2 a chance of 1.
        Give<CounterStatusEffect>(Holder(), _counterAttackChancePerPoint * static_cast<float>(Level()));
    }

private:
    float _counterAttackChancePerPoint = 0.5f;

    REFLECTED
};

class Dispel : public ItemPassive<PhasePassive> {
protected:
    Numbers Tells(int level) const override { return {Percent(_focusPercentToRestore, level)}; }
    void AtTurnStart(const BattleController& fight) override {
        // Tied to the first turn because the effect removes itself after its one success; at each
        // turn start it would come back and dispel again. Level 2 gives back 0.2 of the full
        // focus.
        if (fight.TurnManager()->CurrentTurn == 1) Give<DispelStatusEffect>(Holder(), _focusPercentToRestore * static_cast<float>(Level()));
    }

private:
    float _focusPercentToRestore = 0.1f;

    REFLECTED
};

class LuckySetup : public ItemPassive<PhasePassive> {
protected:
    Numbers Tells(int level) const override { return {Percent(_chanceToApplySetup, level)}; }
    void AtTurnStart(const BattleController&) override {
        // The level is multiplied in here, since the effect takes the finished chance: level 3
        // gives 0.3.
        Give<LuckySetupStatusEffect>(Holder(), _chanceToApplySetup * static_cast<float>(Level()));
    }

private:
    float _chanceToApplySetup = 0.1f;

    REFLECTED
};

class HighTolerance : public ItemPassive<PhasePassive> {
protected:
    Numbers Tells(int level) const override { return {Percent(_buildupResistancePercent, level)}; }
    void AtTurnStart(const BattleController&) override {
        // At level 2 the share is 0.6, so a buildup of 20 loses 12.
        Give<HighToleranceStatusEffect>(Holder(), _buildupResistancePercent * static_cast<float>(Level()));
    }

private:
    float _buildupResistancePercent = 0.3f;

    REFLECTED
};

class PowerfulBuildup : public ItemPassive<PhasePassive> {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraBuildupPercent, level)}; }
    void AtTurnStart(const BattleController&) override {
        // Given to the opponent, as it is his bars that should fill faster. At level 2 the share
        // is 0.4, so a buildup of 20 gains 8.
        Give<PowerfulBuildupStatusEffect>(Opponent(), _extraBuildupPercent * static_cast<float>(Level()));
    }

private:
    float _extraBuildupPercent = 0.2f;

    REFLECTED
};

class Vengeance : public ItemPassive<PhasePassive> {
protected:
    Numbers Tells(int level) const override { return {Percent(_damageIncreasePerMiss, level), Percent(_maxDamageIncrease)}; }
    void AtTurnStart(const BattleController&) override {
        // Given from the turn start on, although it is worth nothing yet, because the effect
        // itself has to be there to count the misses. At level 5 a miss counts 0.05, while the
        // limit stays 0.5 at each level.
        Give<VengeanceStatusEffect>(Holder(), _damageIncreasePerMiss * static_cast<float>(Level()), _maxDamageIncrease);
    }

private:
    float _damageIncreasePerMiss = 0.01f, _maxDamageIncrease = 0.5f;

    REFLECTED
};

}

}

namespace Skills::Npc::Passives {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;

class EvasiveCounter : public ::Skills::Passives::PhasePassive, public ::Skills::Passives::INpcPassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_counterAttackChancePerPoint, level)}; }
    void AtTurnStart(const ::Battles::BattleController&) override {
        // With the default of 1, the chance is already 1 at level 1. Only dodges are answered, as
        // the effect leaves blocks out.
        Give<EvasiveCounterStatusEffect>(Holder(), _counterAttackChancePerPoint * static_cast<float>(Level()));
    }

private:
    float _counterAttackChancePerPoint = 1;

    REFLECTED
};

}

// These blocks stand outside the namespaces, so the names are written in full. PassiveSkill is
// given as the base even for classes that come from it by way of PhasePassive, OpponentPassive or
// ItemPassive. Exhaust and Aegis have no numbers to tune, yet each has its block.
REFLECT(Skills::Passives::Physical::GoodStart, Skills::Passives::PassiveSkill)
    FIELD(_extraRegularAttackDamageModifier)
END
REFLECT(Skills::Passives::Physical::Outnumbered, Skills::Passives::PassiveSkill)
    FIELD(_minimumOpponents)
    FIELD(_extraRegularAttackDamageModifierPerPointAndOpponent)
END
REFLECT(Skills::Passives::Physical::LastManStanding, Skills::Passives::PassiveSkill)
    FIELD(_minimumOpponents)
    FIELD(_extraPhysicalDamagePerPoint)
END
REFLECT(Skills::Passives::Tactical::HammerAndSpear, Skills::Passives::PassiveSkill)
    FIELD(_penetratePercent)
END
REFLECT(Skills::Passives::Tactical::SpearAndShield, Skills::Passives::PassiveSkill)
    FIELD(_counterAttackChance)
END
REFLECT(Skills::Passives::Magical::Exhaust, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Magical::Snowball, Skills::Passives::PassiveSkill)
    FIELD(_extraDamagePercentPerPointAndComboTurn)
    FIELD(_maxExtraDamagePercent)
END
REFLECT(Skills::Passives::Items::Aegis, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Items::Backlash, Skills::Passives::PassiveSkill)
    FIELD(_damageReflectionPercent)
    FIELD(_charges)
END
REFLECT(Skills::Passives::Items::Counter, Skills::Passives::PassiveSkill)
    FIELD(_counterAttackChancePerPoint)
END
REFLECT(Skills::Passives::Items::Dispel, Skills::Passives::PassiveSkill)
    FIELD(_focusPercentToRestore)
END
REFLECT(Skills::Passives::Items::LuckySetup, Skills::Passives::PassiveSkill)
    FIELD(_chanceToApplySetup)
END
REFLECT(Skills::Passives::Items::HighTolerance, Skills::Passives::PassiveSkill)
    FIELD(_buildupResistancePercent)
END
REFLECT(Skills::Passives::Items::PowerfulBuildup, Skills::Passives::PassiveSkill)
    FIELD(_extraBuildupPercent)
END
REFLECT(Skills::Passives::Items::Vengeance, Skills::Passives::PassiveSkill)
    FIELD(_damageIncreasePerMiss)
    FIELD(_maxDamageIncrease)
END
REFLECT(Skills::Npc::Passives::EvasiveCounter, Skills::Passives::PassiveSkill)
    FIELD(_counterAttackChancePerPoint)
END
