#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// What a loot bag holds, to take.
class LootBagPopup : public ControllerSupport::PriorityComponent {
public:
    bool IsOpen() const { return Owner().IsActiveInHierarchy(); }

    REFLECTED
};

}
