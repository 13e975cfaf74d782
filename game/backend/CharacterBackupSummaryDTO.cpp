/*
 * Registers the fields of a backup's summary by name, so that reflection can reach them.
 */
#include "game/backend/CharacterBackupSummaryDTO.h"

#include "engine/object/Reflect.h"

REFLECT(Backend::CharacterBackupSummaryDTO)
    FIELD(guid)
    FIELD(createdBy)
    FIELD(appsFlyerID)
    FIELD(name)
    FIELD(playerLevel)
    FIELD(characterCreatedAt)
    FIELD(lastUpdatedAtServer)
    FIELD(playTime)
END
