// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/economy/AdPlacement.h"
#include "game/economy/CraftingType.h"

REFLECT_ENUM(Ads::AdPlacement, None, FarseerBarrel, FarseerBarrelHUD, ShopGold, ForgeBoost, ShopGoldDungeon, DungeonDiceReroll)
REFLECT_ENUM(UI::Crafting::CraftingType, None, HealthFull, FocusFull, BloodStone)
