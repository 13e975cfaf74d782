#pragma once
#include "engine/object/Component.h"
#include "engine/physics/LayerOverrides.h"
#include "engine/physics/Shape.h"

#include <memory>

namespace Engine {

class Body;
struct ColliderState;
struct Matrix;

// The outline of a solid thing, or of an area that notices who is inside. It belongs to the nearest Body on its object or above;
// without one it is scenery. Colliders of one body neither touch nor notice each other.
//
// A trigger and everything that overlaps it report to the components beside both colliders: OnTriggerEnter, then OnTriggerStay
// in every physics step, then OnTriggerExit, also when either is switched off or destroyed. Scenery doesn't report scenery, and who
// waits for the player alone says so by Component::WaitsFor.
// Everything may be done inside these calls: moving, switching off or destroying either of them.
class Collider : public Component {
public:
    Collider();
    ~Collider() override;

    bool IsTrigger() const { return _isTrigger; }
    void SetTrigger(bool isTrigger);
    Vector2 Offset() const { return _offset; }
    void SetOffset(Vector2 offset);
    const LayerOverrides& GetLayerOverrides() const { return _layerOverrides; }
    void SetLayerOverrides(const LayerOverrides& overrides);
    // None for scenery.
    Ref<Body> GetBody() const;

    // In world space, where the object stands now; inactive ones answer too.
    bool Contains(Vector2 point) const;
    Vector2 ClosestPoint(Vector2 point) const;  // the point itself when it is inside
    Rect Bounds() const;
    std::vector<Shape> WorldShapes() const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDeactivating() override;

    // Its convex pieces where `placement` puts them.
    virtual void AddShapes(const Matrix& placement, std::vector<Shape>& shapes) const = 0;
    // Call this when the outline is another one.
    void ShapeChanged();

private:
    friend class PhysicsWorld;
    friend class TriggerPairs;

    bool _isTrigger = false;
    Vector2 _offset;
    LayerOverrides _layerOverrides;
    std::unique_ptr<ColliderState> _state;

    REFLECTED
};

}
