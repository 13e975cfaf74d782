#include "game/world/map/FastTravelMapManager.h"

#include "engine/object/Reflect.h"

REFLECT(Map::FastTravelMapManager, Engine::Component)
END
