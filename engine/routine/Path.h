#pragma once
#include "engine/object/Vector.h"
#include "engine/routine/Tween.h"

#include <functional>
#include <vector>

namespace Engine {

// Straight from point to point, or in a curve through them.
enum class PathKind { Linear, Smooth };

// A way through points that is walked at an even speed.
class Path {
public:
    // Resolution: pieces of a curve between two points, at least 1.
    explicit Path(std::vector<Vector3> points, PathKind kind = PathKind::Linear, int resolution = 10);

    float Length() const { return _steps.empty() ? 0 : _steps.back().Distance; }
    // 0 is the first point, 1 the last one.
    Vector3 At(float fraction) const;
    // How many points have been reached by then, the first included.
    int PointsReached(float fraction) const;

private:
    struct Step {
        Vector3 Place;
        float Distance;  // from the start
        int Points;      // reached up to here
    };
    std::vector<Step> _steps;
};

// Moves something from where it is when the tween begins through all points. `reached` gets the index of each point in turn.
Tween FollowPath(CallbackOwner owner, std::function<Vector3()> get, std::function<void(Vector3)> set, std::vector<Vector3> points,
    float duration, PathKind kind = PathKind::Linear, Callback<void(int)> reached = {}, int resolution = 10);

}
