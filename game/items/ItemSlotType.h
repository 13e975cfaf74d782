#pragma once

// A place in which an item is worn or kept ready.
enum class ItemSlotType {
    None = 0,
    Neck,
    Body,
    Legs,
    Feet,
    Hands,
    HandHeldLeft,
    HandHeldRight,
    Finger1,
    Finger2,
    Finger3,
    Finger4,
    Back,
    Head,
    Delete,
    Consumable1,
    Consumable2,
    Consumable3,
    Consumable4,
    Consumable5,
    Hair,
    Beard,
    FaceTattoo,
    Talisman,
};
