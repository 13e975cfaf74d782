/*
 * Splits an outline into convex pieces, keeps them until the points are set anew, and hands out
 * placed copies.
 */
#include "engine/physics/PolygonCollider.h"

#include "engine/object/Matrix.h"
#include "engine/object/Reflect.h"
#include "engine/physics/OutlineSource.h"

REFLECT(Engine::PolygonCollider, Engine::Collider)
    FIELD(_points)
    ORDER(-1000)  // others search the world as soon as they are enabled
END

namespace Engine {

void PolygonCollider::SetPoints(std::vector<Vector2> points) {
    _points = std::move(points);
    // Empty means not split yet, so the next AddShapes does it.
    _pieces.clear();
    ShapeChanged();
}

void PolygonCollider::AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const {
    if (_pieces.empty()) {
        // Own points come first; a picture's outline only stands in for them.
        const auto picture = _points.empty() ? Get<OutlineSource>() : nullptr;
        _pieces = ConvexPieces(picture ? picture->Outline() : _points);
    }
    // Taken by value, so the kept pieces stay unplaced.
    for (Shape piece : _pieces) {
        for (int i = 0; i < piece.Count; ++i) {
            Vector2& point = piece.Points[static_cast<std::size_t>(i)];
            point = placement.Point(point + Offset());
        }
        shapes.push_back(piece);
    }
}

}
