#pragma once

namespace UI::Crafting {

// What a crafting slot makes.
enum class CraftingType {
    None = 0,
    HealthFull,
    FocusFull,
    BloodStone,
};

namespace CraftingTypeExtensions {
// Of the potions; bloodstones are no item, and raise an out-of-range error.
int GetItemId(CraftingType craftingType);
}

}
