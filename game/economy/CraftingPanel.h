#pragma once
#include "engine/object/Component.h"

namespace UI::Crafting {

// To be built: the drawer at the edge of the HUD in which potions and stones are made.
class CraftingPanel : public Engine::Component {
public:
    bool IsOpen() const { return _isOpen; }
    void Open() { _isOpen = true; }
    void Close() { _isOpen = false; }
    void Toggle() { IsOpen() ? Close() : Open(); }
    // For lessons: something is being made or waits to be taken; a slot shows what it can make.
    bool IsCurrentlyCraftingOrCrafted() const { return false; }
    bool AreAnyCraftingOptionsOpen() const { return false; }
    // The player has learned it.
    static bool IsCraftingUnlocked();

private:
    bool _isOpen = false;

    REFLECTED
};

}
