#include "game/character/CharacterStatExtensions.h"

#include "engine/object/Error.h"
#include "game/character/CharacterStat.h"
#include "game/core/LocalizationHelper.h"
#include "game/items/HandHeldMechanicType.h"

namespace Character::CharacterStatExtensions {

using ::Localization::LocalizationHelper;

namespace {

constexpr float Max = std::numeric_limits<float>::max();

struct Row {
    CharacterStat Stat;
    bool IsPercentage;
    float Lowest, Highest, Default;
};

using enum CharacterStat;
constexpr Row Rows[] = {
    {None, false, 0, 0, 0},
    {Health, false, 0, Max, 100},
    {CharacterStat::MaxHealth, false, 0, Max, 100},
    {Focus, false, 0, Max, 60},
    {MaxFocus, false, 0, Max, 60},
    {ReservedFocus, false, 0, Max, 0},
    {CritChance, true, 0, 1, 0.1f},
    {Armor, false, 0, Max, 0},
    {SlashingResistance, true, -Max, Max, 0},
    {PiercingResistance, true, -Max, Max, 0},
    {BluntResistance, true, -Max, Max, 0},
    {ArcaneResistance, true, -Max, Max, 0},
    {DarkResistance, true, -Max, Max, 0},
    {HolyResistance, true, -Max, Max, 0},
    {DodgeChance, true, 0, 0.75f, 0.05f},
    {CharacterStat::Experience, false, 0, Max, 20},
    {PrimaryCurrency, false, 0, Max, 20},
    {PremiumCurrency, false, 0, Max, 0},
    {FocusRegen, false, 0, Max, 0},
    {BloodStone, false, 0, Max, 0},
    {SlashingDamage, true, -Max, Max, 0},
    {PiercingDamage, true, -Max, Max, 0},
    {BluntDamage, true, -Max, Max, 0},
    {ArcaneDamage, true, -Max, Max, 0},
    {DarkDamage, true, -Max, Max, 0},
    {HolyDamage, true, -Max, Max, 0},
    {CritDamage, true, 0, Max, 0.5f},
    {ExperienceBonus, true, 0, Max, 0},
    {GoldBonus, true, 0, Max, 0},
    {BlockChanceModifier, true, 0, Max, 1},
    {WeaponDamageModifier, true, 0, Max, 1},
    {HumanoidDamage, true, -Max, Max, 0},
    {SpectreDamage, true, -Max, Max, 0},
    {BeastDamage, true, -Max, Max, 0},
    {VampireDamage, true, -Max, Max, 0},
    {Essence, false, 0, Max, 0},
    {Bleed, false, 0, Max, 0},
    {Stun, false, 0, Max, 0},
    {Penetrate, false, 0, Max, 0},
    {Poison, false, 0, Max, 0},
    {Rend, false, 0, Max, 0},
    {Weaken, false, 0, Max, 0},
};

const Row& RowOf(CharacterStat stat) {
    for (const Row& row : Rows)
        if (row.Stat == stat) return row;
    throw Engine::OutOfRangeError("characterStat", static_cast<long long>(stat));
}

std::string Entry(const char* prefix, CharacterStat stat) { return prefix + std::to_string(static_cast<int>(stat)); }

}

bool IsPercentage(CharacterStat stat) { return RowOf(stat).IsPercentage; }
std::pair<float, float> GetValidRange(CharacterStat stat) { return {RowOf(stat).Lowest, RowOf(stat).Highest}; }
float GetDefaultValue(CharacterStat stat) { return RowOf(stat).Default; }

HandHeldMechanicType GetHandHeldMechanicType(CharacterStat stat) {
    return stat >= Bleed && stat <= Weaken ? static_cast<HandHeldMechanicType>(static_cast<int>(stat) - 49) : HandHeldMechanicType::None;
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
