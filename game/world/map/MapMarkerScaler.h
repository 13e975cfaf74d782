#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"

#include <vector>

namespace Map {

// What keeps its size, or its distance from the thing above it, on the screen.
struct MapMarkerScale {
    Engine::Ref<Engine::Object> Transform;
    bool ScalePositionX = false, ScalePositionY = false, ScaleX = false, ScaleY = false;
    Engine::Vector3 OriginalScale, OriginalPosition;
};

// Lets signs on the open map stay as large as they are however far it is zoomed out.
class MapMarkerScaler : public Engine::Component {
protected:
    void OnCreated() override;
    void OnLate() override;

private:
    std::vector<MapMarkerScale> _mapMarkerScales;
    float _scaleFactor = 1;

    REFLECTED
};

}
