/*
 * Ties a collider to the physics world and answers questions about its outline. Subclasses give
 * their convex pieces through AddShapes; WorldShapes collects them for the present placement, and
 * Bounds, Contains and ClosestPoint build on that without needing a world. Enabling, deactivating
 * and disabling are passed on to the current world, if there is one.
 */
#include "engine/physics/Collider.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "engine/physics/PhysicsWorld.h"

REFLECT(Engine::LayerOverrides)
    FIELD(Priority)
    FIELD(Include)
    FIELD(Exclude)
    FIELD(ForceSend)
    FIELD(ForceReceive)
    FIELD(ContactCapture)
    FIELD(Callback)
END

REFLECT(Engine::Collider, Engine::Component)
    FIELD(_isTrigger)
    FIELD(_offset)
    FIELD(_layerOverrides)
END

namespace Engine {

Collider::Collider() : _state(std::make_unique<ColliderState>()) {
    // Numbers rise in order of creation, which lets queries sort their results the same way each
    // time.
    static std::uint64_t number = 0;
    _state->Number = ++number;
}

Collider::~Collider() = default;

void Collider::SetTrigger(bool isTrigger) {
    if (_isTrigger == isTrigger) return;
    _isTrigger = isTrigger;
    ShapeChanged();
}

void Collider::SetOffset(Vector2 offset) {
    _offset = offset;
    ShapeChanged();
}

void Collider::SetLayerOverrides(const LayerOverrides& overrides) {
    _layerOverrides = overrides;
    ShapeChanged();
}

Ref<Body> Collider::GetBody() const { return Owner().FindAbove<Body>(); }

std::vector<Shape> Collider::WorldShapes() const {
    std::vector<Shape> shapes;
    AddShapes(Owner().LocalToWorld(), shapes);
    return shapes;
}

Rect Collider::Bounds() const { return BoundsOf(WorldShapes()); }

bool Collider::Contains(Vector2 point) const {
    for (const Shape& shape : WorldShapes())
        if (DistanceTo(shape, point) <= 0) return true;
    return false;
}

Vector2 Collider::ClosestPoint(Vector2 point) const {
    Vector2 closest = point;
    float least = std::numeric_limits<float>::max();
    for (const Shape& shape : WorldShapes()) {
        const float distance = DistanceTo(shape, point);
        if (distance <= 0) return point;
        if (distance >= least) continue;
        least = distance;
        const Vector2 core = NearestOnCore(shape, point);
        // The core point is moved out to the rim: for a circle of radius 0.5 at the origin and the
        // point (2, 0) this gives (0.5, 0). Without any shapes the point itself comes back.
        closest = core + (point - core).Normalized() * shape.Radius;
    }
    return closest;
}

// Only sets a mark; the shapes kept in the state stay as they are here, while WorldShapes shows
// the change at once.
void Collider::ShapeChanged() { _state->IsStale = true; }

void Collider::OnEnabled() {
    if (auto* world = PhysicsWorld::Current()) world->Enter(*this);
}
void Collider::OnDeactivating() {
    if (auto* world = PhysicsWorld::Current()) world->Suspend(*this);
}
void Collider::OnDisabled() {
    if (auto* world = PhysicsWorld::Current()) world->Leave(*this);
}

}
