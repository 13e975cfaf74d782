/*
 * Measures gaps and distances for convex shapes and cuts outlines into such shapes. The geometry
 * is worked out on the core, the points without the radius, and where the radius counts it is
 * added or taken off afterwards. FindGap leaves two shapes to box2d, while WayOut, NearestOnCore
 * and DistanceTo set one shape against a point. ConvexPieces cuts triangles from an outline and
 * joins them again; the sign of Turn decides at each stage what is convex.
 */
#include "engine/physics/Shape.h"

#include <box2d/b2_distance.h>

#include <limits>

namespace Engine {

// The proxy keeps a pointer to `points` and no copy, so the caller's array must live until the
// distance has been found.
static b2DistanceProxy ProxyOf(const Shape& shape, std::array<b2Vec2, Shape::MaxPoints>& points) {
    for (int i = 0; i < shape.Count; ++i)
        points[static_cast<std::size_t>(i)].Set(shape.Points[static_cast<std::size_t>(i)].X, shape.Points[static_cast<std::size_t>(i)].Y);
    b2DistanceProxy proxy;
    proxy.Set(points.data(), shape.Count, 0);
    return proxy;
}

ShapeGap FindGap(const Shape& a, const Shape& b) {
    std::array<b2Vec2, Shape::MaxPoints> pointsA, pointsB;
    b2DistanceInput input;
    input.proxyA = ProxyOf(a, pointsA);
    input.proxyB = ProxyOf(b, pointsB);
    // The points of both shapes must already be in one common space, so neither is transformed.
    input.transformA.SetIdentity();
    input.transformB.SetIdentity();
    input.useRadii = false;
    b2SimplexCache cache;
    // An empty cache makes the search start afresh; an unset count would be read as a result to go
    // on from.
    cache.count = 0;
    b2DistanceOutput output;
    b2Distance(&output, &cache, &input);
    // Cores 3 apart with radii 1 and 2.5 give -0.5, an overlap.
    return {output.distance - a.Radius - b.Radius, {output.pointA.x, output.pointA.y}, {output.pointB.x, output.pointB.y}};
}

// Twice the signed area of the triangle, positive when it runs counterclockwise: (0,0), (1,0),
// (0,1) gives 1.
static float Turn(Vector2 a, Vector2 b, Vector2 c) { return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X); }

// Takes the edge above which the point stands highest. Inside, all heights are negative and the
// greatest belongs to the nearest edge: in a square from 0 to 4, the point (3,2) is at -1 from the
// right edge and at -2 or less from the others, so the way is (1,0).
Vector2 WayOut(const Shape& shape, Vector2 point) {
    if (shape.Count < 3) return {};
    const float turn = Turn(shape.Points[0], shape.Points[1], shape.Points[2]) < 0 ? -1.0f : 1.0f;  // mirrored objects turn it round
    Vector2 way;
    float least = -std::numeric_limits<float>::max();
    for (int i = 0; i < shape.Count; ++i) {
        const Vector2 from = shape.Points[static_cast<std::size_t>(i)], to = shape.Points[static_cast<std::size_t>((i + 1) % shape.Count)];
        const Vector2 normal = Vector2{to.Y - from.Y, from.X - to.X}.Normalized() * turn;
        const float height = Vector2::Dot(normal, point - from);
        if (height > least) {
            least = height;
            way = normal;
        }
    }
    return way;
}

// Needs at least one point, since corners are counted modulo Count. A point on the same side of
// all edges is inside, whichever way round the shape runs.
Vector2 NearestOnCore(const Shape& shape, Vector2 point) {
    const auto corner = [&](int i) { return shape.Points[static_cast<std::size_t>(i % shape.Count)]; };
    bool isLeftOfAll = true, isRightOfAll = true;
    Vector2 nearest = corner(0);
    float least = (point - nearest).SquaredLength();
    for (int i = 0; i < shape.Count; ++i) {
        const Vector2 from = corner(i), along = corner(i + 1) - from;
        const float turn = Turn(from, from + along, point);
        isLeftOfAll &= turn >= 0;
        isRightOfAll &= turn <= 0;
        const float length = along.SquaredLength();
        // The single edge of a circle leads back to its own point. Dividing by its length would
        // fail, and corner 0 is already the first guess.
        if (length == 0) continue;
        // The clamp keeps the place on the edge: from (0,0) to (4,0), the point (6,1) gives 24 /
        // 16 = 1.5, cut to 1, hence (4,0).
        const Vector2 place = from + along * std::clamp(Vector2::Dot(point - from, along) / length, 0.0f, 1.0f);
        const float distance = (point - place).SquaredLength();
        if (distance < least) {
            least = distance;
            nearest = place;
        }
    }
    // Without the count, a point in line with a capsule but beyond its end would pass as inside,
    // as its turns are all 0.
    return shape.Count > 2 && (isLeftOfAll || isRightOfAll) ? point : nearest;
}

float DistanceTo(const Shape& shape, Vector2 point) {
    return std::max((point - NearestOnCore(shape, point)).Length() - shape.Radius, 0.0f);
}

Rect BoundsOf(const std::vector<Shape>& shapes) {
    constexpr float Far = std::numeric_limits<float>::max();
    // Low starts above high so that the first point sets both. If they are still crossed at the
    // end, there was no point at all.
    Vector2 low{Far, Far}, high{-Far, -Far};
    for (const Shape& shape : shapes)
        for (int i = 0; i < shape.Count; ++i) {
            const Vector2 point = shape.Points[static_cast<std::size_t>(i)];
            low = {std::min(low.X, point.X - shape.Radius), std::min(low.Y, point.Y - shape.Radius)};
            high = {std::max(high.X, point.X + shape.Radius), std::max(high.Y, point.Y + shape.Radius)};
        }
    return low.X > high.X ? Rect{} : Rect{low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

// --- convex pieces ---

static bool IsInTriangle(Vector2 p, Vector2 a, Vector2 b, Vector2 c) {
    // The triangle must run counterclockwise. Its border counts as inside.
    return Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0;
}

static bool IsConvex(const std::vector<int>& piece, const std::vector<Vector2>& points) {
    const std::size_t count = piece.size();
    const auto at = [&](std::size_t i) { return points[static_cast<std::size_t>(piece[i % count])]; };
    for (std::size_t i = 0; i < count; ++i)
        if (Turn(at(i), at(i + 1), at(i + 2)) < 0) return false;
    return true;
}

// Both run counterclockwise and share the edge from `a` to `b`, which `left` walks forward. Empty when they make no convex piece.
static std::vector<int> Joined(const std::vector<int>& left, const std::vector<int>& right, const std::vector<Vector2>& points) {
    // The two shared corners count once: 5 and 5 make 8, which still fits, 6 and 5 make 9.
    if (left.size() + right.size() - 2 > Shape::MaxPoints) return {};
    for (std::size_t i = 0; i < left.size(); ++i) {
        const int a = left[i], b = left[(i + 1) % left.size()];
        for (std::size_t j = 0; j < right.size(); ++j) {
            // As both run the same way round, the right piece walks the shared edge backward.
            if (right[j] != b || right[(j + 1) % right.size()] != a) continue;
            std::vector<int> joined;
            // {0,1,2} and {0,2,3} share the edge from 2 to 0: the left gives 0, 1, 2, the right
            // adds 3.
            for (std::size_t k = 0; k < left.size(); ++k) joined.push_back(left[(i + 1 + k) % left.size()]);  // b ... a
            for (std::size_t k = 2; k < right.size(); ++k) joined.push_back(right[(j + k) % right.size()]);   // after a, before b
            if (IsConvex(joined, points)) return joined;
        }
    }
    return {};
}

std::vector<Shape> ConvexPieces(std::vector<Vector2> outline) {
    // The length is squared, so points closer than 0.0001 are one.
    const auto isDouble = [](Vector2 a, Vector2 b) { return (a - b).SquaredLength() < 1e-8f; };
    outline.erase(std::unique(outline.begin(), outline.end(), isDouble), outline.end());
    while (outline.size() > 1 && isDouble(outline.front(), outline.back())) outline.pop_back();
    float area = 0;
    // The sum is twice the signed area; below 0 the outline runs clockwise and is turned round, as
    // the ear test and Joined need it counterclockwise.
    for (std::size_t i = 0; i < outline.size(); ++i) area += Turn({}, outline[i], outline[(i + 1) % outline.size()]);
    if (area < 0) std::reverse(outline.begin(), outline.end());

    // Cut off one ear after another, then join neighbours as long as they stay convex.
    std::vector<int> rest;
    // Pieces hold places in the outline, not points, so that Joined can tell shared corners by
    // comparing numbers.
    for (int i = 0; i < static_cast<int>(outline.size()); ++i) rest.push_back(i);
    const auto point = [&](std::size_t i) { return outline[static_cast<std::size_t>(rest[i % rest.size()])]; };
    std::vector<std::vector<int>> pieces;
    while (rest.size() >= 3) {
        // The size itself stands for "no ear found".
        std::size_t ear = rest.size();
        for (std::size_t i = 0; i < rest.size() && ear == rest.size(); ++i) {
            const Vector2 a = point(i), b = point(i + 1), c = point(i + 2);
            if (Turn(a, b, c) <= 0) continue;
            bool isFree = true;
            // An ear may hold no other corner. Counting from 3 skips its own three.
            for (std::size_t k = 3; k < rest.size() && isFree; ++k) isFree = !IsInTriangle(point(i + k), a, b, c);
            if (isFree) ear = i;
        }
        if (ear == rest.size()) {  // a flat corner, or an outline that crosses itself
            // Each round takes one corner away, here or below, so the loop ends for any outline.
            rest.erase(rest.begin());
            continue;
        }
        const std::size_t tip = (ear + 1) % rest.size();
        pieces.push_back({rest[ear], rest[tip], rest[(ear + 2) % rest.size()]});
        rest.erase(rest.begin() + static_cast<std::ptrdiff_t>(tip));
    }
    for (std::size_t i = 0; i < pieces.size(); ++i)
        for (std::size_t j = i + 1; j < pieces.size();) {
            auto joined = Joined(pieces[i], pieces[j], outline);
            if (joined.empty()) {
                ++j;
                continue;
            }
            pieces[i] = std::move(joined);
            pieces.erase(pieces.begin() + static_cast<std::ptrdiff_t>(j));
            // The grown piece may now fit one that it could not join before, so all later ones are
            // tried again.
            j = i + 1;
        }

    std::vector<Shape> shapes;
    for (const auto& piece : pieces) {
        Shape shape;
        // Add checks no limit; triangles and the limit in Joined keep each piece within MaxPoints.
        for (const int index : piece) shape.Add(outline[static_cast<std::size_t>(index)]);
        shapes.push_back(shape);
    }
    return shapes;
}

}
