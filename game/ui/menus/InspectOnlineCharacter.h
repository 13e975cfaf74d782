#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// Shows another player's character.
class InspectOnlineCharacter : public ControllerSupport::PriorityComponent {
public:

    REFLECTED
};

}
