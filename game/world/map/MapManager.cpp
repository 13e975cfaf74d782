#include "game/world/map/MapManager.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "game/core/HelperMethods.h"
#include "game/world/map/FastTravelMapManager.h"
#include "game/world/map/MapNavigation.h"

REFLECT(Map::MapManager, Engine::Component)
    FIELD(_mapNavigation)
    FIELD(_mapViewCamera)
    FIELD(_minimapCamera)
    FIELD(_fastTravelMapManager)
    FIELD(_mapRoot)
    FIELD(_coordinateLowerLeft)
    FIELD(_coordinateUpperRight)
    FIELD(_offset)
    ORDER(-100)  // the interface shows its small map
END

namespace Map {

Engine::Ref<MapManager> MapManager::Instance;

void MapManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

Engine::Vector3 MapManager::WorldToMapWorldPosition(Engine::Vector3 world) const {
    return world + _mapRoot->Position() - Engine::Vector3(_offset, 0);
}
Engine::Vector3 MapManager::MapWorldToWorldPosition(Engine::Vector3 map) const {
    return map - _mapRoot->Position() + Engine::Vector3(_offset, 0);
}

Engine::Vector2 MapManager::MapWorldToMapCoordinates(Engine::Vector2 map) const {
    const Engine::Vector2 low = _coordinateLowerLeft->Position(), high = _coordinateUpperRight->Position();
    using ::Util::HelperMethods;
    return {
        HelperMethods::InverseLerpUnclamped(low.X, high.X, map.X) * 1000, HelperMethods::InverseLerpUnclamped(low.Y, high.Y, map.Y) * 1000};
}
Engine::Vector2 MapManager::MapCoordinatesToMapWorld(Engine::Vector2 coordinates) const {
    const Engine::Vector2 low = _coordinateLowerLeft->Position(), high = _coordinateUpperRight->Position();
    return {low.X + coordinates.X / 1000 * (high.X - low.X), low.Y + coordinates.Y / 1000 * (high.Y - low.Y)};
}

}
