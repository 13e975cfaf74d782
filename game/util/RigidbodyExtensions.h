#pragma once
#include "engine/physics/Body.h"

namespace Util::ExtensionMethods {

// Throwing things so that they land where they should.
struct RigidbodyExtensions {
    static Engine::Vector2 CalculateOptimalVelocityToHitTargetInTime(
        const Engine::Body& body, Engine::Vector2 targetPosition, float timeToTarget);
    // Spins on its way.
    static void ThrowAtTarget(Engine::Body& body, Engine::Vector2 targetPosition, float timeToTarget);
};

}
