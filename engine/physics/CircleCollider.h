/*
 * A round collider, whose radius is scaled by the longer of its object's two axes.
 */
#pragma once
#include "engine/physics/Collider.h"

namespace Engine {

class CircleCollider : public Collider {
public:
    float Radius() const { return _radius; }
    void SetRadius(float radius);

protected:
    void AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const override;

private:
    float _radius = 0.5f;

    REFLECTED
};

}
