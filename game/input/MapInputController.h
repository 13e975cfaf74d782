#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

namespace Engine {
class InputAction;
class InputActionMap;
}

namespace ControllerSupport {

// Moves the world map with keys and pads: pan, zoom, a marker in the middle of the view, from shrine to shrine for who travels.
class MapInputController : public Engine::Component {
protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void NavigateShrines();

    float _panSpeed = 40, _zoomSpeed = 16;
    Engine::Shared<Engine::InputActionMap> _inputActionMap;
    Engine::Shared<Engine::InputAction> _moveAction, _zoomAction, _markerAction, _shrineLeftAction, _shrineRightAction;
    int _selectedShrineIndex = -1;

    REFLECTED
};

}
