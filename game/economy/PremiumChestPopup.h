#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// Opens a premium chest.
class PremiumChestPopup : public ControllerSupport::PriorityComponent {
public:
    REFLECTED
};

}
