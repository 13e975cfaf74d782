#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <memory>

namespace Engine {

struct BodyState;

enum class BodyKind {
    Dynamic,    // moved by forces and pushed by others
    Kinematic,  // moved by the game alone; pushes dynamic ones
    Static,
};

// Makes an object, with all colliders on it and below it, one solid thing that moves. After each physics step it places its
// object. Whoever places the object elsewhere teleports the body. While the component is disabled, nothing touches it.
class Body : public Component {
public:
    Body();
    ~Body() override;

    BodyKind Kind() const { return _kind; }
    void SetKind(BodyKind kind);
    void SetSimulated(bool simulated) { SetEnabled(simulated); }

    Vector2 Position() const;
    void SetPosition(Vector2 position);  // at once, whatever stands in between
    void MoveTo(Vector2 position);       // within the next physics step, pushing what is in the way
    float Angle() const;                 // degrees

    Vector2 Velocity() const;  // units a second
    void SetVelocity(Vector2 velocity);
    float AngularVelocity() const;  // degrees a second
    void SetAngularVelocity(float velocity);
    // Forces act during the next physics step: add them once a step.
    void AddForce(Vector2 force);
    void AddTorque(float torque);

    float Mass() const { return _mass; }
    void SetMass(float mass);
    void SetLinearDamping(float damping);  // of the velocity's part that is lost in a second
    float GravityScale() const { return _gravityScale; }
    void SetGravityScale(float scale);
    void SetRotationFrozen(bool frozen);
    // Moves its object evenly between two physics steps, also when frames come faster than those.
    void SetInterpolated(bool interpolated) { _interpolate = interpolated; }

protected:
    void OnEnabled() override;
    void OnDeactivating() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend class PhysicsWorld;

    BodyKind _kind = BodyKind::Dynamic;
    float _mass = 1;
    float _linearDamping = 0;
    float _angularDamping = 0.05f;
    float _gravityScale = 1;
    bool _freezeRotation = false;
    bool _interpolate = false;
    std::unique_ptr<BodyState> _state;

    REFLECTED
};

}
