/*
 * Maps each of the two potion crafts to its item id; None falls to the default and throws, so
 * callers must sort it out first.
 */
#include "game/economy/CraftingType.h"

#include "engine/object/Error.h"
#include "game/items/KnownItems.h"

namespace UI::Crafting {

int CraftingTypeExtensions::GetItemId(CraftingType craftingType) {
    switch (craftingType) {
        case CraftingType::HealthFull: return KnownItems::HealthPotion;
        case CraftingType::FocusFull: return KnownItems::FocusPotion;
        default: throw Engine::OutOfRangeError("craftingType", static_cast<int>(craftingType));
    }
}

}
