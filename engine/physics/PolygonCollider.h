#pragma once
#include "engine/physics/Collider.h"

namespace Engine {

// Any outline. Without points of its own it takes that of the picture on the same object.
class PolygonCollider : public Collider {
public:
    const std::vector<Vector2>& Points() const { return _points; }
    void SetPoints(std::vector<Vector2> points);

protected:
    void AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const override;

private:
    std::vector<Vector2> _points;
    mutable std::vector<Shape> _pieces;  // in the object's own space

    REFLECTED
};

}
