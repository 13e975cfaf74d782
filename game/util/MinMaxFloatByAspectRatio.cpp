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

float MinMaxFloatByAspectRatio::GetValue(std::optional<float> aspectRatio) const {
    const float from = MinAspectRatio.X / MinAspectRatio.Y, to = MaxAspectRatio.X / MaxAspectRatio.Y;
    const float t = from == to ? 0 : std::clamp((aspectRatio.value_or(Engine::Screen::Aspect()) - from) / (to - from), 0.0f, 1.0f);
    return MinValue + t * (MaxValue - MinValue);
}

float MinMaxFloatByAspectRatio::GetValueUnclamped(std::optional<float> aspectRatio) const {
    const float from = MinAspectRatio.X / MinAspectRatio.Y, to = MaxAspectRatio.X / MaxAspectRatio.Y;
    const float t = ExtensionMethods::FloatExtensions::ApproximatelyEqual(from, to)
        ? 0
        : (aspectRatio.value_or(Engine::Screen::Aspect()) - from) / (to - from);
    return MinValue + t * (MaxValue - MinValue);
}

}
