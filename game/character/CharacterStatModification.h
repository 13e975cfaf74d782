#pragma once
#include <string>

namespace Character {

enum class CharacterStat;
enum class ModificationType;

// One change to one stat: a ring's +5 health, a lineage's +8 % gold.
struct CharacterStatModification {
    ::Character::CharacterStat CharacterStat{};
    ::Character::ModificationType ModificationType{};
    float Value = 0;

    CharacterStatModification() = default;
    CharacterStatModification(::Character::CharacterStat stat, ::Character::ModificationType type, float value)
        : CharacterStat(stat), ModificationType(type), Value(value) {}
    bool operator==(const CharacterStatModification&) const = default;

    // "Armour: +3"
    std::string ToString() const;
    // "+12.5%", with the stat's short hand behind it where one is usual.
    std::string GetValueString(bool withShortHand) const;
    // The same, and in brackets how it differs from the other.
    std::string GetComparisonValueString(const CharacterStatModification& other, bool withShortHand) const;
};

}
