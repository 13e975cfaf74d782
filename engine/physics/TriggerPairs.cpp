/*
 * Keeps the pairs of colliders that overlap and tells the components beside them of enter, stay
 * and exit. After a step, Update collects the overlaps and merges them into _pairs, marking what
 * has ended; Deliver then calls the handlers. _pairs is sorted by the two collider numbers, on
 * which the merge and the searches rest. End may come in the middle of a delivery, so it only
 * marks pairs as gone, and the next Update drops them.
 */
#include "engine/physics/TriggerPairs.h"

#include "engine/object/Guard.h"
#include "engine/object/Object.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsWorld.h"

#include <algorithm>
#include <numeric>

namespace Engine {

using TriggerCall = void (Component::*)(Ref<Collider>);

// Reports go to all components beside a collider that want them, also disabled ones.
struct TriggerDelivery {
    static bool HasListener(const Collider& collider, const Collider& other) {
        const auto& components = collider.Owner().Components();
        return std::ranges::any_of(components, [&](const Component* component) { return Wants(*component, other); });
    }
    static bool WaitsFor(const Component& component, const Collider& other) { return component.WaitsFor(other); }
    static bool Listens(const Component* component) { return component->_type->HasTrigger(); }
    static void Enter(Collider& to, Collider& other) { Tell(to, other, &Component::OnTriggerEnter, "OnTriggerEnter"); }
    static void Stay(Collider& to, Collider& other) { Tell(to, other, &Component::OnTriggerStay, "OnTriggerStay"); }
    static void Exit(Collider& to, Collider& other) { Tell(to, other, &Component::OnTriggerExit, "OnTriggerExit"); }

private:
    static bool Wants(const Component& component, const Collider& other) {
        return component._type->HasTrigger() && component.WaitsFor(other);
    }
    static void Tell(Collider& to, Collider& other, TriggerCall call, const char* name) {
        const Ref<Collider> handle = &other;
        const auto& components = to.Owner().Components();
        // Goes by index and reads the size anew each time, as a handler may change the list. For
        // the same reason each component is asked just before its call.
        for (std::size_t i = 0; i < components.size(); ++i) {
            Component& component = *components[i];
            if (!Wants(component, other)) continue;
            Guard([&] { (component.*call)(handle); }, [&] { return PlaceOf(component, name); });
        }
    }
};

TriggerPairs& TriggerPairs::Current() {
    static TriggerPairs pairs;
    return pairs;
}

// Holds for one direction only: the collider's own rules are set against the other's layer.
// TakeOverlap therefore asks both ways.
static bool Hears(const Collider& collider, const Collider& other) {
    const LayerOverrides& rules = collider.GetLayerOverrides();
    const int layer = other.Owner().Layer();
    return rules.ContactCapture.Contains(layer) && rules.Callback.Contains(layer) && TriggerDelivery::HasListener(collider, other);
}

static bool Overlap(const ColliderState& a, const ColliderState& b) {
    if (!a.Bounds.Overlaps(b.Bounds)) return false;
    // Touching, a distance of 0, counts as overlap.
    for (const Shape& shapeA : a.Shapes)
        for (const Shape& shapeB : b.Shapes)
            if (FindGap(shapeA, shapeB).Distance <= 0) return true;
    return false;
}

void TriggerPairs::TakeOverlap(Collider& a, Collider& b) {
    const ColliderState &stateA = PhysicsWorld::StateOf(a), &stateB = PhysicsWorld::StateOf(b);
    if (stateA.Body == stateB.Body) return;  // parts of one body, or two pieces of scenery
    // One side that hears is enough to keep the pair. The shapes are compared last, as that runs
    // FindGap on one pair of shapes after another.
    if ((!Hears(a, b) && !Hears(b, a)) || !Overlap(stateA, stateB)) return;
    // A belongs to the lower number: 7 and 3 become the key {3, 7} with collider 3 as A, whichever
    // came first.
    if (stateA.Number < stateB.Number) _found.push_back({{stateA.Number, stateB.Number}, &a, &b});
    else _found.push_back({{stateB.Number, stateA.Number}, &b, &a});
}

void TriggerPairs::FindOverlapsWithStill(const PhysicsWorld& world, Collider& collider) {
    const Rect& bounds = PhysicsWorld::StateOf(collider).Bounds;
    _near.clear();
    world.FindStill(bounds, true, _near);
    // Only a trigger makes the second search too. Both add to the same list, which is why it is
    // cleared just once.
    if (collider.IsTrigger()) world.FindStill(bounds, false, _near);
    for (Collider* other : _near) TakeOverlap(collider, *other);
}

// A quick first test. With several listeners it says yes without asking them and leaves the answer
// to Hears; a no is final.
bool TriggerPairs::Mover::MayHear(const Mover& other) const {
    return Listener && (HasOtherListeners || TriggerDelivery::WaitsFor(*Listener, *other.Collider));
}

// From left to right: in a crowd this is far quicker than to ask for the neighbours of each.
void TriggerPairs::FindOverlapsAmongMovers(const PhysicsWorld& world) {
    _movers.clear();
    for (const auto& [bounds, collider, isTrigger] : world.Movers()) {
        const auto& components = collider->Owner().Components();
        const auto first = std::ranges::find_if(components, &TriggerDelivery::Listens);
        const bool hasOthers = first != components.end() && std::any_of(first + 1, components.end(), &TriggerDelivery::Listens);
        _movers.push_back({bounds, collider, isTrigger, PhysicsWorld::StateOf(*collider).HasMoved,
            first == components.end() ? nullptr : *first, hasOthers});
    }
    // The inner loop below depends on this order: if a spans 0 to 2, a mover that begins at 2 ends
    // the search, since all later ones begin there or further right. Looking only at later movers
    // also meets each pair once.
    std::ranges::sort(_movers, {}, [](const Mover& mover) { return mover.Bounds.X; });
    for (auto a = _movers.begin(); a != _movers.end(); ++a) {
        const float right = a->Bounds.Right(), top = a->Bounds.Top();
        for (auto b = a + 1; b != _movers.end() && b->Bounds.X < right; ++b)
            if (b->Bounds.Y < top && a->Bounds.Y < b->Bounds.Top() && (a->IsTrigger || b->IsTrigger) && (a->HasMoved || b->HasMoved) &&
                (a->MayHear(*b) || b->MayHear(*a)))
                TakeOverlap(*a->Collider, *b->Collider);
    }
}

void TriggerPairs::Update(PhysicsWorld& world) {
    // What has not moved keeps its overlaps.
    _found.clear();
    // Must come first, as it fills _movers for the loop after it.
    FindOverlapsAmongMovers(world);
    for (const Mover& mover : _movers)
        if (mover.HasMoved) FindOverlapsWithStill(world, *mover.Collider);
    std::sort(_found.begin(), _found.end(), [](const Pair& a, const Pair& b) { return a.Numbers < b.Numbers; });

    _merged.clear();
    auto found = _found.begin();
    // Both lists are sorted, so one walk merges them. With {1,4}, {2,3} known and {1,2}, {2,3}
    // found, {1,2} is put in as new, {1,4} is missing and may end, and {2,3} goes on with its
    // flags.
    for (Pair& pair : _pairs) {
        // Passed over before its colliders are touched. If the two overlap again, the found pair
        // enters as a new one that nobody has been told of.
        if (pair.IsGone) continue;
        for (; found != _found.end() && found->Numbers < pair.Numbers; ++found) _merged.push_back(*found);
        const bool isFound = found != _found.end() && found->Numbers == pair.Numbers;
        if (isFound) ++found;
        // Pairs of which neither side moved were not searched for, so their absence from _found
        // means nothing.
        pair.HasEnded = !isFound && (PhysicsWorld::StateOf(*pair.A).HasMoved || PhysicsWorld::StateOf(*pair.B).HasMoved);
        _merged.push_back(pair);
    }
    _merged.insert(_merged.end(), found, _found.end());
    std::swap(_pairs, _merged);
    // The places in _pairs have changed, and an empty index makes End build it again.
    _byHigherNumber.clear();
    world.EndMoves();
    // Reset last, because the search and the merge above both read it.
    for (Collider* collider : world.Colliders()) PhysicsWorld::StateOf(*collider).HasMoved = false;
}

TriggerPairs::Pair* TriggerPairs::Find(const Key& numbers) {
    const auto found =
        std::lower_bound(_pairs.begin(), _pairs.end(), numbers, [](const Pair& pair, const Key& key) { return pair.Numbers < key; });
    // A gone pair counts as not found. The pointer holds while places in _pairs stay as they are,
    // which marking a pair does not change.
    return found != _pairs.end() && found->Numbers == numbers && !found->IsGone ? &*found : nullptr;
}

// Only a side that was told of the enter hears of the exit.
void TriggerPairs::TellExit(const Pair& pair) {
    if (pair.WasToldA) TriggerDelivery::Exit(*pair.A, *pair.B);
    if (pair.WasToldB) TriggerDelivery::Exit(*pair.B, *pair.A);
}

// Every handler may end pairs, this one too, so it is looked up again before each call.
void TriggerPairs::TellEnter(const Key& numbers) {
    if (Pair* pair = Find(numbers); pair && !pair->WasToldA && Hears(*pair->A, *pair->B)) {
        // Set before the call: if the handler ends the pair, TellExit must already know that this
        // side was told.
        pair->WasToldA = true;
        TriggerDelivery::Enter(*pair->A, *pair->B);
    }
    if (Pair* pair = Find(numbers); pair && !pair->WasToldB && Hears(*pair->B, *pair->A)) {
        pair->WasToldB = true;
        TriggerDelivery::Enter(*pair->B, *pair->A);
    }
}

void TriggerPairs::TellStay(const Key& numbers) {
    if (const Pair* pair = Find(numbers); pair && pair->WasToldA) TriggerDelivery::Stay(*pair->A, *pair->B);
    if (const Pair* pair = Find(numbers); pair && pair->WasToldB) TriggerDelivery::Stay(*pair->B, *pair->A);
}

void TriggerPairs::Deliver() {
    _ended.clear();
    _going.clear();
    // The keys are gathered first, so the handlers' changes to pairs can't disturb the walk.
    for (const Pair& pair : _pairs)
        if (!pair.IsGone) (pair.HasEnded ? _ended : _going).push_back(pair.Numbers);
    for (const Key& numbers : _ended)
        if (Pair* pair = Find(numbers)) {
            // Marked before anyone is told, so that End, called by a handler, doesn't report the
            // same exit again.
            pair->IsGone = true;
            TellExit(Pair(*pair));
        }
    for (const Key& numbers : _going) {
        const Pair* pair = Find(numbers);
        if (!pair) continue;
        // A pair gets either enter or stay in one delivery, so stay comes a step after enter at
        // the earliest.
        if (pair->WasToldA || pair->WasToldB) TellStay(numbers);
        else TellEnter(numbers);
    }
}

void TriggerPairs::End(Collider& collider) {
    std::vector<Pair>& pairs = Current()._pairs;
    std::vector<std::size_t>& byHigher = Current()._byHigherNumber;
    const auto higher = [&](std::size_t place) { return pairs[place].Numbers.second; };
    // Built by the first End after an Update and used by those that follow, as they leave the
    // number of pairs unchanged.
    if (byHigher.size() != pairs.size()) {
        byHigher.resize(pairs.size());
        std::iota(byHigher.begin(), byHigher.end(), 0);
        std::ranges::stable_sort(byHigher, {}, higher);
    }
    const std::uint64_t number = PhysicsWorld::StateOf(collider).Number;
    std::vector<Pair> ended;
    const auto end = [&](Pair& pair) {
        // Each pair is taken by one call only. All are marked and copied before the first handler
        // runs, which may itself call End.
        if (!std::exchange(pair.IsGone, true)) ended.push_back(pair);
    };
    // The collider may be the higher or the lower number of a pair, so both orders are searched.
    for (const std::size_t place : std::ranges::equal_range(byHigher, number, {}, higher)) end(pairs[place]);
    for (Pair& pair : std::ranges::equal_range(pairs, number, {}, [](const Pair& pair) { return pair.Numbers.first; })) end(pair);
    for (const Pair& pair : ended) TellExit(pair);
}

}
