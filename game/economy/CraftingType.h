#pragma once

namespace UI::Crafting {

// What a crafting slot makes.
enum class CraftingType {
    None = 0,
    HealthFull,
    FocusFull,
    BloodStone,
};

}
