/*
 * Carries out the effects of the special consumables. Two of them change stats by an amount that
 * grows with a stack count, one doubles or halves maximum and current health, one answers weapon
 * blows with extra magic damage, and one halves chances to dodge and block. Those that react to
 * fights add listeners to global signals in SetupInternal and take the same ones back in
 * CleanUpInternal, so the two methods must stay in step. Changes to damage or chances are not made
 * in the listener itself but handed to the signal's collector as a step.
 */
#include "game/battles/statuseffects/ConsumableStatusEffects.h"

#include "engine/object/Enum.h"
#include "engine/object/Random.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/HeldWeapons.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/Damage.h"
#include "game/character/ModificationType.h"
#include "game/character/PuppetTransform.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/items/HandHeldMechanicType.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

namespace Battles::StatusEffects::ConsumableStatusEffects {

using ::Character::CharacterStat, ::Character::Damage, ::Character::ModificationType;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::Formulas;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
using Modifications = CharacterStatStatusEffect::Modifications;

static std::string Describe(const char* effect) {
    return LocalizationHelper::GetLocalizedString(std::string("StatusEffects/Description/") + effect);
}
static Engine::Vector3 Above(const Who& character) { return character->GetTransform(::Character::PuppetTransform::Above)->Position(); }

// --- what grows with each further one ---

static Modifications ForAllOf(std::initializer_list<CharacterStat> stats, float value) {
    // Each stat gets the same value, which Share relies on when it reads only the first entry.
    Modifications modifications;
    for (const CharacterStat stat : stats) modifications.emplace_back(stat, ModificationType::Percentage, value);
    return modifications;
}

void StackingStatStatusEffect::IncreaseStack() {
    // The count must rise before UpdateStats, since stats asked for again are multiplied by it.
    ++_stack;
    UpdateStats();
    UpdateUI();
}

std::optional<::Character::CharacterStatModification> StackingStatStatusEffect::GetCharacterStatModification(CharacterStat stat) const {
    auto modification = CharacterStatStatusEffect::GetCharacterStatModification(stat);
    // Scales only the copy that is handed out; the stored list stays at the value of one stack.
    // With -0.15 stored and three stacks the answer is -0.45, and a stat that isn't listed stays
    // without an answer.
    if (modification) modification->Value *= static_cast<float>(_stack);
    return modification;
}

// Without its sign, so that a decrease also reads as a positive share: -0.15 with two stacks gives
// 0.3, which the description shows as 30. The list must not be empty.
float StackingStatStatusEffect::Share() const { return std::abs(CharacterStatModifications().front().Value) * static_cast<float>(_stack); }

std::string StackingStatStatusEffect::StatusEffectName() const { return _consumable->Name(); }
std::string StackingStatStatusEffect::StatusEffectDescription() const {
    // The key is built from the enumerator's name, so whoever renames an id must rename the key of
    // its text as well.
    return LocalizationHelper::GetLocalizedString(
        "StatusEffects/Description/" + std::string(Engine::EnumName(StatusEffectId())), Share() * 100);
}
std::string StackingStatStatusEffect::StatusEffectIconText() const {
    return ::Util::ExtensionMethods::StringExtensions::AddColorTag(std::to_string(_stack), Engine::Color(0, 1, 1, 1));
}

WatchersEyeStatusEffect::WatchersEyeStatusEffect(Who source, Who target, Consumable consumable)
    : StackingStatStatusEffect(source, target, std::move(consumable), StatusEffects::StatusEffectId::WatchersEye,
          StatusEffects::StatusEffectType::Negative,
          ForAllOf({CharacterStat::SlashingResistance, CharacterStat::PiercingResistance, CharacterStat::BluntResistance,
                       CharacterStat::ArcaneResistance, CharacterStat::HolyResistance, CharacterStat::DarkResistance},
              -ResistancesDecreasePerStack)) {}

MoonfangCandyStatusEffect::MoonfangCandyStatusEffect(Who source, Who target, Consumable consumable)
    : StackingStatStatusEffect(source, target, std::move(consumable), StatusEffects::StatusEffectId::MoonfangCandy,
          StatusEffects::StatusEffectType::Positive,
          ForAllOf({CharacterStat::SlashingDamage, CharacterStat::PiercingDamage, CharacterStat::BluntDamage, CharacterStat::ArcaneDamage,
                       CharacterStat::HolyDamage, CharacterStat::DarkDamage},
              DamageIncreasePerStack)) {}

void MoonfangCandyStatusEffect::SetupInternal() {
    StackingStatStatusEffect::SetupInternal();
    Signals::Get<::Core::Signals::OnCharacterTakeDamage>().AddListener(
        Engine::Bind<&MoonfangCandyStatusEffect::OnCharacterTakeDamage>(this));
}
void MoonfangCandyStatusEffect::CleanUpInternal() {
    // Must name the same method and object as the AddListener call in SetupInternal, or the
    // listener stays behind.
    Signals::Get<::Core::Signals::OnCharacterTakeDamage>().RemoveListener(
        Engine::Bind<&MoonfangCandyStatusEffect::OnCharacterTakeDamage>(this));
    StackingStatStatusEffect::CleanUpInternal();
}
void MoonfangCandyStatusEffect::OnCharacterTakeDamage(
    Damage damage, ::Core::Signals::Collector<::Util::PriorityDelegate<::Core::Signals::ModifyDamageFunc>> collect) {
    // The signal also tells of damage to others; only for damage to the carrier is a step added.
    if (damage.Target == StatusEffectTarget()) collect({0, ::Util::Step<&MoonfangCandyStatusEffect::ModifyDamage>(this)});
}
Damage MoonfangCandyStatusEffect::ModifyDamage(Damage original, Damage current) {
    // Reckoned from the original value and added to the current one, so it doesn't compound with
    // what other steps did. With two stacks the share is 0.5: an original 40 that another step has
    // brought down to 30 becomes 30 + 20 = 50.
    current.Value += RoundToInt(Share() * static_cast<float>(original.Value));
    return current;
}

// --- the apple ---

CursedCandyAppleStatusEffect::CursedCandyAppleStatusEffect(
    Who source, Who target, Consumable consumable, StatusEffects::StatusEffectType type, int turns)
    : CharacterStatStatusEffect(source, target, StatusEffects::StatusEffectId::CursedCandyApple, type,
          {{CharacterStat::MaxHealth, ModificationType::Multiplicative, type == StatusEffects::StatusEffectType::Positive ? 2.0f : 0.5f}},
          turns),
      _consumable(std::move(consumable)) {}

std::string CursedCandyAppleStatusEffect::StatusEffectName() const { return _consumable->Name(); }
std::string CursedCandyAppleStatusEffect::StatusEffectDescription() const {
    return Describe(IsGood() ? "CursedCandyApplePositive" : "CursedCandyAppleNegative");
}

// Never below 1, so halving alone can't bring anyone to 0: 80 becomes 40, and 1 stays 1.
static int Half(int health) { return std::max(RoundToInt(static_cast<float>(health) * 0.5f), 1); }

// He keeps his share of health. The maximum changes first: the other way round he would look wounded for a moment, and wake all that waits
// for that.
void CursedCandyAppleStatusEffect::SetupInternal() {
    // Taken before the base class changes the maximum, because both the new health and the number
    // shown are reckoned from it. From 60 the good apple leads to 120, the bad one to 30.
    const int before = StatusEffectTarget()->Health();
    CharacterStatStatusEffect::SetupInternal();
    StatusEffectTarget()->SetHealth(IsGood() ? before * 2 : Half(before));
    ShowChange(before);
}

void CursedCandyAppleStatusEffect::CleanUpInternal() {
    const Who target = StatusEffectTarget();
    // A carrier that is gone counts as having no health, so one test further down covers both
    // cases.
    const int before = target ? target->Health() : 0;
    CharacterStatStatusEffect::CleanUpInternal();
    // Without this return a fallen carrier of the good apple would get up again with 1 health,
    // since Half never gives 0.
    if (before == 0) return;
    // Comes off the carrier before the health is set back, so that the new health is set when the
    // apple is no longer among his effects.
    target->RemoveStatusEffect(Engine::SharedFromThis(this));
    // The reverse of the setup: the good apple's 120 goes back to 60, the bad one's 30 to 60.
    target->SetHealth(IsGood() ? Half(before) : before * 2);
    ShowChange(before);
}

void CursedCandyAppleStatusEffect::ShowChange(int healthBefore) const {
    const Who target = StatusEffectTarget();
    // Measured from the health he really has now, not from the factor, so the number agrees with
    // what SetHealth left. No change shows no number, as when 1 is halved and stays 1.
    const auto change = static_cast<float>(target->Health() - healthBefore);
    if (change > 0) DamageNumbersManager::DoHealNumber(change, Above(target));
    if (change < 0)
        DamageNumbersManager::DoDamageNumber(
            change, DamageType::None, ::Util::DamageEffectiveness::Neutral, 0, HandHeldMechanicType::None, false, Above(target));
}

// --- the potion ---

std::string PrismaticPotionStatusEffect::StatusEffectName() const { return _consumable->Name(); }
std::string PrismaticPotionStatusEffect::StatusEffectDescription() const {
    return LocalizationHelper::GetLocalizedString("StatusEffects/Description/PrismaticPotion", _weaponDamagePercent * 100);
}

void PrismaticPotionStatusEffect::ShowParticles(bool isOn) const {
    for (const HeldInHand hand : {HeldInHand::Left, HeldInHand::Right})
        if (StatusEffectTarget()->GetHandHeld(hand, true))
            ForEachVisualOfWeapon(StatusEffectTarget(), hand, [isOn](const auto& weapon) {
                if (isOn) weapon->EnablePrismaticPotionParticles();
                else weapon->DisablePrismaticPotionParticles();
            });
}

void PrismaticPotionStatusEffect::SetupInternal() {
    StatusEffect::SetupInternal();
    ShowParticles(true);
    Signals::Get<::Core::Signals::OnCharacterTookDamage>().AddListener(
        Engine::Bind<&PrismaticPotionStatusEffect::OnCharacterTookDamage>(this));
}
void PrismaticPotionStatusEffect::CleanUpInternal() {
    Signals::Get<::Core::Signals::OnCharacterTookDamage>().RemoveListener(
        Engine::Bind<&PrismaticPotionStatusEffect::OnCharacterTookDamage>(this));
    // The carrier may be gone by now, while the listener has to be removed in either case.
    if (StatusEffectTarget()) ShowParticles(false);
    StatusEffect::CleanUpInternal();
}

void PrismaticPotionStatusEffect::OnCharacterTookDamage(Damage damage) {
    // The carrier of the effect is the one who strikes here, so the effect's target is the
    // damage's source.
    const Who source = StatusEffectTarget();
    const auto& weapon = damage.AttackResult.weapon;
    // Lets through only the carrier's direct weapon blows against someone else. The extra damage
    // below is dealt as Status damage, so it fails this test and can't set off another round of
    // itself.
    if (damage.Source != source || damage.Target == source || !damage.Target || !weapon ||
        damage.DamageSourceType != ::Character::DamageSourceType::Direct)
        return;
    DamageType type;
    int value;
    {
        // Lives only to the closing brace, so the rolls for colour and damage fall within it, but
        // nothing that TakeDamage sets off does.
        const BattleRandom::Scope random;
        constexpr DamageType colours[] = {DamageType::Arcane, DamageType::Dark, DamageType::Holy};
        type = colours[Engine::Random::Range(0, 3)];
        const auto [min, max] = Formulas::GetCharacterAttackDamageRangeWithHandHeld(source, weapon.Get(), 0, 0, _weaponDamagePercent, type);
        // The upper end of Range is left out, just as 0 to 3 above picks the indices 0, 1 and 2.
        // With a range of 4 to 6, the + 1 is what lets a 6 come up.
        const int base = Engine::Random::Range(min, max + 1);
        // At least 1, however much armour and resistance take away. It rolls for no critical hit
        // of its own but takes over that of the blow.
        value = std::max(1,
            RoundToInt(Formulas::GetDamageWithArmorAndResistances(
                source, damage.Target, static_cast<float>(base), type, damage.AttackResult.isCrit, false, true)));
    }
    const Damage taken = damage.Target->TakeDamage(Damage(::Character::DamageSourceType::Status, type, value, source, damage.Target));
    // Shows what TakeDamage reports as taken, which need not be the value rolled.
    DamageNumbersManager::DoDamageNumber(static_cast<float>(taken.Value), type,
        Formulas::GetDamageEffectivenessFromResistance(damage.Target->GetCharacterStat(DamageTypeExtensions::GetResistanceStat(type))), 0,
        HandHeldMechanicType::None, damage.AttackResult.isCrit, Above(damage.Target));
}

// --- the finger ---

std::string WitchFingerStatusEffect::StatusEffectName() const { return _consumable->Name(); }
std::string WitchFingerStatusEffect::StatusEffectDescription() const { return Describe("WitchFinger"); }

void WitchFingerStatusEffect::SetupInternal() {
    StatusEffect::SetupInternal();
    // One listener serves both signals, since dodge and block chances are changed by the same kind
    // of function.
    Signals::Get<::Core::Signals::OnModifyDodgeChance>().AddListener(Engine::Bind<&WitchFingerStatusEffect::OnModifyChance>(this));
    Signals::Get<::Core::Signals::OnModifyBlockChance>().AddListener(Engine::Bind<&WitchFingerStatusEffect::OnModifyChance>(this));
    // Comes after the listeners are in place, so a dodge chance summed up anew passes through
    // them. A value cached earlier would still be the full one.
    DropCachedDodgeChance();
}
void WitchFingerStatusEffect::CleanUpInternal() {
    Signals::Get<::Core::Signals::OnModifyDodgeChance>().RemoveListener(Engine::Bind<&WitchFingerStatusEffect::OnModifyChance>(this));
    Signals::Get<::Core::Signals::OnModifyBlockChance>().RemoveListener(Engine::Bind<&WitchFingerStatusEffect::OnModifyChance>(this));
    // Dropped only once the listeners are gone; a sum made before that would be halved and could
    // stay cached after the effect has ended.
    DropCachedDodgeChance();
    StatusEffect::CleanUpInternal();
}

// The signal doesn't say here whose chance is asked for, so the step is always added and
// ModifyChance sorts out whom it concerns.
void WitchFingerStatusEffect::OnModifyChance(Collect collect) { collect({0, ::Util::Step<&WitchFingerStatusEffect::ModifyChance>(this)}); }
float WitchFingerStatusEffect::ModifyChance(Who, Who target, float, float current) {
    // Halves the current value, not the original, so it builds on earlier steps: 0.4 that was
    // already brought to 0.3 becomes 0.15.
    return target == StatusEffectTarget() ? current * 0.5f : current;
}

// A share of the block chance is part of it. Both players of a duel must see the same one.
void WitchFingerStatusEffect::DropCachedDodgeChance() const {
    if (const Who target = StatusEffectTarget()) target->ClearCachedCharacterStatModifications(CharacterStat::DodgeChance);
}

}
