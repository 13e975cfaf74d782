/*
 * Lists the fields of an active quest's progress for reflection.
 */
#include "game/progression/QuestPartSaveData.h"

#include "engine/object/Reflect.h"

REFLECT(QuestSystem::QuestPartSaveData)
    FIELD(QuestPartId)
    FIELD(DefeatedEnemies)
END
