#pragma once
#include "engine/object/Component.h"

namespace UI {

// What the player carries and wears.
class InventoryView : public Engine::Component {
public:
    virtual bool IsHoldingItem() const { return false; }

    REFLECTED
};

}
