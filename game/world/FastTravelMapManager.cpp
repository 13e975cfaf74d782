/*
 * Registers the manager for reflection as a component, with no fields listed.
 */
#include "game/world/FastTravelMapManager.h"

#include "engine/object/Reflect.h"

REFLECT(Map::FastTravelMapManager, Engine::Component)
END
