#pragma once
#include "engine/object/Component.h"
#include "game/economy/CraftingData.h"

class SaveDataDTO;

namespace UI::Crafting {

// To be built: one slot of the crafting drawer, which turns waiting into potions or bloodstones.
class CraftingEntry : public Engine::Component {
public:
    int GetSlotIndex() const { return _slot; }
    ::UI::Crafting::CraftingType GetCraftingType() const { return _craftingData.CraftingType; }
    int GetCraftingAmount() const { return _craftingData.Amount; }
    // In crafting seconds; none when the slot is empty or done.
    Engine::TimeSpan GetTimeLeft() const;
    // How many crafting seconds pass in one real second.
    static float GetCraftingMultiplier() { return 1; }

    void LoadSaveData(const SaveDataDTO& document);

private:
    int _slot = 0;
    CraftingData _craftingData;

    REFLECTED
};

}
