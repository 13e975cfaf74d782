/*
 * Builds tweens that move a body by reading its Position and handing each new place to MoveTo, so
 * it travels by physics steps instead of being teleported. Where a speed is given, the length of
 * the way is turned into a duration first. Each tween passes through Bound, which ties it to the
 * body, its owner and the physics clock.
 */
#include "engine/physics/BodyTweens.h"

namespace Engine {

static Tween& Bound(Tween& tween, Body& body) { return tween.SetTarget(&body).SetLink(&body.Owner()).SetClock(TweenClock::Physics); }

// A speed of zero or less gives duration 0 instead of a division by zero; 6 units at 3 a second
// take 2 seconds.
static float TimeFor(float distance, float unitsPerSecond) { return unitsPerSecond > 0 ? distance / unitsPerSecond : 0; }

Tween MoveBodyTo(Body& body, Vector2 end, float duration) {
    auto tween = Tween::To(&body, [&body] { return body.Position(); }, [&body](Vector2 position) { body.MoveTo(position); }, end, duration);
    return Bound(tween, body);
}

Tween MoveBodyAtSpeed(Body& body, Vector2 end, float unitsPerSecond) {
    return MoveBodyTo(body, end, TimeFor(Vector2::Distance(body.Position(), end), unitsPerSecond));
}

Tween MoveBodyAlong(
    Body& body, const std::vector<Vector2>& points, float unitsPerSecond, PathKind kind, Callback<void(int)> reached, int resolution) {
    std::vector<Vector3> corners(points.begin(), points.end());
    std::vector<Vector3> way = corners;
    // The body's present place is put in front only to measure the length; FollowPath gets the
    // corners without it.
    way.insert(way.begin(), Vector3(body.Position()));
    // It follows the way alone: whoever ran before doesn't slide on behind its end.
    const auto place = [&body](Vector3 position) {
        body.MoveTo(position);
        body.SetVelocity({});
        body.SetAngularVelocity(0);
    };
    auto tween = FollowPath(
        &body, [&body] { return Vector3(body.Position()); }, place, std::move(corners),
        TimeFor(Path(std::move(way), kind, resolution).Length(), unitsPerSecond), kind, std::move(reached), resolution);
    return Bound(tween, body);
}

}
