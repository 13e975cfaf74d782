#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// Changes one currency into another.
class CurrencyExchangePopup : public ControllerSupport::PriorityComponent {
public:
    REFLECTED
};

}
