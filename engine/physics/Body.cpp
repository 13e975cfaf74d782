/*
 * Connects a scene object with its physics state. Setters store the setting or change the
 * BodyState, and raise stale flags where derived data no longer fits. Position and Angle let
 * PhysicsWorld take over the object's placement before they answer. The life-cycle methods pass
 * the body on to the current world, if there is one. Angles are radians in the state and degrees
 * for callers.
 */
#include "engine/physics/Body.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/physics/PhysicsWorld.h"

REFLECT_ENUM(Engine::BodyKind, Dynamic, Kinematic, Static)

REFLECT(Engine::Body, Engine::Component)
    FIELD(_kind)
    FIELD(_mass)
    FIELD(_linearDamping)
    FIELD(_angularDamping)
    FIELD(_gravityScale)
    FIELD(_freezeRotation)
    FIELD(_interpolate)
    ORDER(-1001)  // before its colliders
END

namespace Engine {

// The state exists from the start, so the other methods use it without a check, with or without a
// world.
Body::Body() : _state(std::make_unique<BodyState>()) {}
// Defined here because unique_ptr needs the complete BodyState to delete it.
Body::~Body() = default;

void Body::SetKind(BodyKind kind) {
    if (_kind == kind) return;
    _kind = kind;
    _state->IsStale = true;
    if (kind == BodyKind::Static) {
        // Clears the old motion, so that a later change back to Dynamic doesn't resume it.
        _state->Velocity = {};
        _state->AngularVelocity = 0;
    }
}

Vector2 Body::Position() const {
    PhysicsWorld::TakePlacement(*this);
    return _state->Position;
}

void Body::SetPosition(Vector2 position) {
    PhysicsWorld::TakePlacement(*this);
    Object& object = Owner();
    // Physics is flat; the object keeps its own Z.
    object.SetPosition({position.X, position.Y, object.Position().Z});
    // Setting both leaves no distance between the last and the present position.
    _state->Position = _state->LastPosition = position;
    _state->ShownPosition = object.Position();
    // Must follow the object's SetPosition, so that the version noted is the one after this move.
    _state->PlacementSeen = object.PlacementVersion();
    _state->HasTeleported = true;
    // A jump cancels an earlier MoveTo.
    _state->Goal.reset();
}

// Only notes the goal; Position stays as it is for now, and a second call replaces the first goal.
void Body::MoveTo(Vector2 position) { _state->Goal = position; }

float Body::Angle() const {
    PhysicsWorld::TakePlacement(*this);
    return _state->Angle / RadiansPerDegree;
}

Vector2 Body::Velocity() const { return _state->Velocity; }
void Body::SetVelocity(Vector2 velocity) { _state->Velocity = velocity; }
float Body::AngularVelocity() const { return _state->AngularVelocity / RadiansPerDegree; }
void Body::SetAngularVelocity(float velocity) { _state->AngularVelocity = velocity * RadiansPerDegree; }
// Adds up: (1, 0) and then (2, 0) make (3, 0).
void Body::AddForce(Vector2 force) { _state->Force += force; }
void Body::AddTorque(float torque) { _state->Torque += torque; }

void Body::SetMass(float mass) {
    // Written as a negation so that NaN is refused as well; `mass <= 0` would let it through. It
    // throws before anything has changed.
    if (!(mass > 0)) throw OutOfRangeError("mass", Format("{0}", mass));
    _mass = mass;
    _state->IsMassStale = true;
}

void Body::SetLinearDamping(float damping) {
    _linearDamping = damping;
    _state->IsStale = true;
}

void Body::SetGravityScale(float scale) {
    _gravityScale = scale;
    _state->IsStale = true;
}

void Body::SetRotationFrozen(bool frozen) {
    _freezeRotation = frozen;
    // Freezing raises both flags, as it touches the mass data besides the general settings.
    _state->IsStale = _state->IsMassStale = true;
}

void Body::OnEnabled() {
    if (auto* world = PhysicsWorld::Current()) world->Enter(*this);
}

void Body::OnDeactivating() {
    if (auto* world = PhysicsWorld::Current()) world->Suspend(*this);
}

void Body::OnDisabled() {
    if (auto* world = PhysicsWorld::Current()) world->Leave(*this);
}

void Body::OnDestroyed() {
    // Set before Renew, so that the world finds the mark when it handles the body, and set even
    // without a world.
    _state->IsEnding = true;
    if (auto* world = PhysicsWorld::Current()) world->Renew(*this);
}

}
