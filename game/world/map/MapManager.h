#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"
#include "game/world/map/MapMode.h"

#include <optional>

class MinimapArrowTracker;
class SaveDataDTO;
namespace ControllerSupport {
class MapInputController;
}
namespace Engine {
class Camera;
class FogTeam;
class FogUnit;
class TextRenderer;
}

namespace Map {

class FastTravelMapManager;
class GenericMapMarkerManager;
class MapNavigation;
class QuestMapMarkerManager;

// The world map. It lies flat and to scale far from the world, in the same scene, with the player's sign, his own marker, and the signs
// of places and quests on it. One camera shows what is around the player in the corner of the screen, another one the open map.
class MapManager : public Engine::Component {
public:
    static Engine::Ref<MapManager> Instance;

    // What a tap means; set it before the map is opened. It is Normal again when it closes.
    ::Map::MapMode MapMode{};

    Engine::Ref<MapNavigation> _mapNavigation;
    Engine::Ref<Engine::Camera> _mapViewCamera, _minimapCamera;
    Engine::Ref<FastTravelMapManager> _fastTravelMapManager;
    const Engine::Ref<::Map::GenericMapMarkerManager>& GenericMapMarkerManager() const { return _genericMapMarkerManager; }
    const Engine::Ref<::Map::QuestMapMarkerManager>& QuestMapMarkerManager() const { return _questMapMarkerManager; }
    // Below it lie all signs.
    const Engine::Ref<Engine::Object>& Overlay() const { return _overlay; }

    // --- places ---
    // From a place in the world to the same on the map, and back.
    Engine::Vector3 WorldToMapWorldPosition(Engine::Vector3 world) const;
    Engine::Vector3 MapWorldToWorldPosition(Engine::Vector3 map) const;
    // The numbers that players tell each other: 0 to 1000 within the map's frame, beyond it more or less.
    Engine::Vector2 MapWorldToMapCoordinates(Engine::Vector2 map) const;
    Engine::Vector2 MapCoordinatesToMapWorld(Engine::Vector2 coordinates) const;
    // Around the map's picture, and its corners in coordinates.
    const Engine::Rect& Bounds() const;
    Engine::Vector2 MinCoordinates() const;
    Engine::Vector2 MaxCoordinates() const;

    // --- the open map ---
    void OnMapViewOpened();
    void OnMapViewClosed();
    virtual void SetNavigationEnabled(bool isEnabled);
    // How far it is zoomed out; 1: not at all.
    virtual float OrthographicSizeScale() const;
    // A tap, on the map: a marker, or a journey.
    virtual void OnMapClick(float x, float y);
    void SetPlayerCustomMarker(Engine::Vector2 map);
    void RemovePlayerCustomMarker();

    // --- the fog works only while the map is open, or something clears it ---
    int FogOfWarActivationCount() const { return _fogOfWarActivationCount; }
    void SetFogOfWarActivationCount(int count);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnLate() override;

private:
    bool IsOpen() const;
    bool ShowsWholeMap() const { return MapMode != ::Map::MapMode::Normal; }
    void TravelTo(Engine::Vector2 tapped);
    Engine::Routine Travel(Engine::Ref<Engine::Object> shrine);
    Engine::Routine IgnoreSecondTap();
    void OnChatViewportSpaceChanged(float share);
    void SaveData(Engine::Shared<::SaveDataDTO> save);
    void LoadSaveData(Engine::Shared<::SaveDataDTO> save);

    Engine::Ref<ControllerSupport::MapInputController> _mapInputController;
    Engine::Ref<::Map::QuestMapMarkerManager> _questMapMarkerManager;
    Engine::Ref<::Map::GenericMapMarkerManager> _genericMapMarkerManager;
    Engine::Ref<Engine::Object> _mapRoot, _piecesRoot, _overlay;
    Engine::Ref<Engine::Object> _coordinateLowerLeft, _coordinateUpperRight;
    Engine::Vector2 _offset;  // of the map's origin from the world's
    Engine::Ref<Engine::FogTeam> _fogOfWarTeam;
    Engine::Ref<Engine::FogUnit> _fogOfWarUnit;
    Engine::Ref<Engine::Object> _playerIndicator, _playerCustomMarker;
    Engine::Ref<Engine::TextRenderer> _playerCustomMarkerLabel;
    Engine::Ref<MinimapArrowTracker> _playerCustomMinimapMarkerTracker;

    int _fogOfWarActivationCount = 0;
    mutable std::optional<Engine::Rect> _bounds;
    float _cachedZoomBeforeFastTravelZoom = 0;

    REFLECTED
};

}
