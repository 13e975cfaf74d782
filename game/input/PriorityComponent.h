#pragma once
#include "engine/object/Component.h"
#include "game/input/IGameInputPriorityController.h"

namespace ControllerSupport {

// A part of the interface that claims keys and pads for as long as it is enabled.
class PriorityComponent : public Engine::Component, public IGameInputPriorityController {
public:
    int InputPriority() const override { return _inputPriority; }

    // The one that acts in this frame. What opens above it takes that away at once, so a press has one effect.
    bool HasInput() const;

protected:
    void OnEnabled() override;   // a derived class calls its base's first
    void OnDisabled() override;  // and here last
    // Whether it claims them at all. Whoever changes his mind says so.
    virtual bool ClaimsInput() const { return true; }
    void UpdateClaim();

private:
    void GiveUpClaim();

    int _inputPriority = 0;

    REFLECTED
};

}
