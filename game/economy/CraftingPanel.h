#pragma once
#include "engine/object/Component.h"

namespace UI::Crafting {

// The drawer in which potions and stones are made.
class CraftingPanel : public Engine::Component {
public:
    bool IsOpen() const { return _isOpen; }
    void Toggle() { _isOpen = !_isOpen; }
    // The player has learned it.
    static bool IsCraftingUnlocked();

private:
    bool _isOpen = false;

    REFLECTED
};

}
