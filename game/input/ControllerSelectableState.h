#pragma once
#include "game/util/FlagExtensions.h"

namespace ControllerSupport {

// How a list entry looks to who holds a gamepad. Selected and Held together: he carries it.
enum class ControllerSelectableState { Default = 0, Selected = 1, Held = 2 };

// Entries that can show it.
class IControllerSelectable {
public:
    // `instant`: without animation.
    virtual void SetSelectableState(ControllerSelectableState state, bool instant) = 0;

protected:
    ~IControllerSelectable() = default;
};

using ControllerSelectableStateExtensions = ::Util::FlagExtensions<ControllerSelectableState>;

}
