#pragma once
#include "game/input/PriorityComponent.h"

namespace UI::Dungeon {

// Rolls for the loot of a dungeon room.
class DungeonLootPopup : public ControllerSupport::PriorityComponent {
public:
    REFLECTED
};

}
