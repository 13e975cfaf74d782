#pragma once
#include "engine/physics/Collider.h"

namespace Engine {

enum class CapsuleDirection { Vertical, Horizontal };

// Lying or standing; as wide as high it is a circle.
Shape CapsuleShape(Vector2 center, Vector2 size, CapsuleDirection direction);

// A box with round ends, on which walkers slip past corners.
class CapsuleCollider : public Collider {
public:
    Vector2 Size() const { return _size; }
    void SetSize(Vector2 size);
    CapsuleDirection Direction() const { return _direction; }

protected:
    void AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const override;

private:
    Vector2 _size{1, 2};
    CapsuleDirection _direction = CapsuleDirection::Vertical;

    REFLECTED
};

}
