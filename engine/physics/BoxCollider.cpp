/*
 * Describes a box as four corners around the offset, handed on as one convex piece.
 */
#include "engine/physics/BoxCollider.h"

#include "engine/object/Matrix.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::BoxCollider, Engine::Collider)
    FIELD(_size)
    ORDER(-1000)  // others search the world as soon as they are enabled
END

namespace Engine {

void BoxCollider::SetSize(Vector2 size) {
    _size = size;
    ShapeChanged();
}

void BoxCollider::AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const {
    const Vector2 half = _size / 2;
    Shape shape;
    // Each corner is placed by itself, so the outline turns and stretches with its object. Size 2
    // by 1 gives corners at 1 and 0.5 from the offset.
    for (const Vector2 corner : {Vector2{-half.X, -half.Y}, Vector2{half.X, -half.Y}, half, Vector2{-half.X, half.Y}})
        shape.Add(placement.Point(Offset() + corner));
    shapes.push_back(shape);
}

}
