#pragma once

namespace UI::Crafting {

// The forge in which bloodstones raise an item's blood level.
class BloodstoneCraftingView {
public:
    // Failed upgrades of an item so far; each makes the next try a little likelier.
    static int GetBloodstoneForgeFailureCount(int itemId);
    static bool IsForgeBoostActive();
    static float GetForgeBoostAmount();
};

}
