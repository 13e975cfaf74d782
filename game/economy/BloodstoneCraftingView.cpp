#include "game/economy/BloodstoneCraftingView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Bloodstone_Crafting::BloodstoneCraftingView, UI::Views::View)
END

namespace UI::Bloodstone_Crafting {

int BloodstoneCraftingView::GetBloodstoneForgeFailureCount(int) { return 0; }
bool BloodstoneCraftingView::IsForgeBoostActive() { return false; }
float BloodstoneCraftingView::GetForgeBoostAmount() { return 0; }

}
