#pragma once
#include "game/input/PriorityComponent.h"

namespace UI {

// Lets the player choose what a new level brings.
class LevelUpPopup : public ControllerSupport::PriorityComponent {
public:
    void Open() { Owner().SetActive(true); }

    REFLECTED
};

}
