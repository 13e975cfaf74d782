#pragma once

// The first three are physical, the next three magical.
enum class DamageType {
    Blunt = 0,
    Piercing,
    Slashing,
    Arcane,
    Dark,
    Holy,
    None = 999,
};
