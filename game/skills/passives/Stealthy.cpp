/*
 * Registers Stealthy for reflection, directly under Skill and not PassiveSkill.
 */
#include "game/skills/passives/Stealthy.h"

#include "engine/object/Reflect.h"

REFLECT(Skills::Passives::Tactical::Stealthy, Skills::Skill)
    FIELD(_decreasePercentPerPoint)
END
