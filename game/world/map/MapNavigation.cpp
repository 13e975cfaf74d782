#include "game/world/map/MapNavigation.h"

#include "engine/object/Reflect.h"

REFLECT(Map::MapNavigation, ControllerSupport::PriorityComponent)
END
