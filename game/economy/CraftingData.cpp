/*
 * Registers the fields of a crafting slot's record for reflection by name.
 */
#include "game/economy/CraftingData.h"

#include "engine/object/Reflect.h"

REFLECT(UI::Crafting::CraftingData)
    FIELD(CraftingType)
    FIELD(Amount)
    FIELD(CraftDurationInSeconds)
    FIELD(CraftingStartTime)
    FIELD(ElapsedTime)
END
