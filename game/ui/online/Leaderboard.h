#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// Who is best.
class Leaderboard : public ControllerSupport::PriorityComponent {
public:

    REFLECTED
};

}
