#include "engine/physics/CircleCollider.h"

#include "engine/object/Matrix.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::CircleCollider, Engine::Collider)
    FIELD(_radius)
    ORDER(-1000)  // others search the world as soon as they are enabled
END

namespace Engine {

void CircleCollider::SetRadius(float radius) {
    _radius = radius;
    ShapeChanged();
}

void CircleCollider::AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const {
    // A circle stays one, whatever happens to its object.
    const float scale = std::max(Vector2(placement.X).Length(), Vector2(placement.Y).Length());
    Shape shape;
    shape.Add(placement.Point(Offset()));
    shape.Radius = _radius * scale;
    shapes.push_back(shape);
}

}
