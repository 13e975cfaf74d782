#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// What a shrine offers to who rests there.
class ShrineMenu : public ControllerSupport::PriorityComponent {
public:

    REFLECTED
};

}
