#pragma once
#include "game/core/save/SaveContainers.h"
#include "game/character/NpcID.h"

namespace QuestSystem {

// Where an active quest stands, and the enemies defeated for it.
struct QuestPartSaveData {
    int QuestPartId = 0;
    SaveMap<::Character::NpcID, int> DefeatedEnemies = NewSaveMap<::Character::NpcID, int>();
};

}
