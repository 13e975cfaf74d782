/*
 * Lists the villager's fields for reflection, both animator states included.
 */
#include "game/core/save/NpcSaveDataDTO.h"

#include "engine/object/Reflect.h"

REFLECT(NpcSaveDataDTO)
    FIELD(isDead)
    FIELD(position)
    FIELD(lookDirection)
    FIELD(frontAnimatorStateData)
    FIELD(backAnimatorStateData)
END
