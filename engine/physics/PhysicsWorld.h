#pragma once
// The module's middle: keeps solver, search trees and scene objects in line. Only for the module itself.
#include "engine/physics/PhysicsState.h"

#include <array>
#include <memory>

class b2DynamicTree;
class b2World;

namespace Engine {

class PhysicsWorld {
public:
    // None outside of a running engine.
    static PhysicsWorld* Current();
    static void Install();
    static void Uninstall();

    PhysicsWorld();
    ~PhysicsWorld();

    void Enter(Body& body);
    void Suspend(Body& body);  // ends the overlaps of its colliders at once
    void Leave(Body& body);
    void Renew(Body& body);  // colliders on and below it look for their body again
    void Enter(Collider& collider);
    void Suspend(Collider& collider);
    void Leave(Collider& collider);

    static void TakePlacement(const Body& body);
    void TakeChanges();
    void Step();
    // Puts interpolated bodies between their last two places.
    void ShowBodies();

    // Colliders whose bounds may touch the area, in no order. Changes must have been taken.
    void FindNear(const Rect& area, bool triggers, std::vector<Collider*>& found) const;
    // Those among them that don't move.
    void FindStill(const Rect& area, bool triggers, std::vector<Collider*>& found) const;
    struct Mover {
        Rect Bounds;
        Engine::Collider* Collider;
        bool IsTrigger;
    };
    const std::vector<Mover>& Movers() const { return _movers; }
    // Overlaps have been looked for: who hasn't moved since the last time stands still.
    void EndMoves();
    const std::vector<Collider*>& Colliders() const { return _colliders; }

    static ColliderState& StateOf(const Collider& collider);
    bool Collide(const Collider& a, const Collider& b) const;

    Vector2 Gravity() const;
    void SetGravity(Vector2 gravity);
    std::array<std::uint32_t, 32> CollidingLayers;

private:
    friend class ContactRules;
    struct OneSidedContact {
        Body *Pushed, *Pusher;
        Vector2 Normal;  // toward the pushed one
        float Gap;
    };

    void Take(Body& body);
    void Take(Collider& collider);
    static void Carry(Body& body, Collider& collider);
    static std::vector<Ref<Collider>> CarriedBy(const Body& body);
    void RemoveSolid(Collider& collider);
    void RemoveProxy(ColliderState& state);
    void PlaceMover(Collider& collider);
    void MakeSolid(Collider& collider);
    void UpdateMass(Body& body);
    void Prepare(Body& body);
    void Finish(Body& body);
    void PushOneSided();
    static void Show(Body& body, Vector2 position, float angle);

    std::unique_ptr<class ContactRules> _rules;
    std::unique_ptr<b2World> _solver;
    std::unique_ptr<b2DynamicTree> _solidTree, _triggerTree;
    std::vector<Mover> _movers;
    std::vector<Body*> _bodies;
    std::vector<Collider*> _colliders;
    std::vector<OneSidedContact> _oneSided;
};

}
