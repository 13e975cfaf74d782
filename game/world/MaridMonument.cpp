/*
 * Registers the monument for reflection as a component, with no fields listed.
 */
#include "game/world/MaridMonument.h"

#include "engine/object/Reflect.h"

REFLECT(World::MaridMonument, Engine::Component)
END
