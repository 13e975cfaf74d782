/*
 * Turns the difference between two items into rich text with its sign and colour. The overloads
 * share the work: the one for int passes percentages on to the one for float, which passes plain
 * numbers back after rounding. Each finishes the case that the other hands over, so the calls
 * never go round in circles.
 */
#include "game/character/FormatComparisonValue.h"

#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "game/util/FloatExtensions.h"

namespace Character {

using namespace ::Util::ExtensionMethods::FloatExtensions;

std::string FormatComparisonValue(int value, bool isPercentage) {
    if (isPercentage) return FormatComparisonValue(static_cast<float>(value), true);
    // Without this line zero would fall into the red branch below. Otherwise 7 becomes a green +7
    // and -3 a red -3, whose minus comes from to_string.
    if (value == 0) return "+0";
    return value > 0 ? "<color=green>+" + std::to_string(value) + "</color>" : "<color=red>" + std::to_string(value) + "</color>";
}

std::string FormatComparisonValue(float value, bool isPercentage) {
    // Rounded before the sign is judged, so a plain 0.3 shows as an uncoloured +0.
    if (!isPercentage) return FormatComparisonValue(RoundToInt(value), false);
    // Formatted without its sign, which the lines below write themselves. Up to seven decimals are
    // shown and trailing zeros left off, with the separator of the chosen language: 12.5 or 12,5.
    const std::string number = Engine::FormatNumber(std::abs(value), "0.#######", Engine::Localization::SelectedLocale().GetCulture());
    // Compared with a tolerance, so a tiny remainder from float arithmetic counts as no difference
    // and reaches the last line.
    if (ApproximatelyGreaterThan(value, 0)) return "<color=green>+" + number + "%</color>";
    if (ApproximatelyLessThan(value, 0)) return "<color=red>-" + number + "%</color>";
    return "+0.0%";
}

}
