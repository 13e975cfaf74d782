/*
 * Turns an aspect ratio into a share of the way between two ratios, and that share into a number
 * between two values.
 */
#include "game/util/MinMaxFloatByAspectRatio.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "game/util/FloatExtensions.h"

REFLECT(Util::MinMaxFloatByAspectRatio)
    FIELD(MinAspectRatio)
    FIELD(MinValue)
    FIELD(MaxAspectRatio)
    FIELD(MaxValue)
END

namespace Util {

// From 0 at the first ratio to 1 at the second; 0 when they are one, or none.
static float Share(const MinMaxFloatByAspectRatio& range, std::optional<float> aspectRatio) {
    const auto& [from, to] = std::pair(range.MinAspectRatio, range.MaxAspectRatio);
    // A height of zero can't be divided by; the share 0 then yields MinValue.
    if (from.Y == 0 || to.Y == 0) return 0;
    const float first = from.X / from.Y, second = to.X / to.Y;
    if (ExtensionMethods::FloatExtensions::ApproximatelyEqual(first, second)) return 0;
    // From 4:3 with value 1 to 16:9 with value 2, a ratio of 1.5 gives 0.167 / 0.444 = 0.375, so
    // 1.375.
    return (aspectRatio.value_or(Engine::Screen::Aspect()) - first) / (second - first);
}

float MinMaxFloatByAspectRatio::GetValue(std::optional<float> aspectRatio) const {
    return MinValue + std::clamp(Share(*this, aspectRatio), 0.0f, 1.0f) * (MaxValue - MinValue);
}

// Goes on beyond both ends: in the same example a ratio of 2 gives 2.5, where GetValue stops at 2.
float MinMaxFloatByAspectRatio::GetValueUnclamped(std::optional<float> aspectRatio) const {
    return MinValue + Share(*this, aspectRatio) * (MaxValue - MinValue);
}

}
