#pragma once
#include "game/input/PriorityComponent.h"

namespace UI::Crafting {

// To be built: the drawer at the edge of the HUD in which potions and stones are made.
class CraftingPanel : public ControllerSupport::PriorityComponent {
public:
    bool IsOpen() const { return _isOpen; }
    void Open();
    void Close();
    void Toggle() { IsOpen() ? Close() : Open(); }
    // For lessons: something is being made or waits to be taken; a slot shows what it can make.
    bool IsCurrentlyCraftingOrCrafted() const { return false; }
    bool AreAnyCraftingOptionsOpen() const { return false; }
    // The player has learned it.
    static bool IsCraftingUnlocked();

protected:
    bool ClaimsInput() const override { return _isOpen; }

private:
    bool _isOpen = false;

    REFLECTED
};

}
