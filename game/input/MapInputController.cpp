/*
 * Drives the open map from its own "Map" actions while the map's navigation is the current
 * priority controller. The action map is switched on and off with this component. Each frame
 * handles pan and zoom, then either cancel or the marker, and last the step between shrines, which
 * only fast travel uses.
 */
#include "game/input/MapInputController.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/util/InputExtensions.h"
#include "game/world/map/FastTravelMapManager.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/MapNavigation.h"
#include "game/world/map/MapView.h"

REFLECT(ControllerSupport::MapInputController, Engine::Component)
    FIELD(_panSpeed)
    FIELD(_zoomSpeed)
END

namespace ControllerSupport {

using ::Map::MapManager, ::Map::MapMode;
using ::Util::ExtensionMethods::InputExtensions;

void MapInputController::OnCreated() {
    Component::OnCreated();
    _inputActionMap = GameInput::FindMap("Map");
    // Without the map no action is looked up, and OnFrame() tests the same pointer before it uses
    // them.
    if (!_inputActionMap) return;
    _moveAction = GameInput::FindAction("Map/Move");
    _zoomAction = GameInput::FindAction("Map/Zoom");
    _markerAction = GameInput::FindAction("Map/Marker");
    _shrineLeftAction = GameInput::FindAction("Map/Shrine Left");
    _shrineRightAction = GameInput::FindAction("Map/Shrine Right");
    _inputActionMap->Disable();
}

void MapInputController::OnEnabled() {
    Component::OnEnabled();
    if (_inputActionMap) _inputActionMap->Enable();
}

void MapInputController::OnDisabled() {
    if (_inputActionMap) _inputActionMap->Disable();
    Component::OnDisabled();
}

void MapInputController::OnFrame() {
    const auto map = MapManager::Instance;
    if (!_inputActionMap || !map || !map->_mapNavigation || !GameInput::IsCurrentPriorityController(map->_mapNavigation)) return;
    const float passed = Engine::Time::UnscaledDelta();
    if (_moveAction->IsInProgress()) {
        // Scaling by the frame's time keeps the pace even: at the default speed of 40, scale 1 and
        // 0.02 seconds, a full push pans by 0.8.
        const Engine::Vector2 pan = _moveAction->Direction() * (_panSpeed * map->OrthographicSizeScale() * passed);
        map->_mapNavigation->PanCamera(pan.X, pan.Y);
    }
    if (_zoomAction->IsInProgress()) map->_mapNavigation->AdjustZoomController(_zoomAction->Value() * _zoomSpeed * passed);
    if (GameInput::WasCancelled()) {
        // At a belltower cancel closes nothing, yet it still keeps a marker from being set in the
        // same frame.
        if (map->MapMode != MapMode::Belltower) ::Services::Instance->UIManager()->CloseView<::UI::MapView>();
    } else if (InputExtensions::Triggered(_markerAction) && map->_mapViewCamera) {
        const Engine::Vector3 center = map->_mapViewCamera->Owner().Position();
        map->OnMapClick(center.X, center.Y);
    }
    NavigateShrines();
}

void MapInputController::NavigateShrines() {
    const auto map = MapManager::Instance;
    if (map->MapMode != MapMode::FastTravel) {
        // Forgets the choice outside fast travel, so that the next press to the right begins with
        // the first shrine.
        _selectedShrineIndex = -1;
        return;
    }
    const int count = map->_fastTravelMapManager ? static_cast<int>(map->_fastTravelMapManager->_showing.size()) : 0;
    const bool right = _shrineRightAction->WasPressed();
    // An empty list has to leave here, since the step below divides by the count. If both are
    // pressed, right wins.
    if (count == 0 || (!right && !_shrineLeftAction->WasPressed())) return;
    // Wraps at both ends: among 3 shrines, right from 2 gives 3 % 3 = 0, and left from 0 gives 2 %
    // 3 = 2.
    _selectedShrineIndex = right ? (_selectedShrineIndex + 1) % count : (_selectedShrineIndex + count - 1) % count;
    map->_mapNavigation->SmoothPanTo(map->_fastTravelMapManager->_showing[static_cast<std::size_t>(_selectedShrineIndex)]->Position());
}

}
