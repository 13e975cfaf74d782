/*
 * A rectangular collider, measured in its object's own space, whose Size is full width and height.
 */
#pragma once
#include "engine/physics/Collider.h"

namespace Engine {

class BoxCollider : public Collider {
public:
    Vector2 Size() const { return _size; }
    void SetSize(Vector2 size);

protected:
    void AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const override;

private:
    Vector2 _size{1, 1};

    REFLECTED
};

}
