#pragma once
#include "game/items/ItemSlotType.h"

namespace UI {

// The way of a gamepad through a bag and what is worn beside it, the same on every page that shows both.

// One push of the stick, in cells. Y grows downwards.
struct BagStep {
    int X = 0, Y = 0;

    // What the player pushes now; nothing between two pushes.
    static BagStep Read();
    explicit operator bool() const { return X != 0 || Y != 0; }
};

// The slots as they stand around the figure, and the row of the bag beside each.
struct SlotNeighbours {
    ItemSlotType Slot, Up, Down, Left, Right;
    int Row;

    // None for slots that a gamepad doesn't reach.
    static const SlotNeighbours* Of(ItemSlotType slot);
    ItemSlotType Towards(BagStep step) const;
};

}
