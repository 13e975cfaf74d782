#pragma once
#include "game/character/Player.h"

namespace Character {

// Stands in for the player during a dungeon run.
class DungeonPlayer : public Player {
public:

    REFLECTED
};

}
