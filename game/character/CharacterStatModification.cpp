/*
 * Turns one change to a stat into text for the player. For the value and comparison strings, a
 * shared step decides whether the change reads as percent and another rounds it, so both show the
 * same figure. ToString goes its own way and formats the value without that rounding step.
 */
#include "game/character/CharacterStatModification.h"

#include "engine/object/Reflect.h"
#include "engine/object/Format.h"
#include "engine/text/Culture.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/FormatComparisonValue.h"
#include "game/character/ModificationType.h"
#include "game/util/FloatExtensions.h"

REFLECT(Character::CharacterStatModification)
    FIELD(CharacterStat)
    FIELD(ModificationType)
    FIELD(Value)
END

namespace Character {

using ::Util::ExtensionMethods::FloatExtensions::Round;

// A change that isn't additive is a share even on a plain stat such as MaxHealth; an additive one
// is percent just where the stat itself is.
static bool ShowsPercent(const CharacterStatModification& modification) {
    return modification.ModificationType != ModificationType::Additive || CharacterStatExtensions::IsPercentage(modification.CharacterStat);
}

// As the player reads it. Small shares keep a decimal, judged by the value before it becomes percent.
static float ShownValue(const CharacterStatModification& modification) {
    if (!ShowsPercent(modification)) return Round(modification.Value);
    const auto stat = modification.CharacterStat;
    // 0.125 shows as 12.5 and 0.25 as 25, while crit and dodge chance keep the decimal at any
    // size.
    const bool hasDecimal = std::abs(modification.Value) < 0.2f || stat == CharacterStat::CritChance || stat == CharacterStat::DodgeChance;
    return Round(modification.Value * 100, hasDecimal ? 1 : 0);
}

static std::string ValueText(const CharacterStatModification& modification) {
    return Engine::FormatNumber(ShownValue(modification), "+0.#;-0.#;0") + (ShowsPercent(modification) ? "%" : "");
}

static std::string ShortHand(const CharacterStatModification& modification, bool isWanted) {
    const std::string shortHand = isWanted ? CharacterStatExtensions::GetLocalizedShortHand(modification.CharacterStat) : "";
    return shortHand.empty() ? "" : " " + shortHand;
}

std::string CharacterStatModification::ToString() const {
    const std::string name = CharacterStatExtensions::GetLocalizedName(CharacterStat) + ": ";
    // A factor is written without a plus: 1.5 reads 150%.
    if (ModificationType == ::Character::ModificationType::Multiplicative) return name + Engine::ToText(Value * 100) + "%";
    const bool isPercentage = ShowsPercent(*this);
    return name + Engine::FormatNumber(isPercentage ? Value * 100 : Value, "+#;-#;0") + (isPercentage ? "%" : "");
}

std::string CharacterStatModification::GetValueString(bool withShortHand) const {
    return ValueText(*this) + ShortHand(*this, withShortHand);
}

std::string CharacterStatModification::GetComparisonValueString(const CharacterStatModification& other, bool withShortHand) const {
    // Compares the shown figures, so that the bracket agrees with what the player can subtract:
    // 12.5 against 10 gives 2.5. Rounding again removes float residue. The percent sign follows
    // this modification alone, so the other should be of the same kind.
    const float difference = Round(ShownValue(*this) - ShownValue(other), 1);
    if (std::abs(difference) < 0.01f) return GetValueString(withShortHand);
    return ValueText(*this) + ShortHand(*this, withShortHand) + " (" + FormatComparisonValue(difference, ShowsPercent(*this)) + ")";
}

}
