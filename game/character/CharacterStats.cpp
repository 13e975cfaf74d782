/*
 * Keeps a character's base numbers and gives access to them by enum value. A constant table of
 * member pointers links each stored stat to its field, either an int or a float, and reading and
 * writing both go through it. Writes to whole numbers end in SetWholeValue, which holds health and
 * focus to their maxima; the rest are clamped in SetValue. Buildups have no field here, so both
 * paths reject them before the table is asked. The description texts at the end use no stored
 * numbers.
 */
#include "game/character/CharacterStats.h"

#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

#include <algorithm>

REFLECT(Character::CharacterStats)
    FIELD(_health)
    FIELD(_maxHealth)
    FIELD(_focus)
    FIELD(_maxFocus)
    FIELD(_focusRegen)
    FIELD(_reservedFocus)
    FIELD(_experience)
    FIELD(_experienceBonus)
    FIELD(_primaryCurrency)
    FIELD(_premiumCurrency)
    FIELD(_bloodStone)
    FIELD(_essence)
    FIELD(_goldBonus)
    FIELD(_critChance)
    FIELD(_critDamage)
    FIELD(_dodgeChance)
    FIELD(_blockChanceModifier)
    FIELD(_weaponDamageModifier)
    FIELD(_armor)
    FIELD(_slashingResistance)
    FIELD(_piercingResistance)
    FIELD(_bluntResistance)
    FIELD(_arcaneResistance)
    FIELD(_darkResistance)
    FIELD(_holyResistance)
    FIELD(_slashingDamage)
    FIELD(_piercingDamage)
    FIELD(_bluntDamage)
    FIELD(_arcaneDamage)
    FIELD(_darkDamage)
    FIELD(_holyDamage)
    FIELD(_humanoidDamage)
    FIELD(_spectreDamage)
    FIELD(_beastDamage)
    FIELD(_vampireDamage)
END

namespace Character {

using CharacterStatExtensions::IsBuildup;

using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

// Where a stat is kept: as a whole number, or as a part of one.
struct StoredStat {
    // In each table entry exactly one of the two pointers is set, and the code tells the kinds
    // apart by whether Whole is null.
    CharacterStat Stat;
    int CharacterStats::* Whole = nullptr;
    float CharacterStats::* Part = nullptr;

    // None for what isn't stored.
    static const StoredStat* Find(CharacterStat stat);
    // For callers that need a field: a stat without one throws here, while Find reports it with a
    // null pointer.
    static const StoredStat& Of(CharacterStat stat) {
        if (const StoredStat* stored = Find(stat)) return *stored;
        throw Engine::OutOfRangeError("characterStat", static_cast<long long>(stat));
    }
};

const StoredStat* StoredStat::Find(CharacterStat stat) {
    using enum CharacterStat;
    using S = CharacterStats;
    // An empty second entry leaves Whole null and marks a float. A new stored stat needs its line
    // here as well as its field, or GetValue and SetValue throw for it.
    static constexpr StoredStat Stats[] = {
        {Health, &S::_health},
        {MaxHealth, &S::_maxHealth},
        {Focus, &S::_focus},
        {MaxFocus, &S::_maxFocus},
        {ReservedFocus, &S::_reservedFocus},
        {CritChance, {}, &S::_critChance},
        {Armor, {}, &S::_armor},
        {SlashingResistance, {}, &S::_slashingResistance},
        {PiercingResistance, {}, &S::_piercingResistance},
        {BluntResistance, {}, &S::_bluntResistance},
        {ArcaneResistance, {}, &S::_arcaneResistance},
        {DarkResistance, {}, &S::_darkResistance},
        {HolyResistance, {}, &S::_holyResistance},
        {DodgeChance, {}, &S::_dodgeChance},
        {CharacterStat::Experience, &S::_experience},
        {PrimaryCurrency, &S::_primaryCurrency},
        {PremiumCurrency, &S::_premiumCurrency},
        {FocusRegen, &S::_focusRegen},
        {BloodStone, &S::_bloodStone},
        {SlashingDamage, {}, &S::_slashingDamage},
        {PiercingDamage, {}, &S::_piercingDamage},
        {BluntDamage, {}, &S::_bluntDamage},
        {ArcaneDamage, {}, &S::_arcaneDamage},
        {DarkDamage, {}, &S::_darkDamage},
        {HolyDamage, {}, &S::_holyDamage},
        {CritDamage, {}, &S::_critDamage},
        {ExperienceBonus, {}, &S::_experienceBonus},
        {GoldBonus, {}, &S::_goldBonus},
        {BlockChanceModifier, {}, &S::_blockChanceModifier},
        {WeaponDamageModifier, {}, &S::_weaponDamageModifier},
        {HumanoidDamage, {}, &S::_humanoidDamage},
        {SpectreDamage, {}, &S::_spectreDamage},
        {BeastDamage, {}, &S::_beastDamage},
        {VampireDamage, {}, &S::_vampireDamage},
        {Essence, &S::_essence},
    };
    for (const StoredStat& stored : Stats)
        if (stored.Stat == stat) return &stored;
    return nullptr;
}

// None reads as 0, so callers may pass it without a check. The buildup test comes before the table
// lookup to give its own message instead of an out-of-range error.
float CharacterStats::GetValue(CharacterStat stat) const {
    if (stat == CharacterStat::None) return 0;
    if (IsBuildup(stat))
        throw Engine::InvalidOperationError(
            "Don't get the value of a HandHeldMechanicType directly from CharacterStats. Use the appropriate method on Character instead.");
    const StoredStat& stored = StoredStat::Of(stat);
    // The conversion to float is exact up to 16,777,216; a purse of 16,777,217 would come back one
    // smaller. GetWholeValue avoids this.
    return stored.Whole ? static_cast<float>(this->*stored.Whole) : this->*stored.Part;
}

// Writing None does nothing. The getter matters just for health, focus and reserved focus, whose
// upper limit may come from outside the stored numbers.
void CharacterStats::SetValue(CharacterStat stat, float value, const std::function<float(CharacterStat)>& getCharacterStat) {
    if (stat == CharacterStat::None) return;
    if (IsBuildup(stat)) throw Engine::InvalidOperationError("Can't set the value of a HandHeldMechanicType directly from CharacterStats.");
    const StoredStat& stored = StoredStat::Of(stat);
    if (stored.Whole) return SetWholeValue(stat, RoundToInt(value), getCharacterStat);
    const bool isResistance = stat >= CharacterStat::SlashingResistance && stat <= CharacterStat::HolyResistance;
    // Resistances may go below zero, which makes them a vulnerability, but stop at 1. The other
    // floats stop at 0 and have no ceiling here: a crit chance of 1.4 is stored as 1.4, although
    // GetValidRange ends at 1.
    this->*stored.Part = isResistance ? std::min(value, 1.0f) : std::max(value, 0.0f);
}

// --- whole numbers ---

bool CharacterStats::IsWhole(CharacterStat stat) {
    // Uses Find rather than Of, so None, buildups and unknown numbers give false instead of an
    // error.
    const StoredStat* stored = StoredStat::Find(stat);
    return stored && stored->Whole;
}

// Call it just for stats for which IsWhole is true: the others have a null Whole pointer, which
// must not be followed.
int CharacterStats::GetWholeValue(CharacterStat stat) const { return this->*StoredStat::Of(stat).Whole; }

// Changes the one field it is asked for. Lowering MaxHealth therefore leaves a higher health
// standing until health itself is set again.
void CharacterStats::SetWholeValue(CharacterStat stat, int value, const std::function<float(CharacterStat)>& getCharacterStat) {
    const auto highest = [&]() -> int {
        // With a getter, the limit is the maximum the caller reports; without one, it is the
        // stored maximum. If 100 is stored and the getter says 120, health can rise to 120.
        const auto effective = [&](CharacterStat maximum) {
            return getCharacterStat ? RoundToInt(getCharacterStat(maximum)) : RoundToInt(GetValue(maximum));
        };
        if (stat == CharacterStat::Health) return effective(CharacterStat::MaxHealth);
        if (stat == CharacterStat::Focus || stat == CharacterStat::ReservedFocus) return effective(CharacterStat::MaxFocus);
        return std::numeric_limits<int>::max();
    };
    // The lower bound is applied last, so even a negative maximum yields 0 and no whole number is
    // ever stored below zero.
    this->*StoredStat::Of(stat).Whole = std::max(std::min(value, highest()), 0);
}

// Passes no getter, so health and focus are limited by the stored maxima.
void CharacterStats::ResetToDefault(CharacterStat stat) { SetValue(stat, CharacterStatExtensions::GetDefaultValue(stat)); }

// With a stored maximum of 50, the first round sets health to 50 and then the maximum to 100; the
// second brings health to 100. Buildups are skipped because SetValue throws for them.
void CharacterStats::ResetAllToDefault() {
    // Twice: health and focus are held against maxima that come after them.
    for (int round = 0; round < 2; ++round)
        for (const auto& member : Engine::EnumTypeOf<CharacterStat>().Members())
            if (const auto stat = static_cast<CharacterStat>(member.Value); stat != CharacterStat::None && !IsBuildup(stat))
                ResetToDefault(stat);
}

// --- texts ---

static std::string Description(const char* name) { return std::string("CharacterStat/Description/") + name; }

// The numbers in these keys are enum values written by hand: 8 is Armor, 30 BlockChanceModifier,
// 15 DodgeChance and 7 CritChance. They must follow if the enum is renumbered.
std::optional<std::string> CharacterStats::GetArmorDescription(int armor) {
    return LocalizationHelper::TryGetLocalizedString(Description("8"), armor, 20);
}
std::optional<std::string> CharacterStats::GetBlockDescription(float blockChance) {
    return LocalizationHelper::TryGetLocalizedString(Description("30"), blockChance * 100);
}
std::optional<std::string> CharacterStats::GetDodgeDescription(float dodgeChance) {
    return LocalizationHelper::TryGetLocalizedString(Description("15"), dodgeChance * 100);
}
// The crit chance comes from the caller, but the damage is that of the current player. The
// modifier is a factor, so 1 is taken off to leave the extra part: 1.5 is shown as 50.
std::optional<std::string> CharacterStats::GetCritChanceDescription(float critChance) {
    const float extraDamage = ::Util::Formulas::GetCritDamageModifier(Player::Current(), {}) - 1;
    return LocalizationHelper::TryGetLocalizedString(Description("7"), critChance * 100, extraDamage * 100);
}
// The order of the arguments matters to the text: first the dodge modifier, then the block chance
// it was worked out from, both times 100.
std::optional<std::string> CharacterStats::GetDodgeModifierBasedOnBlockChanceDescription(float blockChance) {
    return LocalizationHelper::TryGetLocalizedString(
        Description("DodgeBlockModifier"), ::Util::Formulas::GetDodgeModifierBasedOnBlockChance(blockChance) * 100, blockChance * 100);
}

}
