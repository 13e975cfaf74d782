#pragma once
#include "engine/object/Vector.h"

#include <optional>

namespace Util {

// A number that depends on how wide the screen is: one for an aspect ratio such as 4:3, one for another, and all between them.
struct MinMaxFloatByAspectRatio {
    Engine::Vector2 MinAspectRatio;
    float MinValue = 0;
    Engine::Vector2 MaxAspectRatio;
    float MaxValue = 0;

    // Without an aspect ratio the screen's.
    float GetValue(std::optional<float> aspectRatio = {}) const;
    float GetValueUnclamped(std::optional<float> aspectRatio = {}) const;
};

}
