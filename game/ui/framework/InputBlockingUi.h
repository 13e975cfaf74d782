#pragma once
#include "game/core/InputBlocking.h"
#include "game/input/PriorityComponent.h"

namespace UI {

// While it is enabled the world ignores the player. It may also claim keys and pads, so that nothing below it hears them.
class InputBlockingUi : public Engine::Component, public ControllerSupport::IGameInputPriorityController {
public:
    int InputPriority() const override { return _inputPriority; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool _hasInputPriority = false;
    int _inputPriority = 0;
    ::Util::InputBlocking::Scope _worldInput;

    REFLECTED
};

}
