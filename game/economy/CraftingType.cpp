#include "game/economy/CraftingType.h"

#include "engine/object/Error.h"

namespace UI::Crafting {

int CraftingTypeExtensions::GetItemId(CraftingType craftingType) {
    switch (craftingType) {
        case CraftingType::HealthFull: return 34;
        case CraftingType::FocusFull: return 35;
        default: throw Engine::OutOfRangeError("craftingType", static_cast<int>(craftingType));
    }
}

}
