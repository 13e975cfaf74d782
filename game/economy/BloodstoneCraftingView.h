#pragma once
#include "game/ui/framework/View.h"

namespace UI::Bloodstone_Crafting {

// To be built: the forge in which bloodstones raise an item's blood level.
class BloodstoneCraftingView : public UI::Views::View {
public:
    // Failed upgrades of an item so far; each makes the next try a little likelier.
    static int GetBloodstoneForgeFailureCount(int itemId);
    // A bonus on the chance, for an hour or inside dungeons.
    static bool IsForgeBoostActive();
    static float GetForgeBoostAmount();

    REFLECTED
};

}
