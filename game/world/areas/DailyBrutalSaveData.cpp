/*
 * Registers the saved fields of one offered daily Brutal fight.
 */
#include "game/world/areas/DailyBrutalSaveData.h"

#include "engine/object/Reflect.h"

REFLECT(World::DailyBrutalSaveData)
    FIELD(Date)
    FIELD(DailyBrutalId)
    FIELD(Tier)
    FIELD(Claimed)
END
