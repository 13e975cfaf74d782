/*
 * Builds capsules as a core of one or two points with a radius around it. The collider and the
 * free function CapsuleShape share the same helper; the collider scales its size by the object's
 * placement first.
 */
#include "engine/physics/CapsuleCollider.h"

#include "engine/object/Matrix.h"
#include "engine/object/Reflect.h"

REFLECT_ENUM(Engine::CapsuleDirection, Vertical, Horizontal)

REFLECT(Engine::CapsuleCollider, Engine::Collider)
    FIELD(_size)
    FIELD(_direction)
    ORDER(-1000)  // others search the world as soon as they are enabled
END

namespace Engine {

void CapsuleCollider::SetSize(Vector2 size) {
    _size = size;
    ShapeChanged();
}

static Shape Capsule(Vector2 center, Vector2 axis, float length, float width) {
    Shape shape;
    shape.Radius = width / 2;
    // The round ends count towards the length: length 2 and width 1 give radius 0.5 and core
    // points 0.5 from the centre. When the length doesn't exceed the width, one point is left and
    // the shape is a circle.
    const float reach = length / 2 - shape.Radius;
    if (reach > 0) {
        shape.Add(center - axis * reach);
        shape.Add(center + axis * reach);
    } else {
        shape.Add(center);
    }
    return shape;
}

Shape CapsuleShape(Vector2 center, Vector2 size, CapsuleDirection direction) {
    return direction == CapsuleDirection::Vertical ? Capsule(center, {0, 1}, size.Y, size.X) : Capsule(center, {1, 0}, size.X, size.Y);
}

void CapsuleCollider::AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const {
    const Vector2 x = placement.X, y = placement.Y, center = placement.Point(Offset());
    // The lengths of the placement's axes are its scale, so width and height grow separately while
    // the ends stay round.
    const float width = _size.X * x.Length(), height = _size.Y * y.Length();
    shapes.push_back(_direction == CapsuleDirection::Vertical ? Capsule(center, y.Normalized(), height, width)
                                                              : Capsule(center, x.Normalized(), width, height));
}

}
