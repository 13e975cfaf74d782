#pragma once
#include "game/input/InputDeviceType.h"
#include "game/ui/framework/View.h"

namespace Engine {
class UiText;
}

namespace UI {

// The open map, with where the player is in its numbers.
class MapView : public UI::Views::View {
public:
    void Open() override;
    void Close() override;

private:
    void UpdateHints(ControllerSupport::InputDeviceType device);

    Engine::Ref<Engine::UiText> _coordinatesLabel;
    Engine::Ref<Engine::Object> _closeButton, _controllerCenterIndicator, _fastTravelHint, _markerHint;

    REFLECTED
};

}
