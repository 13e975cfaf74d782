#pragma once
#include "engine/object/Vector.h"

namespace Engine {

enum class SelectableState { Normal, Highlighted, Pressed, Selected, Disabled };

// How a control's picture is tinted in each of its states.
struct StateColors {
    Color Normal, Highlighted, Pressed{0.78f, 0.78f, 0.78f, 1}, Selected, Disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float Multiplier = 1;
    float FadeTime = 0.1f;

    bool operator==(const StateColors&) const = default;
    Color For(SelectableState state) const;
};

}
