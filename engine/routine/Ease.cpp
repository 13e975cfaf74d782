/*
 * Maps the progress of a tween to its eased value and reads drawn curves at a given time. Both are
 * plain calculations without state, and the enum and the curve's fields are also made known to
 * reflection.
 */
#include "engine/routine/Ease.h"

#include "engine/object/Reflect.h"

#include <cmath>

REFLECT_ENUM(Engine::Ease, Linear, InQuad, OutQuad, InOutQuad, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo)

REFLECT(Engine::Curve::Key)
    FIELD(Time)
    FIELD(Value)
    FIELD(IsSmooth)
END

REFLECT(Engine::Curve)
    FIELD(Keys)
END

namespace Engine {

float Evaluate(Ease ease, float t) {
    constexpr float Pi = 3.14159265f;
    switch (ease) {
        case Ease::Linear: return t;
        case Ease::InQuad: return t * t;
        case Ease::OutQuad: return t * (2 - t);
        case Ease::InOutQuad: return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
        case Ease::InSine: return 1 - std::cos(t * Pi / 2);
        case Ease::OutSine: return std::sin(t * Pi / 2);
        case Ease::InOutSine: return (1 - std::cos(t * Pi)) / 2;
        // The power would give 2^-10, about 0.001, at the start, so 0 is set by hand; OutExpo does
        // the same for its end.
        case Ease::InExpo: return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1));
        case Ease::OutExpo: return t >= 1 ? 1 : 1 - std::pow(2.0f, -10 * t);
        case Ease::InOutExpo:
            if (t <= 0 || t >= 1) return t <= 0 ? 0.0f : 1.0f;
            return t < 0.5f ? std::pow(2.0f, 20 * t - 10) / 2 : 1 - std::pow(2.0f, 10 - 20 * t) / 2;
    }
    return t;
}

// Expects the keys in ascending order of time.
float Curve::Evaluate(float time) const {
    if (Keys.empty()) return 0;
    if (time <= Keys.front().Time) return Keys.front().Value;
    for (std::size_t i = 1; i < Keys.size(); ++i) {
        const Key &from = Keys[i - 1], &to = Keys[i];
        if (time > to.Time) continue;
        float t = to.Time > from.Time ? (time - from.Time) / (to.Time - from.Time) : 1;
        // Eases only between two smooth keys: a quarter of the way becomes 0.0625 * 2.5, about
        // 0.156.
        if (from.IsSmooth && to.IsSmooth) t = t * t * (3 - 2 * t);
        return from.Value + (to.Value - from.Value) * t;
    }
    return Keys.back().Value;
}

}
