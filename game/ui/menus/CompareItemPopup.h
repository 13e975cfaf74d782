#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// The card of an item, beside what the player wears.
class CompareItemPopup : public ControllerSupport::PriorityComponent {
public:

    REFLECTED
};

}
