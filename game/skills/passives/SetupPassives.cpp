/*
 * Registers both passives of the header for reflection, each with its one number per point.
 */
#include "game/skills/passives/SetupPassives.h"

#include "engine/object/Reflect.h"

REFLECT(Skills::Passives::Tactical::Bullseye, Skills::Passives::PassiveSkill)
    FIELD(_extraDamagePercentPerPoint)
END
REFLECT(Skills::Passives::Tactical::Harvest, Skills::Passives::PassiveSkill)
    FIELD(_focusPercentPerPoint)
END
