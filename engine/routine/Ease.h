#pragma once
#include <optional>
#include <string_view>
#include <vector>

namespace Engine {

// How a tween gets from its start to its end.
enum class Ease { Linear, InQuad, OutQuad, InOutQuad, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo };

// The eased value for a progress of 0 to 1.
float Evaluate(Ease ease, float progress);

// A curve that designers draw through points; linear between them, smooth where a point says so. Outside it keeps its ends.
class Curve {
public:
    struct Key {
        float Time = 0, Value = 0;
        bool IsSmooth = true;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys) : Keys(std::move(keys)) {}
    float Evaluate(float time) const;
    float Length() const { return Keys.empty() ? 0 : Keys.back().Time; }

    std::vector<Key> Keys;
};

}
