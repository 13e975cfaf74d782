#pragma once
#include <limits>
#include <optional>
#include <string>
#include <utility>

enum class HandHeldMechanicType;

namespace Character {

enum class CharacterStat;

// What holds for each stat, whoever has it. A number that is no stat raises an out-of-range error.
namespace CharacterStatExtensions {

// Its modifiers add up as parts of the whole, and its texts show percent.
bool IsPercentage(CharacterStat stat);
std::pair<float, float> GetValidRange(CharacterStat stat);
float GetDefaultValue(CharacterStat stat);
// The fill of a buildup, which a character keeps among his effects.
bool IsBuildup(CharacterStat stat);
HandHeldMechanicType GetHandHeldMechanicType(CharacterStat stat);  // None for any other

std::string GetLocalizedName(CharacterStat stat);
std::string GetLocalizedShortHand(CharacterStat stat);  // empty when it has none
std::optional<std::string> GetLocalizedDescription(CharacterStat stat);

}

}
