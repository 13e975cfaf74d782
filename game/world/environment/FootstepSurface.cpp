/*
 * Lets the engine's reflection reach the tag that FootstepTag returns.
 */
#include "game/world/environment/FootstepSurface.h"

#include "engine/object/Reflect.h"

REFLECT(World::FootstepSurface, Engine::Component)
    FIELD(_footstepTag)
END
