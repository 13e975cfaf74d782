/*
 * Walks through points at an even speed by cutting the way into short straight steps, each with
 * its distance from the start. At and PointsReached turn a fraction into a distance and look it up
 * there; FollowPath drives such a path with a tween.
 */
#include "engine/routine/Path.h"

#include "engine/object/Reflect.h"

REFLECT_ENUM(Engine::PathKind, Linear, Smooth)

namespace Engine {

// A Catmull-Rom curve: t = 0 gives `from`, t = 1 gives `to`, and the outer two only bend it.
static Vector3 Curve(Vector3 before, Vector3 from, Vector3 to, Vector3 after, float t) {
    return (from * 2 + (to - before) * t + (before * 2 - from * 5 + to * 4 - after) * (t * t) +
               (from * 3 - before - to * 3 + after) * (t * t * t)) *
        0.5f;
}

Path::Path(std::vector<Vector3> points, PathKind kind, int resolution) {
    if (points.empty()) return;
    const int pieces = kind == PathKind::Linear ? 1 : std::max(resolution, 1);
    _steps.push_back({points[0], 0, 1});
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Vector3 from = points[i - 1], to = points[i];
        // At either end the missing neighbour is replaced by the end point itself.
        const Vector3 before = i > 1 ? points[i - 2] : from, after = i + 1 < points.size() ? points[i + 1] : to;
        for (int piece = 1; piece <= pieces; ++piece) {
            const Vector3 place =
                piece == pieces ? to : Curve(before, from, to, after, static_cast<float>(piece) / static_cast<float>(pieces));
            const Step& last = _steps.back();
            // The new step is complete before the list can move in memory, so `last` is still
            // valid when read.
            _steps.push_back({place, last.Distance + Vector3::Distance(last.Place, place), last.Points + (piece == pieces ? 1 : 0)});
        }
    }
}

Vector3 Path::At(float fraction) const {
    if (_steps.empty()) return {};
    const float distance = fraction * Length();
    const auto next = std::lower_bound(_steps.begin(), _steps.end(), distance, [](const Step& step, float d) { return step.Distance < d; });
    if (next == _steps.begin()) return next->Place;
    if (next == _steps.end()) return _steps.back().Place;
    const Step& last = *std::prev(next);
    // Never divides by 0, even with doubled points: `last` lies before the distance and `next` at
    // or after it.
    return Vector3::Lerp(last.Place, next->Place, (distance - last.Distance) / (next->Distance - last.Distance));
}

int Path::PointsReached(float fraction) const {
    if (fraction >= 1) return _steps.empty() ? 0 : _steps.back().Points;
    const float distance = fraction * Length();
    int points = 0;
    for (const Step& step : _steps)
        if (step.Distance <= distance) points = step.Points;
    return points;
}

Tween FollowPath(CallbackOwner owner, std::function<Vector3()> get, std::function<void(Vector3)> set, std::vector<Vector3> points,
    float duration, PathKind kind, Callback<void(int)> reached, int resolution) {
    struct Walk {
        std::optional<Path> Way;
        int Reached = 0;
    };
    // Shared, since copies of the step function must go on with the same path and count.
    const auto walk = std::make_shared<Walk>();
    // The path is built at the first step, so the start is read when the tween begins. One step
    // may pass several points, and each is reported in order: three points and the start count 4
    // at the end, which gives the indices 0, 1 and 2.
    const auto step = [=](float progress) {
        if (!walk->Way) {
            auto way = points;
            way.insert(way.begin(), get());
            walk->Way.emplace(std::move(way), kind, resolution);
        }
        set(walk->Way->At(progress));
        // The place where it began is no point of the caller's.
        const int points = walk->Way->PointsReached(progress) - 1;
        while (walk->Reached < points) reached(walk->Reached++);
    };
    return Tween::Progress(std::move(owner), step, duration);
}

}
