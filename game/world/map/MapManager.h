#pragma once
#include "engine/object/Component.h"
#include "game/world/map/MapMode.h"

namespace Engine {
class Camera;
}
namespace Map {
class FastTravelMapManager;
class MapNavigation;
}

namespace Map {

// The world map: what it shows, its modes, its cameras.
class MapManager : public Engine::Component {
public:
    static Engine::Ref<MapManager> Instance;

    ::Map::MapMode MapMode{};
    Engine::Ref<MapNavigation> _mapNavigation;
    Engine::Ref<Engine::Camera> _mapViewCamera, _minimapCamera;
    Engine::Ref<FastTravelMapManager> _fastTravelMapManager;

    // How far it is zoomed out.
    virtual float OrthographicSizeScale() const { return 1; }
    // A tap, in world units: a marker, or a journey.
    virtual void OnMapClick(float /*x*/, float /*y*/) {}
    virtual void SetNavigationEnabled(bool /*isEnabled*/) {}
    static void Init() { Instance = nullptr; }

protected:
    void OnCreated() override;

    REFLECTED
};

}
