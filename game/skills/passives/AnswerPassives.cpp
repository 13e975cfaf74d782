// Passives that answer what happens to their holder, or what he does.
#include "engine/object/Reflect.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/character/OnlinePlayer.h"
#include "game/core/CoroutineManager.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/Ability.h"
#include "game/skills/passives/InstancePassive.h"

namespace Battles::StatusEffects::PassiveSkillStatusEffects {

using namespace ::Skills::Passives;
using ::Character::CharacterStat, ::Character::Damage, ::Character::DamageSourceType;
using ::Util::AttackResult;

// Each direct hit makes him harder.
class AbsorptionStatusEffect : public GrowingStatEffect<StatusEffectId::Absorption> {
public:
    // The base takes the changes of a single hit, and the limit is set afterwards in its field
    // Most.
    AbsorptionStatusEffect(Who source, Who target, float perHit, float most) : GrowingStatEffect(source, target, Changes(perHit)) {
        Most = most;
    }
    std::string StatusEffectDescription() const override { return Text(SkillText(), CurrentPercent(CharacterStat::Armor)); }

protected:
    // The step count alone is the factor, as the level is already in perHit when the passive hands
    // it over.
    float Factor() const override { return static_cast<float>(Steps); }
    void Listen() override { On<::Core::Signals::OnCharacterTookDamage, &AbsorptionStatusEffect::OnCharacterTookDamage>(); }

private:
    static Modifications Changes(float perHit) {
        Modifications changes = AllDamage(perHit);
        // Armor goes before the kinds of damage and gets the same share. The description asks for
        // armor by its stat and so doesn't depend on this place.
        changes.insert(changes.begin(), {CharacterStat::Armor, ::Character::ModificationType::Percentage, perHit});
        return changes;
    }
    void OnCharacterTookDamage(Damage damage) {
        // Wounds that he deals himself and damage that isn't direct don't count. The Absorption
        // passive makes the same distinction before it gives the effect.
        if (damage.Target == StatusEffectTarget() && damage.Source != StatusEffectTarget() &&
            damage.DamageSourceType == DamageSourceType::Direct)
            Grow();
    }
};

// For the next fight.
class UndyingVowStatusEffect : public SkillEffect<StatusEffectId::UndyingVow, CharacterStatStatusEffect> {
public:
    // It is given after a defeat, so it has to outlive the death of its holder. The passive takes
    // it back when it is cleaned up.
    UndyingVowStatusEffect(Who source, Who target, float share)
        : SkillEffect(source, target, AllDamage(share), {.IsRemovable = false, .OutlivesDeath = true}) {}
    // The first entry speaks for the whole list, so AllDamage must give at least one. A share of
    // 0.1 is told as 10.
    std::string StatusEffectDescription() const override { return Text(CharacterStatModifications().front().Value * 100); }
};
class VampiricRageStatusEffect : public SkillEffect<StatusEffectId::VampiricRage, CharacterStatStatusEffect> {
public:
    // The fight in which he drank is over when this is given. Its share is fixed at that moment,
    // and no signal changes it later.
    VampiricRageStatusEffect(Who source, Who target, float share)
        : SkillEffect(source, target, AllDamage(share), {.IsRemovable = false, .OutlivesDeath = true}) {}
    std::string StatusEffectDescription() const override { return Text(CharacterStatModifications().front().Value * 100); }
};
class WellRestedStatusEffect : public GrowingStatEffect<StatusEffectId::WellRested> {
public:
    // The list comes from the passive's data and may be empty, unlike the one that AllDamage makes
    // for the two effects above.
    WellRestedStatusEffect(Who source, Who target, const Modifications& changes)
        : GrowingStatEffect(source, target, changes, {.IsRemovable = false, .OutlivesDeath = true}) {}
    std::string StatusEffectDescription() const override {
        // An empty list has no front, so it is told as 0. Otherwise the level counts here, because
        // the passive hands over unscaled values: 0.05 at level 3 is told as 15.
        return Text(
            CharacterStatModifications().empty() ? 0 : CharacterStatModifications().front().Value * static_cast<float>(Level()) * 100);
    }

protected:
    void Listen() override { On<::Core::Signals::OnPlayerSkillLevelChanged, &WellRestedStatusEffect::OnPlayerSkillLevelChanged>(); }

private:
    void OnPlayerSkillLevelChanged(::Skills::SkillID skill) {
        // The strength depends on the level, so a level gained while he is rested must be worked
        // in at once. Other skills don't matter to it.
        if (skill == ::Skills::SkillID::WellRested) UpdateStats();
    }
};

// From one critical hit to the first blow that is none.
class LuckyStrikeStatusEffect : public SkillEffect<StatusEffectId::LuckyStrike, CharacterStatStatusEffect> {
public:
    // The bonus is a single change to critical damage. The passive has already multiplied the
    // share by the level.
    LuckyStrikeStatusEffect(Who source, Who target, float share)
        : SkillEffect(
              source, target, {{CharacterStat::CritDamage, ::Character::ModificationType::Percentage, share}}, {.IsRemovable = false}) {}
    std::string StatusEffectDescription() const override { return Text(CharacterStatModifications().front().Value * 100); }

protected:
    void Listen() override { On<::Core::Signals::OnFinalAttackResult, &LuckyStrikeStatusEffect::OnFinalAttackResult>(); }

private:
    void OnFinalAttackResult(AttackResult attack) {
        // Only his own attacks count, so a blow of his opponent doesn't end it. The passive hears
        // the same signal but wants a critical hit, so one result can't both give the effect and
        // end it.
        if (attack.source == StatusEffectTarget() && !attack.isCrit) ForceRemoveStatusEffect();
    }
};

// For everything that plagues his opponent.
class SynergyStatusEffect : public GrowingStatEffect<StatusEffectId::Synergy> {
public:
    SynergyStatusEffect(Who source, Who target, float share) : GrowingStatEffect(source, target, PhysicalDamage(share)) {}
    // Slashing damage stands for all physical damage in the text, so PhysicalDamage must contain
    // it.
    std::string StatusEffectDescription() const override { return Text(SkillText(), CurrentPercent(CharacterStat::SlashingDamage)); }

protected:
    float Factor() const override {
        const Who opponent = OpponentOf(StatusEffectTarget());
        // Without an opponent, or at level 0, the factor is 0. The level is only a gate here,
        // since the passive has already put it into the share. At level 2 the share is 0.1, and
        // three effects on the opponent make the factor 3.
        return opponent && Level() > 0 ? static_cast<float>(opponent->GetStatusEffectsCount()) : 0;
    }
    void Listen() override { On<::Core::Signals::OnStatusEffectCountChanged, &SynergyStatusEffect::OnStatusEffectCountChanged>(); }

private:
    void OnStatusEffectCountChanged(Who character) {
        if (character != OpponentOf(StatusEffectTarget())) return;
        // Effects that come or go change the factor, so the stats are worked out anew. With the
        // last one gone the effect ends, and the passive gives it again when the next one arrives.
        if (character->GetStatusEffectsCount() > 0) UpdateStats();
        else RemoveStatusEffect();
    }
};

// The fight itself asks for it: the next Afterlife is free, as long as he is ethereal.
class FreePassageStatusEffect : public SkillEffect<StatusEffectId::FreePassage> {
public:
    // The effect changes no stat and carries no number. Its presence is all that it tells.
    FreePassageStatusEffect(Who source, Who target) : SkillEffect(source, target) {}
    std::string StatusEffectDescription() const override { return Text(); }

protected:
    void Listen() override { On<::Core::Signals::OnStatusEffectCountChanged, &FreePassageStatusEffect::OnStatusEffectCountChanged>(); }

private:
    void OnStatusEffectCountChanged(Who character) {
        // Only ethereal effects are counted here, not all that he has. If he has two of them, the
        // end of the first doesn't take the passage away.
        if (character == StatusEffectTarget() && character->GetStatusEffectCount(StatusEffectId::Ethereal) == 0) ForceRemoveStatusEffect();
    }
};

}

namespace Skills::Passives {

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using ::Battles::BattleController, ::Battles::BattlePhase, ::Battles::BattleType;
using ::Battles::StatusEffects::StatusEffectId, ::Battles::StatusEffects::StatusEffectType;
using ::Character::CharacterStat, ::Character::Damage, ::Character::DamageSourceType;
using ::Util::AttackResult;

// Another player's character has no life between fights.
static bool IsOnline(const Engine::Ref<::Character::Character>& character) {
    // The cast gives null for a character of another kind, and that is the whole test.
    return Engine::RefCast<::Character::OnlinePlayer>(character) != nullptr;
}

// --- damage that he takes or deals ---

namespace Items {

class Absorption : public ItemPassive<DamagePassive> {
protected:
    // The share for each hit grows with the level and the limit doesn't, just as OnDamage hands
    // them over.
    Numbers Tells(int level) const override { return {Percent(_extraStatsPercentPerHit, level), Percent(_maxExtraStatsPercent)}; }
    void OnDamage(const Damage& damage) override {
        // Damage without a source is left out first, then his own, then whatever isn't direct. At
        // level 3 the effect gets 0.03 for each hit, while the limit stays at 1.
        if (damage.Target == Holder() && damage.Source && damage.Source != Holder() && damage.DamageSourceType == DamageSourceType::Direct)
            Give<AbsorptionStatusEffect>(Holder(), _extraStatsPercentPerHit * static_cast<float>(Level()), _maxExtraStatsPercent);
    }

private:
    float _extraStatsPercentPerHit = 0.01f, _maxExtraStatsPercent = 1;

    REFLECTED
};

}

namespace Defensive {

class HarvestHealth : public DamagePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_healthPercentPerPoint, level)}; }
    void OnDamage(const Damage& damage) override {
        // Full health and level are multiplied as whole numbers before the share is taken. With
        // 500 health at level 2 a kill brings 0.01 * 1000, which is 10.
        if (IsKill(damage)) GainHealth(_healthPercentPerPoint * static_cast<float>(Holder()->MaxHealth() * Level()));
    }

private:
    float _healthPercentPerPoint = 0.01f;

    REFLECTED
};

}

namespace Magical {

// Spells heal whoever casts them, up to a limit each turn.
class AbyssalAdept : public DamagePassive, public INpcPassive {
protected:
    // The level has no part in these numbers, nor in the healing below.
    Numbers Tells(int) const override { return {Percent(_healthPercentToHeal), Percent(_maxPercentOfMaxHealthLimit), _maxHealthLimit}; }
    void OnDamage(const Damage& damage) override {
        // He must have dealt the damage himself, and its type must be magical. Whom it hit doesn't
        // matter.
        if (damage.Source != Holder() || !DamageTypeExtensions::IsMagical(damage.DamageType)) return;
        const auto fight = BattleController::Instance;
        // Outside a fight the id is empty and the turn 0, so all healing there shares one record
        // and one limit until a fight begins.
        const AbyssalAdeptData now{
            fight ? fight->BattleID() : "", fight && fight->TurnManager() ? fight->TurnManager()->CurrentTurn : 0, 0};
        // The fight is compared as well as the turn, because another fight can reach the same turn
        // number. A new record begins with nothing healed.
        if (now.BattleID != _lastData.BattleID || now.Turn != _lastData.Turn) _lastData = now;
        // The smaller limit wins. With 5000 health it is 2 percent, or 100. With 20000 health 2
        // percent would be 400, so the fixed 300 holds.
        const int limit = std::min(RoundToInt(_maxPercentOfMaxHealthLimit * static_cast<float>(Holder()->MaxHealth())), _maxHealthLimit);
        // What was healed this turn is taken off the limit. With a limit of 100, two spells of
        // 1200 damage ask for 60 each: the first gets 60, the second 40, and a third gets nothing.
        const int amount = std::min(RoundToInt(_healthPercentToHeal * static_cast<float>(damage.Value)), limit - _lastData.HealAmount);
        // What GainHealth returns is counted, not what was asked for, so health that it doesn't
        // report leaves the limit untouched.
        if (amount > 0) _lastData.HealAmount += GainHealth(static_cast<float>(amount));
    }

private:
    struct AbyssalAdeptData {
        std::string BattleID;
        int Turn = 0, HealAmount = 0;
    };

    float _healthPercentToHeal = 0.05f, _maxPercentOfMaxHealthLimit = 0.02f;
    int _maxHealthLimit = 300;
    // It belongs to this instance and isn't among the reflected fields, because it is the memory
    // of a running fight and not a setting.
    AbyssalAdeptData _lastData;

    REFLECTED
};

}

namespace Tactical {

// Hits from afar may hold the rooted longer.
class Rerouting : public DamagePassive {
protected:
    // Only the chance grows with the level. The added turns and the limit for each turn are the
    // same at every level.
    Numbers Tells(int level) const override { return {Percent(_chancePerPoint, level), _turns, _maxTriggersPerTurn}; }
    void OnDamage(const Damage& damage) override {
        // The fight and its turn manager are used below without a test for null, so this check has
        // to come first.
        if (!IsFighting()) return;
        const auto fight = BattleController::Instance;
        // The count belongs to one turn of one fight. Either of them changing starts it again at
        // 0.
        if (_currentBattle != fight->BattleID() || _currentTurn != fight->TurnManager()->CurrentTurn) _timesTriggeredThisTurn = 0;
        // The roll comes last, so only a ranged hit of his on somebody else, with a trigger left
        // this turn, gets one. At level 5 the chance is 0.03 * 5, or 0.15.
        if (_timesTriggeredThisTurn >= _maxTriggersPerTurn || damage.Source != Holder() || damage.Target == Holder() ||
            !Abilities::HasAllFlags(damage.AttackResult.abilityType, Abilities::RangedAttack) ||
            !RollInFight(_chancePerPoint * static_cast<float>(Level()), "Rerooting"))
            return;
        const auto root = damage.Target->GetStatusEffect(StatusEffectId::Root);
        // The roll has already been won here, but without a root nothing happens, and the turn's
        // trigger isn't used up.
        if (!root) return;
        root->SetTurnsLeft(root->TurnsLeft() + _turns);
        Announce();
        // The count is written together with its fight and turn, which the comparison above needs
        // at the next hit.
        ++_timesTriggeredThisTurn;
        _currentBattle = fight->BattleID();
        _currentTurn = fight->TurnManager()->CurrentTurn;
    }

private:
    float _chancePerPoint = 0.03f;
    int _turns = 1, _maxTriggersPerTurn = 1;
    int _timesTriggeredThisTurn = 0, _currentTurn = 0;
    std::string _currentBattle;

    REFLECTED
};

}

namespace Physical {

// Vampires' blood strengthens him for his next fight.
class VampiricRage : public DamagePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercent, level)}; }
    void Listen() override {
        // For an online character neither damage nor the end of a fight is listened to, so he
        // never gets the effect from this passive.
        if (IsOnline(Holder())) return;
        // This override replaces the base's Listen, so without the call OnDamage would no longer
        // be connected. Only the end of the fight is new here.
        DamagePassive::Listen();
        On<Core::Signals::OnBattleFinished, &VampiricRage::OnBattleFinished>();
    }
    void OnDamage(const Damage& damage) override {
        if (!IsKill(damage) || damage.Target->CharacterArchetype() != ::Character::CharacterArchetype::Vampire) return;
        Announce();
        // The kill is only remembered. The effect waits for the end of the fight, so that it
        // doesn't already help in this one.
        _hasDrunk = true;
    }

private:
    void OnBattleFinished(Engine::Ref<BattleController> fight, ::Backend::MatchType) {
        // The exchange stands first, so the memory is wiped even if the second test fails. Several
        // vampires in one fight still bring a single effect.
        if (std::exchange(_hasDrunk, false) && fight->IsCharacterPartOfBattle(Holder(), false))
            Holder()->AddStatusEffect(Engine::MakeShared<VampiricRageStatusEffect>(Holder(), Holder(), _extraDamagePercent));
    }

    float _extraDamagePercent = 0.1f;
    bool _hasDrunk = false;

    REFLECTED
};

// --- what becomes of attacks ---

class LuckyStrike : public InstancePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_critDamagePercentagePerPoint, level)}; }
    void Listen() override { On<Core::Signals::OnFinalAttackResult, &LuckyStrike::OnFinalAttackResult>(); }

private:
    void OnFinalAttackResult(AttackResult attack) {
        // The effect gets the finished share: at level 2 it is 0.1 * 2, or 0.2. At level 0 nothing
        // is given, so no empty effect appears.
        if (attack.source == Holder() && attack.isCrit && Level() > 0)
            Give<LuckyStrikeStatusEffect>(Holder(), _critDamagePercentagePerPoint * static_cast<float>(Level()));
    }

    float _critDamagePercentagePerPoint = 0.1f;

    REFLECTED
};

// The more plagues his opponent, the harder he strikes.
class Synergy : public InstancePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercentPerPointPerStatusEffect, level)}; }
    void Listen() override { On<Core::Signals::OnStatusEffectCountChanged, &Synergy::OnStatusEffectCountChanged>(); }

private:
    void OnStatusEffectCountChanged(Who character) {
        // The signal tells of every character's effects, so the opponent is picked out here. A
        // count of 0 gives nothing, as the effect removes itself in that case. The share handed
        // over contains the level but not the count, which the effect looks up itself.
        if (IsFighting() && character == Opponent() && character->GetStatusEffectsCount() > 0)
            Give<SynergyStatusEffect>(Holder(), _extraDamagePercentPerPointPerStatusEffect * static_cast<float>(Level()));
    }

    float _extraDamagePercentPerPointPerStatusEffect = 0.05f;

    REFLECTED
};

// A rest at a shrine helps in the next fight.
class WellRested : public InstancePassive {
public:
    void CleanUpInstance() override {
        // The effect isn't bound to a fight and would remain after the passive has gone. It is
        // taken while the holder is still at hand, before the base cleans up.
        TakeFrom<WellRestedStatusEffect>(Holder());
        InstancePassive::CleanUpInstance();
    }

protected:
    Numbers Tells(int level) const override {
        // Designers may leave the list empty, and then 0 is told. Otherwise the first entry speaks
        // for all.
        return {Percent(_characterStatModifications.empty() ? 0 : _characterStatModifications.front().Value, level)};
    }
    void Listen() override {
        // Without this signal an online character never gets the effect, so the handler needs no
        // test of its own.
        if (!IsOnline(Holder())) On<Core::Signals::OnPlayerRestingAtShrine, &WellRested::OnPlayerRestingAtShrine>();
    }

private:
    // The values go over without the level, which the effect adds for itself and follows when it
    // changes.
    void OnPlayerRestingAtShrine() { Give<WellRestedStatusEffect>(Holder(), _characterStatModifications); }

    // Unless the data says otherwise, every entry that AllDamage makes gets 5 percent.
    std::vector<::Character::CharacterStatModification> _characterStatModifications = ::Battles::StatusEffects::AllDamage(0.05f);

    REFLECTED
};

}

namespace Magical {

// A spear may keep the bats longer.
class PiercingSwarm : public InstancePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_chancePerPoint, level), _turnsToIncrease}; }
    void Listen() override { On<Core::Signals::OnFinalAttackResult, &PiercingSwarm::OnFinalAttackResult>(); }

private:
    void OnFinalAttackResult(AttackResult attack) {
        // The weapon is tested for null before its item is read, so the order matters. Only a
        // spear of his, used against somebody else, reaches the roll. At level 4 the chance is
        // 0.04.
        if (attack.source != Holder() || attack.target == Holder() || !attack.weapon || Level() == 0 ||
            attack.weapon->item->GetHandHeldType() != HandHeldType::Spear ||
            !RollInFight(_chancePerPoint * static_cast<float>(Level()), "Piercing Swarm"))
            return;
        // One won roll serves all swarms on the target: the loop goes on after the first one and
        // announces each.
        for (const auto& effect : attack.target->StatusEffects()) {
            if (effect->StatusEffectId() != StatusEffectId::BatSwarm) continue;
            effect->SetTurnsLeft(effect->TurnsLeft() + 1);
            Announce();
        }
    }

    float _chancePerPoint = 0.01f;
    int _turnsToIncrease = 1;

    REFLECTED
};

// --- what becomes of characters ---

// Focus for whoever is plagued.
class FocusShift : public InstancePassive, public INpcPassive {
protected:
    Numbers Tells(int level) const override { return {_fpPerPoint * level}; }
    void Listen() override { On<Core::Signals::OnStatusEffectAdded, &FocusShift::OnStatusEffectAdded>(); }

private:
    void OnStatusEffectAdded(Engine::Shared<::Battles::StatusEffects::IStatusEffect> effect) {
        // Each harmful effect put on him pays by itself, whoever sent it. At level 3 that is 6
        // focus for each, so three of them bring 18.
        if (effect->StatusEffectTarget() == Holder() && effect->StatusEffectType() == StatusEffectType::Negative)
            GainFocus(static_cast<float>(_fpPerPoint * Level()));
    }

    int _fpPerPoint = 2;

    REFLECTED
};

// Focus for each opponent but the first.
class FreshStart : public InstancePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_focusRefillPercentPerPoint, level)}; }
    void Listen() override { On<Core::Signals::OnOpponentAppeared, &FreshStart::OnOpponentAppeared>(); }

private:
    void OnOpponentAppeared(Engine::Ref<BattleController> fight, Who) {
        // The number is already 2 when the second opponent appears, so the first brings nothing.
        // With 100 full focus at level 2 he gains 0.05 * 200, which is 10.
        if (fight->IsCharacterPartOfBattle(Holder(), false) && fight->GetCurrentOpponentNumber() > 1)
            GainFocus(_focusRefillPercentPerPoint * static_cast<float>(Holder()->MaxFocus() * Level()));
    }

    float _focusRefillPercentPerPoint = 0.05f;

    REFLECTED
};

// All focus for the death of somebody stunned.
class StunFinisher : public InstancePassive {
protected:
    void Listen() override { On<Core::Signals::OnCharacterStatChanged, &StunFinisher::OnCharacterStatChanged>(); }

private:
    void OnCharacterStatChanged(Who character, CharacterStat stat) {
        // The signal comes for any stat of any character, so only somebody else's health at 0
        // passes. The victim must still count as stunned and fighting at that moment. The free
        // function needs its namespace in front, because the member of the same name would hide
        // it.
        if (stat != CharacterStat::Health || character == Holder() || character->Health() != 0 || !character->IsStunned(false) ||
            !Passives::IsFighting(character) || !IsFighting())
            return;
        // Focus is set to its full value and not added to, so it doesn't matter how much he had.
        Holder()->SetCharacterStat(CharacterStat::Focus, static_cast<float>(Holder()->MaxFocus()));
        Announce();
    }

    REFLECTED
};

// Whoever falls to Sunlight leaves some of it behind.
class HolySun : public InstancePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_extraFocusRegenPercent, level), _turns}; }
    void Listen() override { On<Core::Signals::OnCharacterStatChanged, &HolySun::OnCharacterStatChanged>(); }

private:
    void OnCharacterStatChanged(Who character, CharacterStat stat) {
        const auto fight = BattleController::Instance;
        // The signal doesn't say what caused the death, so the ability now running in the fight
        // has to answer for it. Without one there is nothing to leave behind.
        if (stat != CharacterStat::Health || character == Holder() || character->Health() != 0 || !fight || !fight->CurrentAbility) return;
        const auto data = fight->CurrentAbility->InstanceData();
        // Sunlight alone isn't enough: it must be his own, and aimed at the very character who
        // fell.
        if (fight->CurrentAbility->SkillID() != ::Skills::SkillID::Sunlight || data->Source != Holder() || data->Target != character)
            return;
        // An effect that he already has is prolonged first. Only when Prolong reports false is a
        // new one given, so that a second death doesn't put another beside it.
        if (!::Battles::StatusEffects::Prolong(Holder(), StatusEffectId::HolySun, _turns))
            Give<HolySunStatusEffect>(Holder(), _extraFocusRegenPercent, _turns);
    }

    float _extraFocusRegenPercent = 0.25f;
    int _turns = 0;

    REFLECTED
};

}

namespace Defensive {

class FreePassage : public InstancePassive {
protected:
    void Listen() override { On<Core::Signals::OnStatusEffectAdded, &FreePassage::OnStatusEffectAdded>(); }

private:
    void OnStatusEffectAdded(Engine::Shared<::Battles::StatusEffects::IStatusEffect> effect) {
        // Each time he becomes ethereal the passage is given. Taking it away is left to the
        // effect, which watches for the end of that state.
        if (effect->StatusEffectId() == StatusEffectId::Ethereal && effect->StatusEffectTarget() == Holder())
            Give<FreePassageStatusEffect>(Holder());
    }

    REFLECTED
};

// Health at the start of his combo turns.
class Breather : public InstancePassive {
protected:
    Numbers Tells(int level) const override { return {Percent(_healPercentagePerPoint, level)}; }
    void Listen() override { On<Core::Signals::OnInterruptBattleFlow, &Breather::OnInterruptBattleFlow>(); }

private:
    void OnInterruptBattleFlow(
        Engine::Ref<BattleController> fight, BattlePhase phase, Core::Signals::Collector<Core::Signals::InterruptBattleFlowFunc>) {
        // The signal allows listeners to interrupt the fight, but this one only heals and adds
        // nothing to the collector. All four conditions must hold, so combo turns of his opponent
        // bring him nothing.
        if (phase == BattlePhase::TurnStart && fight->IsCharacterPartOfBattle(Holder(), false) && fight->TurnManager()->IsComboTurn() &&
            fight->TurnManager()->GetTurnCharacter() == Holder())
            Holder()->Heal(RoundToInt(_healPercentagePerPoint * static_cast<float>(Holder()->MaxHealth() * Level())), false, true);
    }

    float _healPercentagePerPoint = 0.01f;

    REFLECTED
};

// Health while nobody fights.
class Regrowth : public InstancePassive {
public:
    void CleanUpInstance() override {
        // The routine uses this object whenever it wakes, so it must be stopped before the
        // instance goes away.
        _healing.Stop();
        InstancePassive::CleanUpInstance();
    }

protected:
    Numbers Tells(int level) const override { return {Percent(_healPercent, level)}; }
    // The handle is kept because CleanUpInstance needs it to stop the routine.
    void Listen() override { _healing = ::Util::CoroutineManager::CoroutineManager::StartRoutine(Heal()); }

private:
    Engine::Routine Heal() {
        while (Holder()) {
            // At least a second passes between two rounds. A setting of 0 or less would otherwise
            // let the loop run on without a pause. The wait comes first, so there is no healing at
            // the start.
            co_await Engine::Seconds(std::max(_perSeconds, 1.0f));
            // The holder may have gone during the wait, so he is tested again. A round that falls
            // into a fight is skipped and not made up for later. With 500 health a round brings
            // 50.
            if (Holder() && !BattleController::IsCharacterPartOfAnyBattle(Holder()))
                Holder()->Heal(RoundToInt(_healPercent * static_cast<float>(Holder()->MaxHealth())), false, true);
        }
    }

    float _healPercent = 0.1f, _perSeconds = 60;
    Engine::RoutineHandle _healing;

    REFLECTED
};

// Whoever attacks from afar is blocked more often. The bonus holds for that one attack.
class RangedDefender : public InstancePassive, public INpcPassive {
public:
    void CleanUpInstance() override {
        // A bonus still in force is withdrawn first, so that his block chance is worked out
        // without it.
        SetBlocking(false);
        InstancePassive::CleanUpInstance();
    }

protected:
    Numbers Tells(int level) const override { return {Percent(_extraBlockChancePerPoint, level)}; }
    // The three signals form one chain: the first turns the bonus on before the attack is
    // calculated, the third adds it when the block chance is asked for, and the second turns it
    // off once the result is final.
    void Listen() override {
        On<Core::Signals::PreCalculateAttackResult, &RangedDefender::PreCalculateAttackResult>();
        On<Core::Signals::OnFinalAttackResult, &RangedDefender::OnFinalAttackResult>();
        On<Core::Signals::OnModifyBlockChance, &RangedDefender::OnModifyBlockChance>();
    }

private:
    void PreCalculateAttackResult(AttackResult attack) {
        // Attacks that aren't ranged don't touch the switch. It is off for them because the last
        // final result cleared it.
        if (attack.target == Holder() && Abilities::HasAllFlags(attack.abilityType, Abilities::AbilityType::Ranged)) SetBlocking(true);
    }
    // Whose attack it was isn't asked, since the bonus may not last beyond any result.
    void OnFinalAttackResult(AttackResult) { SetBlocking(false); }
    void SetBlocking(bool isBlocking) {
        // The exchange sets the new value before the stat is reported as changed, so whoever
        // recalculates at once already sees it. Nothing is reported if the value was the same, or
        // if there is no holder during cleanup.
        if (std::exchange(_isBlocking, isBlocking) != isBlocking && Holder())
            Holder()->OnCharacterStatChanged(CharacterStat::BlockChanceModifier);
    }
    void OnModifyBlockChance(Core::Signals::Collector<::Util::PriorityDelegate<Core::Signals::ModifyBlockChanceFunc>> collect) {
        // The step is offered only while the switch is on, so the chance is otherwise worked out
        // without this passive.
        if (_isBlocking) collect({0, ::Util::Step<&RangedDefender::ModifyBlockChance>(this)});
    }
    float ModifyBlockChance(Who, Who target, float, float current) {
        // The bonus is added to the chance and doesn't multiply it: at level 3 a chance of 0.25
        // becomes 0.31. The target is tested again because the step is asked about other
        // characters too.
        return target == Holder() ? current + _extraBlockChancePerPoint * static_cast<float>(Level()) : current;
    }

    float _extraBlockChancePerPoint = 0.02f;
    bool _isBlocking = false;

    REFLECTED
};

}

namespace Items {

// Health for a victory.
class BloodRegen : public ItemPassive<InstancePassive> {
protected:
    Numbers Tells(int level) const override { return {Percent(_healPercentagePerPoint, level)}; }
    void Listen() override { On<Core::Signals::OnBattleFinished, &BloodRegen::OnBattleFinished>(); }

private:
    void OnBattleFinished(Engine::Ref<BattleController> fight, ::Backend::MatchType) {
        // He must be the player of a won fight against the world, so a victory over another player
        // brings nothing. With 300 health at level 1 he gets 0.2 * 300, or 60.
        if (fight->BattleType() == BattleType::PVE && fight->Player == Holder() && fight->PlayerWon && Level() > 0)
            Holder()->Heal(RoundToInt(_healPercentagePerPoint * static_cast<float>(Holder()->MaxHealth() * Level())), false, true);
    }

    float _healPercentagePerPoint = 0.2f;

    REFLECTED
};

// Whoever was beaten comes back angry.
class UndyingVow : public ItemPassive<InstancePassive> {
public:
    void CleanUpInstance() override {
        // The vow waits for a next fight and would remain after the passive is gone, so it is
        // taken back here.
        TakeFrom<UndyingVowStatusEffect>(Holder());
        InstancePassive::CleanUpInstance();
    }

protected:
    Numbers Tells(int level) const override { return {Percent(_extraDamagePercent, level)}; }
    void Listen() override { On<Core::Signals::OnBattleFinished, &UndyingVow::OnBattleFinished>(); }

private:
    void OnBattleFinished(Engine::Ref<BattleController> fight, ::Backend::MatchType) {
        // Not having won isn't enough: the opponent must have won. A fight that ends without a
        // winner, one that he flees and one against another player bring no vow.
        if (!fight->IsPvp() && !IsOnline(Holder()) && fight->IsCharacterPartOfBattle(Holder(), false) && !fight->PlayerWon &&
            fight->OpponentWon && !fight->PlayerFleeing)
            Give<UndyingVowStatusEffect>(Holder(), _extraDamagePercent);
    }

    float _extraDamagePercent = 0.1f;

    REFLECTED
};

}

}

// These lists name what designers can set. Counters, switches and handles such as _hasDrunk,
// _isBlocking or _healing are left out, because they belong to the running game. A new setting
// needs its line here as well as its field in the class. PassiveSkill is named as the base
// throughout, even where DamagePassive or InstancePassive stands between.
REFLECT(Skills::Passives::Items::Absorption, Skills::Passives::PassiveSkill)
    FIELD(_extraStatsPercentPerHit)
    FIELD(_maxExtraStatsPercent)
END
REFLECT(Skills::Passives::Defensive::HarvestHealth, Skills::Passives::PassiveSkill)
    FIELD(_healthPercentPerPoint)
END
REFLECT(Skills::Passives::Magical::AbyssalAdept, Skills::Passives::PassiveSkill)
    FIELD(_healthPercentToHeal)
    FIELD(_maxPercentOfMaxHealthLimit)
    FIELD(_maxHealthLimit)
END
REFLECT(Skills::Passives::Tactical::Rerouting, Skills::Passives::PassiveSkill)
    FIELD(_chancePerPoint)
    FIELD(_turns)
    FIELD(_maxTriggersPerTurn)
END
REFLECT(Skills::Passives::Physical::VampiricRage, Skills::Passives::PassiveSkill)
    FIELD(_extraDamagePercent)
END
REFLECT(Skills::Passives::Physical::LuckyStrike, Skills::Passives::PassiveSkill)
    FIELD(_critDamagePercentagePerPoint)
END
REFLECT(Skills::Passives::Physical::Synergy, Skills::Passives::PassiveSkill)
    FIELD(_extraDamagePercentPerPointPerStatusEffect)
END
REFLECT(Skills::Passives::Physical::WellRested, Skills::Passives::PassiveSkill)
    FIELD(_characterStatModifications)
END
REFLECT(Skills::Passives::Magical::PiercingSwarm, Skills::Passives::PassiveSkill)
    FIELD(_chancePerPoint)
    FIELD(_turnsToIncrease)
END
REFLECT(Skills::Passives::Magical::FocusShift, Skills::Passives::PassiveSkill)
    FIELD(_fpPerPoint)
END
REFLECT(Skills::Passives::Magical::FreshStart, Skills::Passives::PassiveSkill)
    FIELD(_focusRefillPercentPerPoint)
END
REFLECT(Skills::Passives::Magical::StunFinisher, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Magical::HolySun, Skills::Passives::PassiveSkill)
    FIELD(_extraFocusRegenPercent)
    FIELD(_turns)
END
REFLECT(Skills::Passives::Defensive::FreePassage, Skills::Passives::PassiveSkill)
END
REFLECT(Skills::Passives::Defensive::Breather, Skills::Passives::PassiveSkill)
    FIELD(_healPercentagePerPoint)
END
REFLECT(Skills::Passives::Defensive::Regrowth, Skills::Passives::PassiveSkill)
    FIELD(_healPercent)
    FIELD(_perSeconds)
END
REFLECT(Skills::Passives::Defensive::RangedDefender, Skills::Passives::PassiveSkill)
    FIELD(_extraBlockChancePerPoint)
END
REFLECT(Skills::Passives::Items::BloodRegen, Skills::Passives::PassiveSkill)
    FIELD(_healPercentagePerPoint)
END
REFLECT(Skills::Passives::Items::UndyingVow, Skills::Passives::PassiveSkill)
    FIELD(_extraDamagePercent)
END
