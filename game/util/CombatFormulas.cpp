/*
 * Works out the numbers of a fight: damage, chances, focus and the strength of potions.
 * GetAttackResult is the path of a single attack: it copies the attack's data, rolls dodge, block
 * and crit, turns base damage into damage and lets the signal steps change the outcome. Weapon
 * damage takes another path, from GetWeaponAttackDamage through charge and spread to
 * ModifyDamageRange, and ends as a range before any armour. Many values start from a stat, collect
 * effects and passives, pass through a pipeline and are limited last. The functions keep no state
 * of their own, but the rolls draw random numbers, so their order counts.
 */
#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "game/battles/BattleController.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/battles/statuseffects/WeaponDamageStatusEffect.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterTables.h"
#include "game/character/ModificationType.h"
#include "game/character/Player.h"
#include "game/core/HelperMethods.h"
#include "game/core/signals/AttackSignals.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/skills/passives/Symbiosis.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/world/characters/NPC.h"

#include <algorithm>
#include <cmath>

namespace Util {

using ::Character::CharacterStat;
using ::Character::ModificationType;
using ::Core::Signals::RunPipeline;
using ::Core::Signals::Signals;
using ::Skills::SkillID;
using ::Skills::Passives::PassiveBonus;
using namespace ::Battles::StatusEffects;
using namespace ::Battles::StatusEffects::AbilityStatusEffects;
using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;
using namespace ::Skills::Passives;
using namespace ::Util::ExtensionMethods::FloatExtensions;

// The share is held within 0 and 1, so the result stays between both ends. The ends may fall as
// well as rise.
static float Mix(float from, float to, float share) { return from + (to - from) * std::clamp(share, 0.0f, 1.0f); }

// --- one attack ---

void AttackResult::RecalculateDamageFromBaseDamage() {
    // Reads only the result's own fields, so it can run again after base damage, crit or the
    // armour switches have changed. Even a fully resisted hit does 1.
    damage = std::max(
        RoundToInt(Formulas::GetDamageWithArmorAndResistances(source, target, baseDamage, damageType, isCrit, useArmor, useResistances)),
        1);
}

// The target must exist. The source may be empty only for an attack that can't crit, because the
// crit chance and the crit damage are read from its stats.
AttackResult Formulas::GetAttackResult(Who source, Who target, const Attack& attack) {
    AttackResult result;
    result.skillId = attack.SkillID;
    result.abilityType = attack.AbilityType;
    result.source = source;
    result.target = target;
    result.weapon = attack.Weapon;
    result.useArmor = attack.UseArmor;
    result.useResistances = attack.UseResistances;
    result.damageSourceType = attack.DamageSourceType;
    result.damageType = attack.DamageType;
    result.baseDamage = attack.BaseDamage;
    // This only labels the hit by the sign of the resistance; the damage itself is reduced in
    // RecalculateDamageFromBaseDamage.
    result.damageEffectiveness =
        GetDamageEffectivenessFromResistance(target->GetCharacterStat(DamageTypeExtensions::GetResistanceStat(attack.DamageType)));
    // Goes out before the rolls, when the flags and the damage are not worked out yet.
    Signals::Get<::Core::Signals::PreCalculateAttackResult>().Dispatch(result);

    // Always in this order, also after a hit was dodged: both sides of a duel draw the same numbers.
    if (attack.CanDodge) result.isDodged = HelperMethods::RollChance(GetDodgeChance(source, target), "AttackResult Dodged");
    if (attack.CanBlock) result.isBlocked = HelperMethods::RollChance(GetBlockChance(source, target, true), "AttackResult Blocked");
    if (attack.CanCrit) result.isCrit = HelperMethods::RollChance(GetCritChance(source, target), "AttackResult Crit");
    // Has to follow the crit roll, as isCrit goes into the damage. A dodged or blocked hit gets
    // its full damage here too; the flags alone tell them apart.
    result.RecalculateDamageFromBaseDamage();
    // Each step receives the result of the step before. The damage is not worked out again
    // afterwards, so a step that changes baseDamage has to recalculate by itself.
    result = RunPipeline<::Core::Signals::OnModifyAttackResult>(
        result, [](const auto& step, const AttackResult& current) { return step(current); }, result);
    Signals::Get<::Core::Signals::OnFinalAttackResult>().Dispatch(result);
    return result;
}

// The order matters because armour takes a fixed amount: crit and the bonus against the archetype
// enlarge the hit first, then armour takes its part, and resistance scales what is left.
float Formulas::GetDamageWithArmorAndResistances(
    Who source, Who target, float baseDamage, DamageType damageType, bool isCrit, bool useArmor, bool useResistances) {
    constexpr float ArmorForMaxLinearReduction = 10000, MaxLinearArmorDamageReduction = 0.2f;
    float damage = baseDamage;
    if (isCrit) damage *= GetCritDamageModifier(source, target);
    const CharacterStat against = ::Character::CharacterArchetypeExtensions::GetDamageStat(target->CharacterArchetype());
    // An attack without a source simply gets no bonus. A stat of 0.1 turns 100 into 110.
    if (against != CharacterStat::None && source) damage += damage * source->GetCharacterStat(against);
    if (useArmor) {
        // One for one up to half of the damage; the rest of the armour takes a little of the rest.
        const float armor = GetCharacterArmor(target), absorbed = std::min(0.5f * damage, armor);
        // A hit of 100 against 30 armour loses 30. Against 5050 armour 50 are absorbed, the other
        // 5000 are half of the linear limit, and so they take 0.2 * 0.5 of the remaining 50: the
        // hit loses 55 and does 45.
        const float excess = std::min(std::max(armor - absorbed, 0.0f) / ArmorForMaxLinearReduction, 1.0f);
        const float reduction = absorbed + (damage - absorbed) * MaxLinearArmorDamageReduction * excess;
        damage -= std::min(reduction, 0.7f * damage);
    }
    // Resistance counts up to 1, where nothing is left. A negative one adds damage: -0.25 makes
    // 100 into 125.
    if (useResistances) damage *= 1 - std::min(target->GetCharacterStat(DamageTypeExtensions::GetResistanceStat(damageType)), 1.0f);
    return damage;
}

// Both ends go through the whole calculation separately, because armour doesn't scale with the
// hit. Unlike in an attack's result, an end may come out as 0.
std::pair<int, int> Formulas::GetDamageRangeWithArmorAndResistances(
    Who source, Who target, std::pair<int, int> range, DamageType damageType, bool isCrit, bool useArmor, bool useResistances) {
    const auto end = [&](int damage) {
        return RoundToInt(
            GetDamageWithArmorAndResistances(source, target, static_cast<float>(damage), damageType, isCrit, useArmor, useResistances));
    };
    return {end(range.first), end(range.second)};
}

// --- chances ---

float Formulas::GetCharacterArmor(Who character) {
    // Penetrate buildup on the character wears its armour down in a straight line: 40 armour count
    // as 30 at a quarter and as 0 when it is full.
    return character->GetCharacterStat(CharacterStat::Armor) * Mix(1, 0, character->GetBuildupPercent(HandHeldMechanicType::Penetrate));
}

// Resistance weakens a hit, so a positive value is Ineffective and a negative one Effective. Only
// a value that equals 0 within the tolerance is Neutral.
DamageEffectiveness Formulas::GetDamageEffectivenessFromResistance(float resistance) {
    if (ApproximatelyGreaterThan(resistance, 0)) return DamageEffectiveness::Ineffective;
    return ApproximatelyLessThan(resistance, 0) ? DamageEffectiveness::Effective : DamageEffectiveness::Neutral;
}

// The steps of a chance's pipeline see the fixed value, and what the ones before made of it.
template <class Signal>
static float ModifyChance(const Formulas::Who& source, const Formulas::Who& target, float chance) {
    // chance stays the same for all steps while current moves on, so a step can add a share of the
    // original value without building on the others.
    return RunPipeline<Signal>(chance, [&](const auto& step, float current) { return step(source, target, chance, current); });
}

// The effects add to the stat, and the limit comes after the pipeline so that no step can push the
// chance out of the valid range. The source serves only the steps.
float Formulas::GetDodgeChance(Who source, Who target) {
    float chance = target->GetCharacterStat(CharacterStat::DodgeChance);
    if (const auto ethereal = target->GetStatusEffect<EtherealStatusEffect>()) chance += ethereal->DodgeChance();
    if (const auto patience = target->GetStatusEffect<EtherealPatienceStatusEffect>()) chance += patience->DodgeChance();
    const auto [lowest, highest] = ::Character::CharacterStatExtensions::GetValidRange(CharacterStat::DodgeChance);
    return std::clamp(ModifyChance<::Core::Signals::OnModifyDodgeChance>(source, target, chance), lowest, highest);
}

// Shields give the base, a weakened source raises it, the target's stat shifts it and the pipeline
// has the last word before the limit of 0.75. Without a target the chance is 0; without a source
// only the weakening falls away.
float Formulas::GetBlockChance(Who source, Who target, bool includeWeaken) {
    constexpr float MinWeakenModifier = 1.1f, MaxWeakenModifier = 2;
    if (!target) return 0;
    const auto shield = [&](HeldInHand hand) {
        const auto held = target->GetHandHeld(hand);
        return held ? held->GetShieldBlockChance() : 0;
    };
    float chance = HelperMethods::GetCumulativeProbability({shield(HeldInHand::Left), shield(HeldInHand::Right)});
    if (ApproximatelyEqual(chance, 0)) return chance;  // without a shield nothing else counts
    const float weakened = includeWeaken && source ? source->GetBuildupPercent(HandHeldMechanicType::Weaken) : 0;
    // The slightest buildup already gives the factor 1.1, and a full one gives 2. A shield chance
    // of 0.2 at half buildup becomes 0.2 * 1.55 = 0.31.
    if (ApproximatelyGreaterThan(weakened, 0)) chance *= Mix(MinWeakenModifier, MaxWeakenModifier, weakened);
    // The stat is neutral at 1 and is added, not multiplied: 1.05 raises the chance by 0.05.
    chance += target->GetCharacterStat(CharacterStat::BlockChanceModifier) - 1;
    return std::clamp(ModifyChance<::Core::Signals::OnModifyBlockChance>(source, target, chance), 0.0f, 0.75f);
}

// Half the block chance is taken from dodging: 0.4 gives -0.2.
float Formulas::GetDodgeModifierBasedOnBlockChance(float blockChance) { return -0.5f * blockChance; }

// The rend factor comes after the pipeline and multiplies what the steps made. There is no limit
// here, so the result can exceed 1: 0.9 at a factor of 1.2 gives 1.08.
float Formulas::GetCritChance(Who source, Who target) {
    const float chance =
        ModifyChance<::Core::Signals::OnModifyCriticalHitChance>(source, target, source->GetCharacterStat(CharacterStat::CritChance));
    return chance * GetRendCritChanceModifier(source, target);
}

// Depends on the rend buildup of the target. Without a target or buildup the factor is 1 and the
// source's mastery has no effect.
float Formulas::GetRendCritChanceModifier(Who source, Who target) {
    const float rent = target ? target->GetBuildupPercent(HandHeldMechanicType::Rend) : 0;
    if (!ApproximatelyGreaterThan(rent, 0)) return 1;
    const auto [empty, full] = GetRendCritChanceModifierRange(source);
    return Mix(empty, full, rent);
}

// The mastery moves both ends alike: a bonus of 0.1 gives 1.1 at the least buildup and 1.3 at a
// full one.
std::pair<float, float> Formulas::GetRendCritChanceModifierRange(Who source) {
    const float more = PassiveBonus(source, SkillID::RendMastery);
    return {1 + more, 1.2f + more};
}

// The stat and the pipeline hold only the extra part, so 0.5 means 1.5 times the damage. The lower
// limit of 1 keeps a crit from doing less than a normal hit.
float Formulas::GetCritDamageModifier(Who source, Who target) {
    return std::max(ModifyChance<::Core::Signals::OnModifyCriticalHitDamageModifier>(
                        source, target, source->GetCharacterStat(CharacterStat::CritDamage)) +
            1,
        1.0f);
}

// --- weapons ---

float Formulas::GetWeaponAttackDamage(Who character, const PersistentItem* handHeld) {
    // Claws let a bare attack borrow from a held weapon, the right hand before the left. The inner
    // call is given that weapon, so it can't come back into this branch. With both hands empty the
    // fist's own damage is used below.
    if (!handHeld && character && character->GetSkillLevel(SkillID::Claws) > 0)
        for (const HeldInHand hand : {HeldInHand::Right, HeldInHand::Left})
            if (const auto held = character->GetHandHeld(hand))
                return GetWeaponAttackDamage(character, held.Get()) *
                    ::Skills::SkillRepository::GetInstance()->GetSkill<Items::Claws>(SkillID::Claws)->_weaponDamagePercent;

    const HandHeldType type = handHeld && handHeld->item ? handHeld->item->GetHandHeldType() : HandHeldType::None;
    // With neither a weapon nor a character there is nothing to start from, and the damage is 0.
    const float damage = handHeld ? handHeld->GetWeaponDamage() : character ? character->GetFistDamage() : 0;
    float percentage = handHeld && handHeld->item ? HandHeldTypeExtensions::GetAttackPercentageModifier(type) : 1;
    // Three kinds of bonus are gathered apart and joined at the end, so the order of the effects
    // doesn't matter. Damage 20 with flat 5, percentage 1.2 and multiplier 1.5 gives 1.5 * (1.2 *
    // 25) = 45.
    float flat = 0, multiplier = 1;
    // The fist knows it already.
    if (const auto npc = Engine::RefCast<::Character::NPC>(character); npc && handHeld) multiplier = npc->GetDamageMultiplier();
    if (character) {
        // This stat is neutral at 1, so only what differs from 1 joins the percentage.
        percentage += character->GetCharacterStat(CharacterStat::WeaponDamageModifier) - 1;
        for (const auto& effect : character->GetStatusEffects<WeaponDamageStatusEffect>()) switch (effect->ModificationType()) {
                case ModificationType::Additive: flat += effect->Value(); break;
                case ModificationType::Percentage: percentage += effect->Value(); break;
                case ModificationType::Multiplicative: multiplier *= effect->Value(); break;
                default: throw Engine::OutOfRangeError("modificationType", static_cast<long long>(effect->ModificationType()));
            }
        flat += PassiveBonus(character, SkillID::HardHitter);
        // The bonus is for held weapons whose type has no mechanic; fists don't get it.
        if (handHeld && HandHeldTypeExtensions::GetMechanicType(type) == HandHeldMechanicType::None)
            percentage += PassiveBonus(character, SkillID::Simpleton);
        // The effect sits on the opponent but helps the one who strikes with a sword. Outside a
        // battle there is no opponent to ask, so that is checked first.
        if (type == HandHeldType::Sword && ::Battles::BattleController::IsCharacterPartOfAnyBattle(character))
            if (const auto opponent = ::Battles::BattleController::Instance->GetOpponentTo(character))
                if (const auto opening = opponent->GetStatusEffect<SwordAndDaggerStatusEffect>()) percentage += opening->Value();
    }
    const float base = multiplier * (percentage * (damage + flat));
    // A pipeline step may go below zero, which is cut off here so that the spread around the
    // damage can't turn round.
    return std::max(RunPipeline<::Core::Signals::OnModifyWeaponAttackDamage>(
                        base, [&](const auto& step, float current) { return step(character, base, current); }),
        0.0f);
}

// The share by which damage goes up and down around its middle. A sword's 0.15 turns 40 into 34 to
// 46. Bare hands spread as widely as a hammer.
float Formulas::GetWeaponDamageRangeModifier(const PersistentItem* handHeld) {
    if (!handHeld || !handHeld->item) return 0.3f;
    switch (handHeld->item->GetHandHeldType()) {
        case HandHeldType::None:
        case HandHeldType::Sword: return 0.15f;
        case HandHeldType::Dagger: return 0.075f;
        case HandHeldType::Spear: return 0.1f;
        case HandHeldType::Hammer:
        case HandHeldType::Shield: return 0.3f;
        case HandHeldType::Axe: return 0.35f;
        case HandHeldType::Rapier:
        case HandHeldType::Katana: return 0.2f;
        case HandHeldType::Mace: return 0.25f;
    }
    return 0.1f;
}

// Adds passives to the multiplier first, then scales the weapon damage, applies the charge,
// spreads it into a range and leaves the bonus for the damage type to ModifyDamageRange.
std::pair<int, int> Formulas::GetCharacterAttackDamageRangeWithHandHeld(Who character, const PersistentItem* handHeld, int chargeFocus,
    int comboFocus, float weaponDamageMultiplier, DamageType overrideDamageType) {
    // Only a charge of exactly the whole focus earns this bonus. The test for more than 0 keeps
    // out an attack without charge by a character whose maximum is 0.
    if (character && chargeFocus > 0 && chargeFocus == character->MaxFocus())
        weaponDamageMultiplier += PassiveBonus(character, SkillID::Charge);
    const HandHeldType type = handHeld && handHeld->item ? handHeld->item->GetHandHeldType() : HandHeldType::None;
    // Without an override the attack counts as physical here, whatever damage type the weapon
    // itself has.
    const bool isPhysical = overrideDamageType == DamageType::None || DamageTypeExtensions::IsPhysical(overrideDamageType);
    if (isPhysical && (type == HandHeldType::Dagger || type == HandHeldType::Axe || type == HandHeldType::Katana))
        weaponDamageMultiplier += PassiveBonus(character, SkillID::Tormentor);

    float damage = weaponDamageMultiplier * GetWeaponAttackDamage(character, handHeld);
    // Held longer it does up to four times as much.
    if (chargeFocus > 0) damage = Round(damage + (1 - Engine::Exp(static_cast<float>(comboFocus - chargeFocus) / 150)) * 3 * damage);
    const float spread = damage * GetWeaponDamageRangeModifier(handHeld);
    DamageType damageType = overrideDamageType;
    // The override wins, then the weapon's own type, then the type of the fists; Blunt remains
    // when there is no one to ask.
    if (damageType == DamageType::None)
        damageType = handHeld ? handHeld->GetDamageType() : character ? character->GetFistDamageType() : DamageType::Blunt;
    return ModifyDamageRange(character, damageType, std::max(RoundToInt(damage - spread), 0), std::max(RoundToInt(damage + spread), 0));
}

// Scales both ends by the bonus for the damage type and leaves at least 1 at each. With a stat of
// 0.25, 10 to 14 becomes 12 to 18, as 12.5 and 17.5 both round to even. Without a character only
// the lower limit applies.
std::pair<int, int> Formulas::ModifyDamageRange(Who character, DamageType damageType, int min, int max) {
    if (character) {
        const float factor = 1 + character->GetCharacterStat(DamageTypeExtensions::GetDamageStat(damageType));
        min = RoundToInt(static_cast<float>(min) * factor);
        max = RoundToInt(static_cast<float>(max) * factor);
        using ::Character::CharacterLevelUpImprovement;
        // Only players have these improvements. They raise the upper end alone, and they come
        // after the factor, so the stat doesn't enlarge them.
        if (const auto player = Engine::RefCast<::Character::Player>(character))
            max += RoundToInt(::Character::CharacterLevelUpImprovementExtensionMethods::GetValue(CharacterLevelUpImprovement::MaxDamage) *
                static_cast<float>(player->GetLevelUpImprovementsCountForType(CharacterLevelUpImprovement::MaxDamage)));
    }
    return {std::max(min, 1), std::max(max, 1)};
}

// The amount depends on the weapon's type alone. Empty hands build up nothing.
float Formulas::GetHandHeldMechanicBuildup(const PersistentItem* handHeld) {
    if (!handHeld || !handHeld->item) return 0;
    return HandHeldMechanicTypeExtensions::GetDefaultBuildupAmount(
        HandHeldTypeExtensions::GetMechanicType(handHeld->item->GetHandHeldType()));
}

// The mechanic leads to its weapon type, and that to the damage type whose resistance counts. With
// a resistance of 0.25 a buildup of 20 becomes 15; a negative resistance raises it.
float Formulas::GetHandHeldMechanicBuildupWithResistances(HandHeldMechanicType mechanicType, float baseBuildup, Who target) {
    const DamageType damageType = HandHeldTypeExtensions::GetDamageType(HandHeldMechanicTypeExtensions::GetHandHeldType(mechanicType));
    return std::max(
        baseBuildup * (1 - std::min(target->GetCharacterStat(DamageTypeExtensions::GetResistanceStat(damageType)), 1.0f)), 0.0f);
}

// --- focus ---

int Formulas::GetFocusCostForRegularAttackHoldTime(float timeHeld, bool isCombo) {
    // Holding for 0.5 costs 30. A tap of 0.1 would cost 6, which in a combo is raised to 20.
    return std::max(RoundToInt(timeHeld * 60), isCombo ? 20 : 1);
}

// Both percentages refer to the same base, so they don't act on each other or on ComboMastery.
// With a stat of 10 a combo turn has base 34; a sun of 0.5 adds 17 and a silence of 0.5 takes 17
// away.
int Formulas::GetFocusRegen(Who character, bool isComboTurn) {
    const int base = RoundToInt(character->GetCharacterStat(CharacterStat::FocusRegen)) + (isComboTurn ? 24 : 8);
    int regen = base;
    if (isComboTurn) regen += RoundToInt(PassiveBonus(character, SkillID::ComboMastery));
    if (const auto sun = character->GetStatusEffect<HolySunStatusEffect>()) regen += RoundToInt(sun->Value() * static_cast<float>(base));
    if (const auto silence = character->GetStatusEffect<SilenceStatusEffect>(); silence && silence->FocusRegenReductionPercent() > 0)
        regen -= RoundToInt(silence->FocusRegenReductionPercent() * static_cast<float>(base));
    return std::max(regen, 0);
}

// Every change is a share of the original cost, so their order has no effect. A magical ability of
// 40 with 0.1 from SpellFocus and 0.2 from Symbiosis costs 40 - 4 + 8 = 44.
int Formulas::GetAbilityFocusCost(SkillID skillId, ::Skills::SkillCategory category, int focusCost, Who character) {
    const auto base = static_cast<float>(focusCost);
    const bool isMagical = category == ::Skills::SkillCategory::Magical;
    float cost = base;
    if (isMagical) cost -= PassiveBonus(character, SkillID::SpellFocus) * base;
    // Here the passive's cost field is asked for, since this passive makes the ability dearer.
    if (skillId == SkillID::Sunlight)
        cost += PassiveBonus(character, SkillID::DenseRays, &Magical::DenseRays::_extraFocusCostPerPoint) * base;
    if (isMagical) cost += PassiveBonus(character, SkillID::Symbiosis, &Items::Symbiosis::_extraFocusCostPerPoint) * base;
    cost -= PassiveBonus(character, SkillID::Focused) * base;
    return std::max(RoundToInt(cost), 0);
}

// 1 is the full effect and the start for the pipeline. No limit follows, so steps can take it
// above 1 or below 0; a missing potion gives 0.
float Formulas::GetPotionPercentage(Who character, const Engine::Shared<PersistentItem>& potion) {
    if (!potion || !potion->item) return 0;
    return RunPipeline<::Core::Signals::OnModifyPotionEfficiency>(
        1.0f, [&](const auto& step, float current) { return step(character, potion, 1.0f, current); });
}

}
