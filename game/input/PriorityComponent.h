#pragma once
#include "engine/object/Component.h"
#include "game/input/IGameInputPriorityController.h"

namespace ControllerSupport {

// A part of the interface that claims keys and pads for as long as it is enabled.
class PriorityComponent : public Engine::Component, public IGameInputPriorityController {
public:
    int InputPriority() const override { return _inputPriority; }

protected:
    void OnEnabled() override;   // a derived class calls its base's first
    void OnDisabled() override;  // and here last
    // The one that acts in this frame.
    bool HasInput() const;

private:
    int _inputPriority = 0;

    REFLECTED
};

}
