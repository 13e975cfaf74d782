/*
 * Holds the fixed rules for kinds of characters: what archetypes and lineages change, what
 * level-up choices give, how movement forces become velocities and how experience becomes levels.
 * Archetypes and lineages are asked about one stat at a time and append matching changes to the
 * caller's list. Level-up choices and speeds are read from arrays indexed by enum value, so their
 * order is part of the rule. Levels come from a sorted table of totals and, beyond its end, from a
 * formula that has to agree in both directions.
 */
#include "game/character/CharacterTables.h"

#include "engine/object/Error.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/Gender.h"
#include "game/character/Lineage.h"
#include "game/character/ModificationType.h"
#include "game/character/MovementSpeed.h"
#include "game/core/LocalizationHelper.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Character {

using ::Localization::LocalizationHelper;
using namespace ::Util::ExtensionMethods::FloatExtensions;

namespace {

// Never returns, which lets the functions below end in this call after a switch without a return
// value.
template <class E>
[[noreturn]] void OutOfRange(const char* argument, E value) {
    throw Engine::OutOfRangeError(argument, static_cast<long long>(value));
}

// Builds text keys from the enum's number, so renumbering an enum would lead to other texts.
std::string Numbered(const char* prefix, auto value) { return prefix + std::to_string(static_cast<int>(value)); }

struct StatShare {
    CharacterStat Stat;
    float Value;
};

// Appends the shares that belong to the requested stat, each as a Percentage change, and leaves
// what is already in the list alone. A request for another stat adds nothing.
void Add(std::initializer_list<StatShare> shares, CharacterStat stat, std::vector<CharacterStatModification>& modifications) {
    for (const StatShare& share : shares)
        if (share.Stat == stat) modifications.emplace_back(stat, ModificationType::Percentage, share.Value);
}

}

// --- archetypes ---

std::string CharacterArchetypeExtensions::GetLocalizedName(CharacterArchetype characterArchetype) {
    // Called for its check alone: an unknown archetype throws here before a key is built from it.
    GetDamageStat(characterArchetype);
    return LocalizationHelper::GetLocalizedString(
        characterArchetype == CharacterArchetype::None ? "None" : Numbered("CharacterArchetype/", characterArchetype));
}

// Human and Humanoid share one stat. There is no default case, so an unknown value falls out of
// the switch and throws.
CharacterStat CharacterArchetypeExtensions::GetDamageStat(CharacterArchetype characterArchetype) {
    switch (characterArchetype) {
        case CharacterArchetype::None: return CharacterStat::None;
        case CharacterArchetype::Human:
        case CharacterArchetype::Humanoid: return CharacterStat::HumanoidDamage;
        case CharacterArchetype::Beast: return CharacterStat::BeastDamage;
        case CharacterArchetype::Spectre: return CharacterStat::SpectreDamage;
        case CharacterArchetype::Vampire: return CharacterStat::VampireDamage;
    }
    OutOfRange("characterArchetype", characterArchetype);
}

void CharacterArchetypeExtensions::AddCharacterStatModifications(
    CharacterArchetype characterArchetype, CharacterStat stat, std::vector<CharacterStatModification>& modifications) {
    switch (characterArchetype) {
        case CharacterArchetype::None:
        case CharacterArchetype::Beast: return;
        case CharacterArchetype::Human:
        case CharacterArchetype::Humanoid:
            // Asked for DarkResistance, this appends -0.5; asked for HolyResistance, it appends
            // 0.5.
            return Add({{CharacterStat::DarkResistance, -0.5f}, {CharacterStat::HolyResistance, 0.5f}}, stat, modifications);
        case CharacterArchetype::Spectre: return Add({{CharacterStat::DarkResistance, 0.5f}}, stat, modifications);
        case CharacterArchetype::Vampire:
            return Add({{CharacterStat::DarkResistance, 0.5f}, {CharacterStat::HolyResistance, -0.25f}}, stat, modifications);
    }
    OutOfRange("characterArchetype", characterArchetype);
}

bool CharacterArchetypeExtensions::IsImmuneTo(CharacterArchetype characterArchetype, ::Battles::StatusEffects::StatusEffectId) {
    GetDamageStat(characterArchetype);
    return false;
}

// --- lineages ---

std::string LineageExtensionMethods::GetLocalizedName(Lineage lineage) {
    return LocalizationHelper::GetLocalizedString(lineage == Lineage::None ? "None" : Numbered("Lineage/", lineage));
}
std::string LineageExtensionMethods::GetLocalizedDescription(Lineage lineage) {
    return lineage == Lineage::None ? "" : LocalizationHelper::GetLocalizedString(Numbered("Lineage/Description/", lineage));
}
std::string LineageExtensionMethods::GetLocalizedEffectString(Lineage lineage) {
    if (lineage == Lineage::None) return "";
    // Hands the text a whole percent, 8 for Radevizoz; rounding removes what the float product
    // leaves over. A lineage without such a text gives an empty string.
    return LocalizationHelper::TryGetLocalizedString(Numbered("Lineage/Effect/", lineage), RoundToInt(GetEffectValue(lineage) * 100))
        .value_or("");
}
// The one source for the strength of a lineage: both the shown effect and the applied change read
// it, so they can't drift apart.
float LineageExtensionMethods::GetEffectValue(Lineage lineage) {
    switch (lineage) {
        case Lineage::None:
        case Lineage::Leontari: return 0;
        case Lineage::Radevizoz: return 0.08f;
        case Lineage::Magistrav:
        case Lineage::Equides: return 0.05f;
        case Lineage::Ranjeni: return 0.02f;
    }
    OutOfRange("lineage", lineage);
}
void LineageExtensionMethods::AddLineageCharacterStatModifiers(
    Lineage lineage, CharacterStat stat, std::vector<CharacterStatModification>& modifications) {
    // Fetched before the switch because it throws for an unknown lineage; the switch itself has no
    // error at its end.
    const float value = GetEffectValue(lineage);
    switch (lineage) {
        case Lineage::None:
        case Lineage::Leontari: return;
        case Lineage::Radevizoz: return Add({{CharacterStat::GoldBonus, value}}, stat, modifications);
        case Lineage::Magistrav:
            // The value counts in full for each of the three damage kinds and isn't shared among
            // them: 0.05 on arcane, dark and holy.
            return Add({{CharacterStat::ArcaneDamage, value}, {CharacterStat::DarkDamage, value}, {CharacterStat::HolyDamage, value}}, stat,
                modifications);
        case Lineage::Ranjeni: return Add({{CharacterStat::DodgeChance, value}}, stat, modifications);
        case Lineage::Equides: return Add({{CharacterStat::ExperienceBonus, value}}, stat, modifications);
    }
}

// --- level-up choices ---

namespace CharacterLevelUpImprovementExtensionMethods {

// The rows stand in the order of the enum, starting at its value 1. New choices must keep that
// order.
static const auto& Row(CharacterLevelUpImprovement improvement) {
    constexpr int Unlimited = std::numeric_limits<int>::max();
    static constexpr struct {
        float Value;
        int MaxAmount;
        bool IsPercent;
    } Rows[] = {{20, Unlimited, false}, {2, Unlimited, false}, {3, Unlimited, false}, {0.1f, 10, true}, {0.1f, 10, true}, {4, 15, false},
        {0.02f, 2, true}, {0.05f, 2, true}, {1, 5, false}};
    // Value 1 maps to row 0 and value 9 to the last row; 0 becomes -1 and is rejected along with
    // anything above 9.
    const int index = static_cast<int>(improvement) - 1;
    if (index < 0 || index >= static_cast<int>(std::size(Rows))) OutOfRange("characterLevelUpImprovement", improvement);
    return Rows[index];
}

float GetValue(CharacterLevelUpImprovement characterLevelUpImprovement) { return Row(characterLevelUpImprovement).Value; }
int GetMaxAmount(CharacterLevelUpImprovement characterLevelUpImprovement) { return Row(characterLevelUpImprovement).MaxAmount; }
bool IsPercent(CharacterLevelUpImprovement characterLevelUpImprovement) { return Row(characterLevelUpImprovement).IsPercent; }

// Percent rows are stored as shares, so 0.1 is shown as +10% while a plain 20 is shown as +20.
// Without the value, the row isn't looked up and an unknown choice isn't rejected here.
std::string GetLocalizedTitle(CharacterLevelUpImprovement characterLevelUpImprovement, bool withValue) {
    const std::string title = LocalizationHelper::GetLocalizedString(Numbered("LevelUpImprovement/Title/", characterLevelUpImprovement));
    if (!withValue) return title;
    const auto& row = Row(characterLevelUpImprovement);
    return "+" + std::to_string(RoundToInt(row.IsPercent ? row.Value * 100 : row.Value)) + (row.IsPercent ? "%" : "") + " " + title;
}
std::string GetLocalizedDescription(CharacterLevelUpImprovement characterLevelUpImprovement) {
    return LocalizationHelper::GetLocalizedString(Numbered("LevelUpImprovement/Description/", characterLevelUpImprovement));
}

}

// These keys use names, so unlike the numbered ones they don't depend on the enum's values.
std::string GenderExtensions::GetLocalizedString(Gender gender) {
    switch (gender) {
        case Gender::Male: return LocalizationHelper::GetLocalizedString("Gender/Male");
        case Gender::Female: return LocalizationHelper::GetLocalizedString("Gender/Female");
        case Gender::Both: return LocalizationHelper::GetLocalizedString("Gender/Both");
    }
    OutOfRange("gender", gender);
}

// --- speeds ---

Engine::Vector2 MovementSpeedExtensions::GetForce(MovementSpeed movementSpeed) {
    // Indexed straight from 0, unlike the level-up rows. The same force goes into both axes,
    // leaving the direction to the caller.
    static constexpr float Forces[] = {2000, 6000, 10000, 14000, 30000, 90000};
    const int index = static_cast<int>(movementSpeed);
    if (index < 0 || index >= static_cast<int>(std::size(Forces))) OutOfRange("movementSpeed", movementSpeed);
    return {Forces[index], Forces[index]};
}
Engine::Vector2 MovementSpeedExtensions::GetVelocity(MovementSpeed movementSpeed) {
    // The factor is 1/7000, so a force of 14000 gives a velocity of about 2 on each axis.
    return GetForce(movementSpeed) * ForceToVelocityMultiplier;
}
float MovementSpeedExtensions::TranslateForceToVelocity(float force) { return force * ForceToVelocityMultiplier; }

// --- experience ---

static constexpr int LevelThresholds[] = {25, 100, 300, 550, 850, 1200, 1600, 2050, 2550, 3100, 3950, 4850, 5800, 6800, 7850, 9450, 11100,
    12800, 14550, 16350, 24050, 28400, 34775, 44151, 54128, 64094, 82043, 108967, 149353, 209932, 309932, 421043, 543265, 676598, 821042,
    976598, 1143265, 1321043, 1509932, 1709932, 1909932, 2143265, 2409932, 2709932, 3043265, 3409932, 3809932, 4243265, 4709932, 5209932};

// The table's length is the top regular level, at present 50. Adding a threshold raises it and
// also moves the point where the formula takes over.
int Experience::GetMaxLevel() { return static_cast<int>(std::size(LevelThresholds)); }

int Experience::GetLevelFromTotalExperience(int total, bool canGoPastMaxLevel) {
    // Counts the thresholds that are not above the total, which needs the table in ascending
    // order: 24 gives level 0, 25 gives 1 and 100 gives 2.
    const auto next = std::upper_bound(std::begin(LevelThresholds), std::end(LevelThresholds), total);
    const int level = static_cast<int>(next - std::begin(LevelThresholds));
    // Without permission to go past the table, larger totals stay at its last level.
    if (level < GetMaxLevel() || !canGoPastMaxLevel) return level;
    // Turns the growing cost of the levels past the table round.
    const double past = std::max(total - LevelThresholds[GetMaxLevel() - 1], 0);
    // Solves 125000n² + 625000n = past for n, the sum of the costs of n further levels. For 750000
    // past the table the root is 875000, which leaves 250000 and so one level. Doubles are needed
    // because the products don't fit an int. A changed cost constant must be carried into these
    // numbers by hand.
    return GetMaxLevel() + static_cast<int>(std::floor((std::sqrt(500000 * past + 625000.0 * 625000.0) - 625000) / 250000));
}

// The inverse of the level lookup. Level 0 and anything below begin at 0, and level 1 reads the
// table's first entry.
int Experience::GetCumulativeXpForLevel(int level) {
    if (level < 1) return 0;
    if (level <= GetMaxLevel()) return LevelThresholds[level - 1];
    const std::int64_t past = level - GetMaxLevel();
    constexpr std::int64_t Highest = std::numeric_limits<int>::max();
    if (past > 1000) return static_cast<int>(Highest);  // far beyond, and the product would overflow
    // The first level past the table costs 750000 and each further one 250000 more. Level 52 thus
    // begins at 5209932 + 1500000 + 250000 = 6959932. The 64-bit count keeps the products from
    // overflowing before the result is capped.
    const std::int64_t total =
        LevelThresholds[GetMaxLevel() - 1] + LevelCostPastTableBase * past + LevelCostPastTableGrowth * past * (past - 1) / 2;
    return static_cast<int>(std::min(total, Highest));
}

// The end is the start of the next level and doesn't belong to this one: level 1 gives 25 and 100.
// The largest int is not increased, since that would overflow.
std::pair<int, int> Experience::GetLevelTotalExperienceRange(int level) {
    return {GetCumulativeXpForLevel(level), GetCumulativeXpForLevel(level == std::numeric_limits<int>::max() ? level : level + 1)};
}
// Level 1 takes 75. Where both ends have reached the largest int, the result is 0, so callers that
// divide by it must expect that.
int Experience::GetLevelMaxExperience(int level) {
    const auto [start, end] = GetLevelTotalExperienceRange(level);
    return end - start;
}
// A total of 130 is level 2, which begins at 100, and gives 30. The flag changes the answer past
// the table: 5959932 gives 750000 when levels stop at 50 and 0 when level 51 counts.
int Experience::TranslateTotalExperienceToLevelExperience(int total, bool canGoPastMaxLevel) {
    return total - GetCumulativeXpForLevel(GetLevelFromTotalExperience(total, canGoPastMaxLevel));
}

}
