#include "game/economy/BloodstoneCraftingView.h"

namespace UI::Crafting {

int BloodstoneCraftingView::GetBloodstoneForgeFailureCount(int) { return 0; }
bool BloodstoneCraftingView::IsForgeBoostActive() { return false; }
float BloodstoneCraftingView::GetForgeBoostAmount() { return 0; }

}
