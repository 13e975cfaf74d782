#pragma once
#include "engine/object/DateTime.h"
#include "game/economy/CraftingType.h"

namespace UI::Crafting {

// What a timed crafting slot is making.
struct CraftingData {
    ::UI::Crafting::CraftingType CraftingType{};
    int Amount = 0;
    int CraftDurationInSeconds = 0;
    Engine::DateTime CraftingStartTime;
    float ElapsedTime = 0;
};

}
