#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/world/map/MapMode.h"

namespace Engine {
class Camera;
}
namespace Map {
class FastTravelMapManager;
class MapNavigation;
}

namespace Map {

// To be built: the world map: what it shows, its modes, its cameras. The map lies flat and to scale far from the world, in the same scene.
class MapManager : public Engine::Component {
public:
    static Engine::Ref<MapManager> Instance;

    ::Map::MapMode MapMode{};
    Engine::Ref<MapNavigation> _mapNavigation;
    Engine::Ref<Engine::Camera> _mapViewCamera, _minimapCamera;
    Engine::Ref<FastTravelMapManager> _fastTravelMapManager;

    // --- places ---
    // From a place in the world to the same on the map, and back.
    Engine::Vector3 WorldToMapWorldPosition(Engine::Vector3 world) const;
    Engine::Vector3 MapWorldToWorldPosition(Engine::Vector3 map) const;
    // The numbers that players tell each other: 0 to 1000 within the map's frame, beyond it more or less.
    Engine::Vector2 MapWorldToMapCoordinates(Engine::Vector2 map) const;
    Engine::Vector2 MapCoordinatesToMapWorld(Engine::Vector2 coordinates) const;
    // The corners of the map's picture.
    Engine::Vector2 MinCoordinates() const { return {}; }
    Engine::Vector2 MaxCoordinates() const { return {1000, 1000}; }

    // How far it is zoomed out.
    virtual float OrthographicSizeScale() const { return 1; }
    // A tap, in world units: a marker, or a journey.
    virtual void OnMapClick(float /*x*/, float /*y*/) {}
    virtual void SetNavigationEnabled(bool /*isEnabled*/) {}
    static void Init() { Instance = nullptr; }

protected:
    void OnCreated() override;

private:
    Engine::Ref<Engine::Object> _mapRoot;
    Engine::Ref<Engine::Object> _coordinateLowerLeft, _coordinateUpperRight;
    Engine::Vector2 _offset;

    REFLECTED
};

}
