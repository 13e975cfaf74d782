#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {

// A flat piece of painted ground, centred on its object. PhysicsQueries::FindGround tells which part of its picture lies somewhere.
class GroundPlane : public Component {
public:
    Vector2 Size() const { return _size; }
    void SetSize(Vector2 size) { _size = size; }

    static const std::vector<GroundPlane*>& Active();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Vector2 _size{10, 10};

    REFLECTED
};

}
