/*
 * Lists the enemy's fields that reflection reads and writes.
 */
#include "game/core/save/EnemySaveDataDTO.h"

#include "engine/object/Reflect.h"

REFLECT(EnemySaveDataDTO)
    FIELD(discovered)
    FIELD(isDead)
    FIELD(timesKilled)
END
