#pragma once
#include "engine/physics/Body.h"
#include "engine/routine/Path.h"

namespace Engine {

// Moves a body in physics steps, pushing what is in the way. The body is owner, target and link.
Tween MoveBodyTo(Body& body, Vector2 end, float duration);
Tween MoveBodyAtSpeed(Body& body, Vector2 end, float unitsPerSecond);
// `reached` gets the index of each point in turn.
Tween MoveBodyAlong(Body& body, const std::vector<Vector2>& points, float unitsPerSecond, PathKind kind = PathKind::Linear,
    Callback<void(int)> reached = {}, int resolution = 10);

}
