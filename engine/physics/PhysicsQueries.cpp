/*
 * Finds what overlaps a place, what a moving shape would hit, and which painted ground lies within
 * a depth. Overlaps and casts make a Shape of their input, get Candidates by bounding box, then
 * test the convex pieces kept for each collider with FindGap. Without a world they find nothing
 * instead of throwing. FindGround leaves the physics world aside and goes through the active
 * ground planes.
 */
#include "engine/physics/PhysicsQueries.h"

#include "engine/object/Object.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/GroundPlane.h"
#include "engine/physics/PhysicsWorld.h"

#include <algorithm>
#include <limits>

namespace Engine {

// Colliders that pass the filter and whose bounds meet the area, oldest first.
static std::vector<Collider*> Candidates(const Rect& area, const ContactFilter& filter) {
    std::vector<Collider*> found;
    PhysicsWorld* world = PhysicsWorld::Current();
    if (!world) return found;
    // Both the search and the kept shapes that callers read next depend on this, or objects moved
    // since the last step would be found where they were.
    world->TakeChanges();
    world->FindNear(area, false, found);
    if (filter.WithTriggers) world->FindNear(area, true, found);
    std::erase_if(found, [&](const Collider* collider) { return !filter.Layers.Contains(collider->Owner().Layer()); });
    std::sort(found.begin(), found.end(),
        [](const Collider* a, const Collider* b) { return PhysicsWorld::StateOf(*a).Number < PhysicsWorld::StateOf(*b).Number; });
    return found;
}

static void FindOverlaps(const Shape& shape, const ContactFilter& filter, std::vector<Ref<Collider>>& found) {
    found.clear();
    for (Collider* collider : Candidates(BoundsOf({shape}), filter))
        for (const Shape& piece : PhysicsWorld::StateOf(*collider).Shapes)
            if (FindGap(piece, shape).Distance <= 0) {
                found.emplace_back(collider);
                // One touching piece is enough; going on could list the collider twice.
                break;
            }
}

// How far the shape gets before it touches the piece.
static bool Cast(const Shape& shape, Vector2 direction, float distance, const Shape& piece, CastHit& hit) {
    constexpr float Touch = 1e-3f;
    Shape moved = shape;
    float travelled = 0;
    // Moves forward in steps that can't jump over the piece, until the gap is small enough. The
    // limit on rounds ends casts that creep along without arriving; they count as a miss.
    for (int round = 0; round < 50; ++round) {
        const ShapeGap gap = FindGap(piece, moved);
        const Vector2 between = gap.PointB - gap.PointA;
        // At the start only touching or overlapping counts as a hit, with distance 0; after
        // moving, a gap of up to 0.001 is close enough.
        if (gap.Distance <= (travelled > 0 ? Touch : 0)) {
            const Vector2 middle = shape.Count == 2 ? (moved.Points[0] + moved.Points[1]) / 2 : moved.Points[0];
            // The gap's points lie on the cores. When these meet, they give no direction, so the
            // way out of the piece is used, then the way back, and at last straight up.
            hit.Normal = between.Length() > 1e-4f ? between.Normalized() : WayOut(piece, middle);
            if (hit.Normal == Vector2()) hit.Normal = direction == Vector2() ? Vector2{0, 1} : -direction;
            hit.Point = gap.PointA + hit.Normal * piece.Radius;
            hit.Distance = travelled;
            return true;
        }
        // How much of the gap closes per unit travelled. At zero or less the shape moves along or
        // away from a convex piece and can't meet it later.
        const float speed = -Vector2::Dot(between.Normalized(), direction);
        if (speed <= 0) return false;
        // With a gap of 1 and a speed of 0.5 the shape moves 1.999: nearly up to the piece, but
        // half the tolerance short.
        travelled += (gap.Distance - Touch / 2) / speed;
        if (travelled > distance) return false;
        // Placed anew from the start each round, so rounding errors don't add up.
        for (int i = 0; i < shape.Count; ++i)
            moved.Points[static_cast<std::size_t>(i)] = shape.Points[static_cast<std::size_t>(i)] + direction * travelled;
    }
    return false;
}

static void Cast(const Shape& shape, Vector2 direction, float distance, const ContactFilter& filter, std::vector<CastHit>& hits) {
    hits.clear();
    direction = direction.Normalized();
    // An endless distance times a zero part of the direction would be NaN, so the length is
    // limited.
    distance = std::min(distance, 10000.0f);
    Rect area = BoundsOf({shape});
    Shape end = shape;
    for (int i = 0; i < shape.Count; ++i) end.Points[static_cast<std::size_t>(i)] += direction * distance;
    const Rect last = BoundsOf({end});
    const float x = std::min(area.X, last.X), y = std::min(area.Y, last.Y);
    // Covers the bounds at the start and at the end, and thus everything the shape sweeps over
    // between them.
    area = {x, y, std::max(area.Right(), last.Right()) - x, std::max(area.Top(), last.Top()) - y};
    for (Collider* collider : Candidates(area, filter)) {
        CastHit nearest;
        nearest.Distance = std::numeric_limits<float>::max();
        for (const Shape& piece : PhysicsWorld::StateOf(*collider).Shapes)
            if (CastHit hit; Cast(shape, direction, distance, piece, hit) && hit.Distance < nearest.Distance) nearest = hit;
        // A collider that wasn't hit still has the largest float here. One that was gives a single
        // hit, on its nearest piece.
        if (nearest.Distance > distance) continue;
        nearest.Collider = collider;
        hits.push_back(nearest);
    }
    // Stable, so hits at the same distance stay oldest first.
    std::stable_sort(hits.begin(), hits.end(), [](const CastHit& a, const CastHit& b) { return a.Distance < b.Distance; });
}

static Shape PointShape(Vector2 point, float radius = 0) {
    Shape shape;
    shape.Add(point);
    shape.Radius = radius;
    return shape;
}

void PhysicsQueries::AtPoint(Vector2 point, const ContactFilter& filter, std::vector<Ref<Collider>>& found) {
    FindOverlaps(PointShape(point), filter, found);
}

void PhysicsQueries::InCircle(Vector2 center, float radius, const ContactFilter& filter, std::vector<Ref<Collider>>& found) {
    FindOverlaps(PointShape(center, radius), filter, found);
}

void PhysicsQueries::CastCircle(
    Vector2 origin, float radius, Vector2 direction, float distance, const ContactFilter& filter, std::vector<CastHit>& hits) {
    Cast(PointShape(origin, radius), direction, distance, filter, hits);
}

void PhysicsQueries::CastCapsule(Vector2 origin, Vector2 size, CapsuleDirection direction, Vector2 way, float distance,
    const ContactFilter& filter, std::vector<CastHit>& hits) {
    Cast(CapsuleShape(origin, size, direction), way, distance, filter, hits);
}

PhysicsQueries::GroundHit PhysicsQueries::FindGround(Vector3 from, float depth, LayerMask layers) {
    GroundHit nearest;
    for (GroundPlane* plane : GroundPlane::Active()) {
        const Object& object = plane->Owner();
        // Depth grows with Z: planes with a smaller Z than the starting point are passed over.
        const float distance = object.Position().Z - from.Z;
        if (distance < 0 || distance > depth || !layers.Contains(object.Layer())) continue;
        const Vector2 place = object.PointToLocal({from.X, from.Y, object.Position().Z});
        // From the plane's centre to 0..1 across its picture: 2.5 on a plane 10 wide gives 0.75.
        const Vector2 coordinate{place.X / plane->Size().X + 0.5f, place.Y / plane->Size().Y + 0.5f};
        // The negated form also drops NaN, which a plane of size zero can give.
        if (!(coordinate.X >= 0 && coordinate.X <= 1 && coordinate.Y >= 0 && coordinate.Y <= 1)) continue;
        // Narrows the search to what is at least as near; of planes at the same depth, the one
        // enabled last wins.
        depth = distance;
        nearest = {&plane->Owner(), coordinate};
    }
    return nearest;
}

}
