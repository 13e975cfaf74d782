/*
 * Passes the world's rules on to the current PhysicsWorld and hooks physics into the loop. In the
 * Simulation phase the world steps before the trigger pairs are updated from it; TriggerReports
 * then delivers the reports and AfterPhysics shows the bodies. Calls that go through World() throw
 * while there is no current world.
 */
#include "engine/physics/Physics.h"

#include "engine/object/Error.h"
#include "engine/object/Loop.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/TriggerPairs.h"

namespace Engine {

static PhysicsWorld& World() {
    if (!PhysicsWorld::Current()) throw InvalidOperationError("there is no physics before the engine has started");
    return *PhysicsWorld::Current();
}

Vector2 Physics::Gravity() { return World().Gravity(); }
void Physics::SetGravity(Vector2 gravity) { World().SetGravity(gravity); }

void Physics::SetLayersCollide(int a, int b, bool collide) {
    // Set for both directions to keep the table symmetric: parting layers 2 and 5 clears bit 5 for
    // layer 2 and bit 2 for layer 5.
    const auto set = [&](int layer, int other) {
        std::uint32_t& bits = World().CollidingLayers.at(static_cast<std::size_t>(layer));
        bits = collide ? bits | 1u << other : bits & ~(1u << other);
    };
    set(a, b);
    set(b, a);
}

void Physics::TakeChanges() { World().TakeChanges(); }

void Physics::Install() {
    PhysicsWorld::Install();
    Loop::AddStep(Phase::Simulation, [] {
        World().Step();
        TriggerPairs::Current().Update(World());
    });
    Loop::AddStep(Phase::TriggerReports, [] { TriggerPairs::Current().Deliver(); });
    Loop::AddStep(Phase::AfterPhysics, [] { World().ShowBodies(); });
}

void Physics::Uninstall() {
    TriggerPairs::Current().Clear();
    PhysicsWorld::Uninstall();
}

}
