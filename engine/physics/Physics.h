#pragma once
#include "engine/object/Vector.h"

namespace Engine {

// The world's rules. Everything runs in steps of Time::FixedStep.
class Physics {
public:
    static Vector2 Gravity();
    static void SetGravity(Vector2 gravity);
    // Whether things on two layers stand in each other's way; all do at first. Colliders may override it.
    static void SetLayersCollide(int a, int b, bool collide);
    // Queries and steps see every change by themselves; this takes the changes of placements now.
    static void TakeChanges();

    static void Install();
    static void Uninstall();
};

}
