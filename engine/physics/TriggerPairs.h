#pragma once
// Which colliders overlap a trigger, and who has been told. Only for the module itself.
#include <cstdint>
#include <utility>
#include <vector>

namespace Engine {

class Collider;
class PhysicsWorld;

class TriggerPairs {
public:
    // After a step: finds what began and ended. Nobody is told yet, since handlers destroy, move and create bodies.
    void Update(PhysicsWorld& world);
    void Deliver();
    // Tells both sides that the collider is gone, at once.
    static void End(Collider& collider);

    static TriggerPairs& Current();
    void Clear() { _pairs.clear(); }

private:
    using Key = std::pair<std::uint64_t, std::uint64_t>;  // the colliders' numbers, the lower one first
    struct Pair {
        Key Numbers;
        Collider *A, *B;
        bool WasToldA = false, WasToldB = false;
        bool HasEnded = false;
    };

    void FindOverlaps(PhysicsWorld& world, Collider& collider);
    Pair* Find(const Key& numbers);
    void TellEnter(const Key& numbers);
    void TellStay(const Key& numbers);
    static void TellExit(const Pair& pair);

    std::vector<Pair> _pairs;  // in the order of their numbers
    std::vector<Pair> _found, _merged;
    std::vector<Collider*> _near;
    std::vector<Key> _ended, _going;
};

}
