/*
 * Numbers the kinds of equipment, leaping from Ring at 7 to Necklace at 10.
 */
#pragma once

// Where equipment is worn.
enum class EquipmentType {
    None = 0,
    HeadArmor,
    ChestArmor,
    HandArmor,
    HandHeld,
    LegArmor,
    FeetArmor,
    Ring,
    Necklace = 10,
    Cape,
    Wings,
    Talisman,
};
