#include "game/world/map/MapManager.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "game/world/map/FastTravelMapManager.h"
#include "game/world/map/MapNavigation.h"

REFLECT(Map::MapManager, Engine::Component)
    FIELD(_mapNavigation)
    FIELD(_mapViewCamera)
    FIELD(_minimapCamera)
    FIELD(_fastTravelMapManager)
    ORDER(-100)  // the interface shows its small map
END

namespace Map {

Engine::Ref<MapManager> MapManager::Instance;

void MapManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

}
