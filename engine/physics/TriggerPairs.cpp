#include "engine/physics/TriggerPairs.h"

#include "engine/object/Guard.h"
#include "engine/object/Object.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsWorld.h"

#include <algorithm>

namespace Engine {

using TriggerCall = void (Component::*)(Ref<Collider>);

// Reports go to all components beside a collider that want them, also disabled ones.
struct TriggerDelivery {
    static bool HasListener(const Collider& collider, const Collider& other) {
        const auto& components = collider.Owner().Components();
        return std::ranges::any_of(components, [&](const Component* component) { return Wants(*component, other); });
    }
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

static bool Hears(const Collider& collider, const Collider& other) {
    const LayerOverrides& rules = collider.GetLayerOverrides();
    const int layer = other.Owner().Layer();
    return rules.ContactCapture.Contains(layer) && rules.Callback.Contains(layer) && TriggerDelivery::HasListener(collider, other);
}

static bool Overlap(const ColliderState& a, const ColliderState& b) {
    if (!a.Bounds.Overlaps(b.Bounds)) return false;
    for (const Shape& shapeA : a.Shapes)
        for (const Shape& shapeB : b.Shapes)
            if (FindGap(shapeA, shapeB).Distance <= 0) return true;
    return false;
}

void TriggerPairs::FindOverlaps(PhysicsWorld& world, Collider& collider) {
    const ColliderState& state = PhysicsWorld::StateOf(collider);
    _near.clear();
    world.FindNear(state.Bounds, true, _near);
    if (collider.IsTrigger()) world.FindNear(state.Bounds, false, _near);
    for (Collider* other : _near) {
        const ColliderState& otherState = PhysicsWorld::StateOf(*other);
        if (other == &collider || (otherState.HasMoved && otherState.Number < state.Number)) continue;  // the other one finds this pair
        if (state.Body == otherState.Body) continue;  // parts of one body, or two pieces of scenery
        if ((!Hears(collider, *other) && !Hears(*other, collider)) || !Overlap(state, otherState)) continue;
        if (state.Number < otherState.Number) _found.push_back({{state.Number, otherState.Number}, &collider, other});
        else _found.push_back({{otherState.Number, state.Number}, other, &collider});
    }
}

void TriggerPairs::Update(PhysicsWorld& world) {
    // What has not moved keeps its overlaps.
    _found.clear();
    for (Collider* collider : world.Colliders())
        if (PhysicsWorld::StateOf(*collider).HasMoved && PhysicsWorld::StateOf(*collider).Proxy >= 0) FindOverlaps(world, *collider);
    std::sort(_found.begin(), _found.end(), [](const Pair& a, const Pair& b) { return a.Numbers < b.Numbers; });

    _merged.clear();
    auto found = _found.begin();
    for (Pair& pair : _pairs) {
        for (; found != _found.end() && found->Numbers < pair.Numbers; ++found) _merged.push_back(*found);
        const bool isFound = found != _found.end() && found->Numbers == pair.Numbers;
        if (isFound) ++found;
        pair.HasEnded = !isFound && (PhysicsWorld::StateOf(*pair.A).HasMoved || PhysicsWorld::StateOf(*pair.B).HasMoved);
        _merged.push_back(pair);
    }
    _merged.insert(_merged.end(), found, _found.end());
    std::swap(_pairs, _merged);
    for (Collider* collider : world.Colliders()) PhysicsWorld::StateOf(*collider).HasMoved = false;
}

TriggerPairs::Pair* TriggerPairs::Find(const Key& numbers) {
    const auto found =
        std::lower_bound(_pairs.begin(), _pairs.end(), numbers, [](const Pair& pair, const Key& key) { return pair.Numbers < key; });
    return found != _pairs.end() && found->Numbers == numbers ? &*found : nullptr;
}

void TriggerPairs::TellExit(const Pair& pair) {
    if (pair.WasToldA) TriggerDelivery::Exit(*pair.A, *pair.B);
    if (pair.WasToldB) TriggerDelivery::Exit(*pair.B, *pair.A);
}

// Every handler may end pairs, this one too, so it is looked up again before each call.
void TriggerPairs::TellEnter(const Key& numbers) {
    if (Pair* pair = Find(numbers); pair && !pair->WasToldA && Hears(*pair->A, *pair->B)) {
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
    for (const Pair& pair : _pairs) (pair.HasEnded ? _ended : _going).push_back(pair.Numbers);
    for (const Key& numbers : _ended)
        if (const Pair* pair = Find(numbers)) {
            const Pair ended = *pair;
            _pairs.erase(_pairs.begin() + (pair - _pairs.data()));
            TellExit(ended);
        }
    for (const Key& numbers : _going) {
        const Pair* pair = Find(numbers);
        if (!pair) continue;
        if (pair->WasToldA || pair->WasToldB) TellStay(numbers);
        else TellEnter(numbers);
    }
}

void TriggerPairs::End(Collider& collider) {
    auto& pairs = Current()._pairs;
    std::vector<Pair> ended;
    std::erase_if(pairs, [&](const Pair& pair) {
        if (pair.A != &collider && pair.B != &collider) return false;
        ended.push_back(pair);
        return true;
    });
    for (const Pair& pair : ended) TellExit(pair);
}

}
