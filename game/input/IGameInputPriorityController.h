#pragma once

namespace ControllerSupport {

// A part of the interface that wants keys and pads for itself. It registers with GameInput while it is shown, and acts only
// in frames in which GameInput says that it is the current one. All numbers stand in docs/input-priorities.md.
class IGameInputPriorityController {
public:
    virtual int InputPriority() const = 0;  // higher wins

protected:
    ~IGameInputPriorityController() = default;
};

}
