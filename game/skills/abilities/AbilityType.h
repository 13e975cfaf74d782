/*
 * Treats AbilityType values as sets of flags that can be joined and tested at compile time. The
 * tests differ in whether one flag is enough, all are needed, or others are forbidden.
 */
#pragma once
#include "game/util/AttackResult.h"

namespace Skills::Abilities {

constexpr AbilityType operator|(AbilityType a, AbilityType b) {
    return static_cast<AbilityType>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr AbilityType operator&(AbilityType a, AbilityType b) {
    return static_cast<AbilityType>(static_cast<int>(a) & static_cast<int>(b));
}

constexpr AbilityType MeleeAttack = AbilityType::Melee | AbilityType::Attack;
constexpr AbilityType RangedAttack = AbilityType::Ranged | AbilityType::Attack;

constexpr bool HasAnyFlag(AbilityType type, AbilityType flags) { return (type & flags) != AbilityType::None; }
constexpr bool HasAllFlags(AbilityType type, AbilityType flags) { return (type & flags) == flags; }
// None besides these.
constexpr bool IsExactMatch(AbilityType type, AbilityType flags) { return (type | flags) == flags; }
// Not all flags are needed: against MeleeAttack, Melee alone passes, Melee with Heal fails, and
// None fails too.
constexpr bool HasOnlyFlags(AbilityType type, AbilityType flags) { return HasAnyFlag(type, flags) && IsExactMatch(type, flags); }

}
