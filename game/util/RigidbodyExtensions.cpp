/*
 * Works out the velocity that brings a body to a point after a given time under gravity, and
 * throws it with that.
 */
#include "game/util/RigidbodyExtensions.h"

#include "engine/physics/Physics.h"

namespace Util::ExtensionMethods {

Engine::Vector2 RigidbodyExtensions::CalculateOptimalVelocityToHitTargetInTime(
    const Engine::Body& body, Engine::Vector2 targetPosition, float timeToTarget) {
    const Engine::Vector2 way = targetPosition - body.Position();
    const float gravity = Engine::Physics::Gravity().Length();
    // The added upward speed makes up for the fall. A way of (6, 2) in 2 seconds under gravity 10
    // gives (3, 11): 22 up less 20 fallen is 2. The time must not be zero.
    return {way.Length() * way.Normalized().X / timeToTarget, way.Y / timeToTarget + gravity * 0.5f * timeToTarget};
}

void RigidbodyExtensions::ThrowAtTarget(Engine::Body& body, Engine::Vector2 targetPosition, float timeToTarget) {
    body.SetVelocity(CalculateOptimalVelocityToHitTargetInTime(body, targetPosition, timeToTarget));
    body.AddTorque(body.Mass() / 10 * -400);
}

}
