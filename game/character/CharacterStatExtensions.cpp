/*
 * Answers questions about a stat that don't depend on who has it: whether it reads as percent,
 * what bounds it has, what it starts at and which texts name it. Bounds and percent flag come from
 * one constant table, searched by enum value. Starting values are read from a freshly made
 * CharacterStats, so that class's initializers stay their one source. Texts are looked up under
 * keys that end in the enum's number.
 */
#include "game/character/CharacterStatExtensions.h"

#include "engine/object/Error.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStats.h"
#include "game/core/LocalizationHelper.h"
#include "game/items/HandHeldMechanicType.h"

namespace Character::CharacterStatExtensions {

using ::Localization::LocalizationHelper;

namespace {

constexpr float Max = std::numeric_limits<float>::max();

struct Row {
    CharacterStat Stat;
    bool IsPercentage;
    float Lowest, Highest;
};

using enum CharacterStat;
constexpr Row Rows[] = {
    {None, false, 0, 0},
    {Health, false, 0, Max},
    {CharacterStat::MaxHealth, false, 0, Max},
    {Focus, false, 0, Max},
    {MaxFocus, false, 0, Max},
    {ReservedFocus, false, 0, Max},
    {CritChance, true, 0, 1},
    {Armor, false, 0, Max},
    {SlashingResistance, true, -Max, Max},
    {PiercingResistance, true, -Max, Max},
    {BluntResistance, true, -Max, Max},
    {ArcaneResistance, true, -Max, Max},
    {DarkResistance, true, -Max, Max},
    {HolyResistance, true, -Max, Max},
    {DodgeChance, true, 0, 0.75f},
    {CharacterStat::Experience, false, 0, Max},
    {PrimaryCurrency, false, 0, Max},
    {PremiumCurrency, false, 0, Max},
    {FocusRegen, false, 0, Max},
    {BloodStone, false, 0, Max},
    {SlashingDamage, true, -Max, Max},
    {PiercingDamage, true, -Max, Max},
    {BluntDamage, true, -Max, Max},
    {ArcaneDamage, true, -Max, Max},
    {DarkDamage, true, -Max, Max},
    {HolyDamage, true, -Max, Max},
    {CritDamage, true, 0, Max},
    {ExperienceBonus, true, 0, Max},
    {GoldBonus, true, 0, Max},
    {BlockChanceModifier, true, 0, Max},
    {WeaponDamageModifier, true, 0, Max},
    {HumanoidDamage, true, -Max, Max},
    {SpectreDamage, true, -Max, Max},
    {BeastDamage, true, -Max, Max},
    {VampireDamage, true, -Max, Max},
    {Essence, false, 0, Max},
    {Bleed, false, 0, Max},
    {Stun, false, 0, Max},
    {Penetrate, false, 0, Max},
    {Poison, false, 0, Max},
    {Rend, false, 0, Max},
    {Weaken, false, 0, Max},
};

// Searches by value because the enum has gaps, such as 37 to 49, so a stat can't serve as an
// index. A new stat needs a row in the table, or its lookup throws.
const Row& RowOf(CharacterStat stat) {
    for (const Row& row : Rows)
        if (row.Stat == stat) return row;
    throw Engine::OutOfRangeError("characterStat", static_cast<long long>(stat));
}

// The key carries the number, not the name: for CritChance it ends in 7. Renumbering the enum
// would detach the texts.
std::string Entry(const char* prefix, CharacterStat stat) { return prefix + std::to_string(static_cast<int>(stat)); }

}

bool IsPercentage(CharacterStat stat) { return RowOf(stat).IsPercentage; }
std::pair<float, float> GetValidRange(CharacterStat stat) { return {RowOf(stat).Lowest, RowOf(stat).Highest}; }
// RowOf is asked first so that an unknown number throws. Buildups get 0 without asking the fresh
// stats, whose GetValue throws for them.
float GetDefaultValue(CharacterStat stat) {
    static const CharacterStats fresh;
    return RowOf(stat).Stat < Bleed ? fresh.GetValue(stat) : 0;
}

bool IsBuildup(CharacterStat stat) { return stat >= Bleed && stat <= Weaken; }
// The fills follow each other in the order of the mechanics.
HandHeldMechanicType GetHandHeldMechanicType(CharacterStat stat) {
    // Bleed is 50, so 49 is taken off: Bleed becomes 1 and Weaken, at 55, becomes 6. Reordering
    // either enum would break the pairing.
    constexpr int BeforeFirst = static_cast<int>(Bleed) - 1;
    return IsBuildup(stat) ? static_cast<HandHeldMechanicType>(static_cast<int>(stat) - BeforeFirst) : HandHeldMechanicType::None;
}

std::string GetLocalizedName(CharacterStat stat) {
    return LocalizationHelper::GetLocalizedString(stat == None ? "None" : Entry("CharacterStat/Name/", stat));
}
std::string GetLocalizedShortHand(CharacterStat stat) {
    return LocalizationHelper::TryGetLocalizedString(Entry("CharacterStat/ShortHand/", stat)).value_or("");
}
std::optional<std::string> GetLocalizedDescription(CharacterStat stat) {
    return LocalizationHelper::TryGetLocalizedString(Entry("CharacterStat/Description/", stat));
}

}
