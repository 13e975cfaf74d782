#pragma once
// What the physics module keeps beside its components. Only for the module itself.
#include "engine/object/Matrix.h"
#include "engine/object/Ref.h"
#include "engine/physics/Shape.h"

#include <cstdint>
#include <optional>
#include <vector>

class b2Body;
class b2Fixture;

namespace Engine {

class Body;
class Collider;

// The truth between two steps, whether the body is in the world or not.
struct BodyState {
    Vector2 Position;
    float Angle = 0;                  // radians
    std::uint32_t PlacementSeen = 0;  // of the object, when its place was last taken or written
    bool WasPlaced = false;
    bool HasTeleported = true;            // the solver doesn't know yet
    Vector2 ShownPosition, LastPosition;  // as it read from the object after writing; before the last step
    float ShownAngle = 0, LastAngle = 0;
    Vector2 Velocity, Force;
    float AngularVelocity = 0, Torque = 0;
    std::optional<Vector2> Goal;

    int Index = -1;       // among the world's bodies
    bool IsStale = true;  // its settings have changed
    bool IsMassStale = true;
    bool IsEnding = false;
    b2Body* Solid = nullptr;
    std::vector<Ref<Collider>> Carried;  // and perhaps some that belong to another one by now
};

struct ColliderState {
    std::uint64_t Number = 0;  // in the order of their making
    std::uint32_t PlacementSeen = 0;
    int Layer = 0;
    int Index = -1;  // among the world's colliders
    bool IsStale = true;
    bool IsLeaving = false;
    bool HasMoved = false;  // since overlaps were last looked for

    Ref<Engine::Body> Body;
    std::vector<Shape> Shapes;  // in world space
    Rect Bounds;
    // One of both while it can be found: what moves stands in a list, all else in the tree of triggers or of solid ones.
    int Mover = -1, Proxy = -1;
    bool IsInTriggerTree = false;

    Matrix Placement;  // on its body, when the solver got its shapes
    std::vector<b2Fixture*> Fixtures;
    b2Body* Scenery = nullptr;  // a body for itself when it belongs to none
};

}
