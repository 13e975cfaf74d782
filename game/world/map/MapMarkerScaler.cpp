/*
 * Keeps listed objects at a steady size or offset on the screen while the map camera zooms. The
 * scales and positions found at creation are the basis, and each late update multiplies them
 * afresh, so factors never pile up from frame to frame.
 */
#include "game/world/map/MapMarkerScaler.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "game/world/map/MapManager.h"

REFLECT(Map::MapMarkerScale)
    FIELD(Transform)
    FIELD(ScalePositionX)
    FIELD(ScalePositionY)
    FIELD(ScaleX)
    FIELD(ScaleY)
END
REFLECT(Map::MapMarkerScaler, Engine::Component)
    FIELD(_mapMarkerScales)
    FIELD(_scaleFactor)
END

namespace Map {

void MapMarkerScaler::OnCreated() {
    Component::OnCreated();
    for (MapMarkerScale& each : _mapMarkerScales) {
        each.OriginalScale = each.Transform->LocalScale();
        each.OriginalPosition = each.Transform->LocalPosition();
    }
}

// Z is kept as it is. With factor 2, an original of (3, 4, 1) and only x chosen, the result is (6,
// 4, 1).
static Engine::Vector3 Scaled(Engine::Vector3 original, bool x, bool y, float factor) {
    return {x ? original.X * factor : original.X, y ? original.Y * factor : original.Y, original.Z};
}

void MapMarkerScaler::OnLate() {
    Component::OnLate();
    const auto map = MapManager::Instance;
    if (!map || !map->_mapViewCamera || !map->_mapViewCamera->Owner().IsActive()) return;
    const float factor = map->OrthographicSizeScale() * _scaleFactor;
    for (const MapMarkerScale& each : _mapMarkerScales) {
        // Without a flag nothing is written, so other code may set that scale itself.
        if (each.ScaleX || each.ScaleY) each.Transform->SetLocalScale(Scaled(each.OriginalScale, each.ScaleX, each.ScaleY, factor));
        if (each.ScalePositionX || each.ScalePositionY)
            each.Transform->SetLocalPosition(Scaled(each.OriginalPosition, each.ScalePositionX, each.ScalePositionY, factor));
    }
}

}
