#pragma once
#include "engine/object/Vector.h"

#include <array>
#include <vector>

namespace Engine {

// A convex piece of a collider: the points' hull, grown by the radius. One point makes a circle, two a capsule.
struct Shape {
    static constexpr int MaxPoints = 8;

    std::array<Vector2, MaxPoints> Points;
    int Count = 0;
    float Radius = 0;

    void Add(Vector2 point) { Points[static_cast<std::size_t>(Count++)] = point; }
};

// The nearest points of two shapes. The distance is negative or 0 when they overlap; the points then lie on the cores.
struct ShapeGap {
    float Distance;
    Vector2 PointA, PointB;
};
ShapeGap FindGap(const Shape& a, const Shape& b);
// The nearest point of the shape's core, its radius left aside; the point itself when it is inside.
Vector2 NearestOnCore(const Shape& shape, Vector2 point);
// 0 inside.
float DistanceTo(const Shape& shape, Vector2 point);
// The direction of the shortest way out of `shape` for something at `point`; zero for circles and capsules.
Vector2 WayOut(const Shape& shape, Vector2 point);
Rect BoundsOf(const std::vector<Shape>& shapes);

// Cuts any simple outline, also one that turns inwards, into convex pieces.
std::vector<Shape> ConvexPieces(std::vector<Vector2> outline);

}
