/*
 * While enabled, the component holds a block on world input and, if _hasInputPriority is set,
 * stands registered as a priority controller. Disabling undoes both, so the flag must not change
 * in between.
 */
#include "game/ui/framework/InputBlockingUi.h"

#include "engine/object/Reflect.h"
#include "game/input/GameInput.h"

REFLECT(UI::InputBlockingUi, Engine::Component)
    FIELD(_hasInputPriority)
    FIELD(_inputPriority)
END

namespace UI {

void InputBlockingUi::OnEnabled() {
    Component::OnEnabled();
    if (_hasInputPriority) ControllerSupport::GameInput::RegisterPriorityController(this);
    _worldInput.Block();
}

void InputBlockingUi::OnDisabled() {
    if (_hasInputPriority) ControllerSupport::GameInput::UnregisterPriorityController(this);
    _worldInput.Release();
    Component::OnDisabled();
}

}
