#pragma once
// Which colliders overlap a trigger, and who has been told. Only for the module itself.
#include "engine/object/Vector.h"

#include <cstdint>
#include <utility>
#include <vector>

namespace Engine {

class Collider;
class Component;
class PhysicsWorld;

class TriggerPairs {
public:
    // After a step: finds what began and ended. Nobody is told yet, since handlers destroy, move and create bodies.
    void Update(PhysicsWorld& world);
    void Deliver();
    // Tells both sides that the collider is gone, at once.
    static void End(Collider& collider);

    static TriggerPairs& Current();
    void Clear() {
        _pairs.clear();
        _byHigherNumber.clear();
    }

private:
    using Key = std::pair<std::uint64_t, std::uint64_t>;  // the colliders' numbers, the lower one first
    struct Pair {
        Key Numbers;
        Collider *A, *B;
        bool WasToldA = false, WasToldB = false;
        bool HasEnded = false;  // both are still to be told
        bool IsGone = false;    // stays in its place until the next step, or many that go at once would move each other
    };

    struct Mover {
        Rect Bounds;
        Engine::Collider* Collider;
        bool IsTrigger, HasMoved;
        const Component* Listener;  // beside it, the first who wants reports
        bool HasOtherListeners;

        bool MayHear(const Mover& other) const;
    };

    void FindOverlapsAmongMovers(const PhysicsWorld& world);
    void FindOverlapsWithStill(const PhysicsWorld& world, Collider& collider);
    void TakeOverlap(Collider& a, Collider& b);
    Pair* Find(const Key& numbers);
    void TellEnter(const Key& numbers);
    void TellStay(const Key& numbers);
    static void TellExit(const Pair& pair);

    std::vector<Pair> _pairs;                  // in the order of their numbers
    std::vector<std::size_t> _byHigherNumber;  // places in _pairs, found when the first one ends after a step
    std::vector<Pair> _found, _merged;
    std::vector<Collider*> _near;
    std::vector<Mover> _movers;  // from left to right
    std::vector<Key> _ended, _going;
};

}
