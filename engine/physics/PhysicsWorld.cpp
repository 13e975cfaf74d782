/*
 * Keeps three pictures of the scene in line: the objects, the Box2D world, and two search trees
 * for triggers and solid colliders. Changes are found by flags and version numbers; TakeChanges
 * compares them and rebuilds what differs, bodies before colliders. A step then hands the
 * BodyStates to the solver, runs it, reads the results back, corrects contacts where only one side
 * may push, and writes the places to the objects. BodyState stands in the middle and remembers
 * what was last shown, so a place set from outside can be told from one written here.
 */
#include "engine/physics/PhysicsWorld.h"

#include "engine/object/Object.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/TriggerPairs.h"

#include <box2d/box2d.h>

namespace Engine {

static b2Vec2 ToSolver(Vector2 v) { return {v.X, v.Y}; }
static Vector2 FromSolver(const b2Vec2& v) { return {v.x, v.y}; }

// The turn about Z in radians: Z = W = 0.7071 gives a quarter of pi from atan2, doubled half of
// pi. Without the test for 0, an unturned object with W = -1 would read as a full turn.
static float AngleOf(const Object& object) {
    const Quaternion rotation = object.Rotation();
    return rotation.Z == 0 ? 0 : 2 * std::atan2(rotation.Z, rotation.W);
}

// --- who touches whom ---

class ContactRules final : public b2ContactFilter, public b2ContactListener {
public:
    explicit ContactRules(PhysicsWorld& world) : _world(world) {}

    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override { return _world.Collide(ColliderOf(a), ColliderOf(b)); }

    // Runs inside the solver's step, where bodies can't be moved. A one-sided push is therefore
    // noted in _oneSided and carried out by PushOneSided afterwards.
    void PreSolve(b2Contact* contact, const b2Manifold*) override {
        const Collider &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
        const bool aPushes = Pushes(a, b), bPushes = Pushes(b, a);
        if (aPushes && bPushes) return;
        Body* bodyA = BodyOf(contact->GetFixtureA());
        Body* bodyB = BodyOf(contact->GetFixtureB());
        const auto isMovable = [](const Body* body) { return body && body->Kind() == BodyKind::Dynamic; };
        // What can't be moved anyway needs no rule that spares it.
        if ((aPushes || !isMovable(bodyB)) && (bPushes || !isMovable(bodyA))) return;
        // Holds for this step only, as Box2D enables the contact again before the next one. If
        // neither pushes, or the one to be pushed isn't dynamic, nothing more happens and they
        // pass through each other.
        contact->SetEnabled(false);
        if (aPushes == bPushes || !isMovable(aPushes ? bodyB : bodyA)) return;
        b2WorldManifold manifold;
        contact->GetWorldManifold(&manifold);
        // Separation is negative in an overlap, so the smaller value is the deeper point: -0.03
        // and -0.01 give -0.03.
        const float gap =
            contact->GetManifold()->pointCount > 1 ? std::min(manifold.separations[0], manifold.separations[1]) : manifold.separations[0];
        const Vector2 normal = FromSolver(manifold.normal);  // from a to b
        if (aPushes) _world._oneSided.push_back({bodyB, bodyA, normal, gap});
        else _world._oneSided.push_back({bodyA, bodyB, -normal, gap});
    }

private:
    static Collider& ColliderOf(b2Fixture* fixture) { return *reinterpret_cast<Collider*>(fixture->GetUserData().pointer); }
    // Null for scenery, whose solver body is made without user data.
    static Body* BodyOf(b2Fixture* fixture) { return reinterpret_cast<Body*>(fixture->GetBody()->GetUserData().pointer); }
    // Both have to agree: the pusher sends force to the other's layer, and the pushed one receives
    // it from the pusher's.
    static bool Pushes(const Collider& pusher, const Collider& pushed) {
        return pusher.GetLayerOverrides().ForceSend.Contains(pushed.Owner().Layer()) &&
            pushed.GetLayerOverrides().ForceReceive.Contains(pusher.Owner().Layer());
    }

    PhysicsWorld& _world;
};

bool PhysicsWorld::Collide(const Collider& a, const Collider& b) const {
    const int layerA = a.Owner().Layer(), layerB = b.Owner().Layer();
    enum class Wish { None, Yes, No };
    // Within one collider, Exclude beats Include if both hold the layer.
    const auto wish = [](const LayerOverrides& overrides, int layer) {
        return overrides.Exclude.Contains(layer) ? Wish::No : overrides.Include.Contains(layer) ? Wish::Yes : Wish::None;
    };
    const LayerOverrides &rulesA = a.GetLayerOverrides(), &rulesB = b.GetLayerOverrides();
    const Wish wishA = wish(rulesA, layerB), wishB = wish(rulesB, layerA);
    // No wishes, so the table decides: for layers 3 and 5 it is bit 5 of entry 3. Only the entry
    // of a is read, so both entries must agree if the order of the two isn't to matter.
    if (wishA == Wish::None && wishB == Wish::None) return (CollidingLayers[static_cast<std::size_t>(layerA)] >> layerB & 1u) != 0;
    // A single wish counts alone, and two equal ones need no priority.
    if (wishA == Wish::None || wishB == Wish::None || wishA == wishB) return wishA == Wish::Yes || wishB == Wish::Yes;
    // Opposite wishes: the higher priority wins, and a tie means no contact.
    if (rulesA.Priority == rulesB.Priority) return false;
    return (rulesA.Priority > rulesB.Priority ? wishA : wishB) == Wish::Yes;
}

// --- the world ---

static std::unique_ptr<PhysicsWorld> current;

PhysicsWorld* PhysicsWorld::Current() { return current.get(); }
// Replaces a world that is already there, so a pointer from Current is good only until the next
// Install or Uninstall.
void PhysicsWorld::Install() { current = std::make_unique<PhysicsWorld>(); }
void PhysicsWorld::Uninstall() { current = nullptr; }

PhysicsWorld::PhysicsWorld()
    : _rules(std::make_unique<ContactRules>(*this)),
      _solver(std::make_unique<b2World>(b2Vec2(0, -9.81f))),
      _solidTree(std::make_unique<b2DynamicTree>()),
      _triggerTree(std::make_unique<b2DynamicTree>()) {
    CollidingLayers.fill(~0u);
    // The solver keeps bare pointers to the rules. _rules is declared before _solver and so is
    // destroyed after it.
    _solver->SetContactFilter(_rules.get());
    _solver->SetContactListener(_rules.get());
    // Nothing here is so thin and so fast that it could pass through something within one step.
    _solver->SetContinuousPhysics(false);
}

// Stands here because the unique_ptrs need the full types, which the header only declares.
PhysicsWorld::~PhysicsWorld() = default;

Vector2 PhysicsWorld::Gravity() const { return FromSolver(_solver->GetGravity()); }
void PhysicsWorld::SetGravity(Vector2 gravity) { _solver->SetGravity(ToSolver(gravity)); }

ColliderState& PhysicsWorld::StateOf(const Collider& collider) { return *collider._state; }

// Fills the gap with the last entry instead of shifting: taking index 1 from A, B, C leaves A, C,
// and C gets index 1. If the removed one is itself the last, its old index is written again, so
// callers set -1 afterwards.
template <class T>
static void Remove(std::vector<T*>& list, int index, auto stateOf) {
    list[static_cast<std::size_t>(index)] = list.back();
    stateOf(*list.back()).Index = index;
    list.pop_back();
}

// --- bodies come and go ---

void PhysicsWorld::Enter(Body& body) {
    BodyState& state = *body._state;
    // A body that enters again keeps its slot; the rest is renewed either way.
    if (state.Index < 0) {
        state.Index = static_cast<int>(_bodies.size());
        _bodies.push_back(&body);
    }
    // Only marks: the next Take makes or sets up the solver body. Force gathered before the entry
    // is dropped.
    state.IsStale = state.IsMassStale = state.HasTeleported = true;
    state.Force = {};
    state.Torque = 0;
    Renew(body);
}

// Only marks the colliders. Their next Take drops the fixtures and runs FindBody.
void PhysicsWorld::Renew(Body& body) {
    body.Owner().Visit([](Object& object) {
        for (Component* component : object.Components())
            if (auto* collider = dynamic_cast<Collider*>(component)) collider->_state->IsStale = true;
        return true;
    });
}

// The collider's Body must be set before. Nobody strikes a collider from this list when it changes
// to another body, so each addition sweeps out the dead, the departed and an older entry of the
// same collider.
void PhysicsWorld::Carry(Body& body, Collider& collider) {
    auto& carried = body._state->Carried;
    std::erase_if(carried, [&](const auto& other) { return !other || other == &collider || other->_state->Body != &body; });
    carried.emplace_back(&collider);
}

// Returns a list of its own, so callers can go through it while Carried changes.
std::vector<Ref<Collider>> PhysicsWorld::CarriedBy(const Body& body) {
    std::vector<Ref<Collider>> carried;
    for (const auto& collider : body._state->Carried)
        if (collider && collider->_state->Index >= 0 && collider->_state->Body == &body) carried.push_back(collider);
    return carried;
}

void PhysicsWorld::Suspend(Body& body) {
    if (body._state->Index < 0) return;
    for (const auto& collider : CarriedBy(body))
        if (collider) TriggerPairs::End(*collider);  // handlers of the exits may end others
}

void PhysicsWorld::Leave(Body& body) {
    BodyState& state = *body._state;
    if (state.Index < 0) return;
    // Fixtures go before the solver body: DestroyBody frees them too, and the colliders would be
    // left with dangling pointers.
    for (const auto& collider : CarriedBy(body)) {
        RemoveSolid(*collider);
        RemoveProxy(*collider->_state);
        collider->_state->IsStale = true;
    }
    if (state.Solid) _solver->DestroyBody(state.Solid);
    state.Solid = nullptr;
    Remove(_bodies, state.Index, [](Body& other) -> BodyState& { return *other._state; });
    state.Index = -1;
}

// Compares with what was shown, not with Position. Say a body is at x = 2 and shown between steps
// at 1.9: after scaling, the object still reads 1.9, so 2 stays. Moved to 3, it gets 3 as last and
// current place and isn't drawn sliding there.
void PhysicsWorld::TakePlacement(const Body& body) {
    BodyState& state = *body._state;
    const Object& object = body.Owner();
    if (state.WasPlaced && state.PlacementSeen == object.PlacementVersion()) return;
    state.PlacementSeen = object.PlacementVersion();
    const Vector2 position = object.Position();
    const float angle = AngleOf(object);
    // Somebody may have scaled the object, or moved it in depth: then it stays where the solver has it, not where it is shown.
    constexpr float Noise = 1e-4f;
    if (!state.WasPlaced || (position - state.ShownPosition).SquaredLength() > Noise * Noise) {
        state.Position = state.LastPosition = state.ShownPosition = position;
        state.HasTeleported = true;
    }
    // Judged apart from the place, so turning an object doesn't pull its position back to the
    // shown one.
    if (!state.WasPlaced || std::abs(angle - state.ShownAngle) > Noise) {
        state.Angle = state.LastAngle = state.ShownAngle = angle;
        state.HasTeleported = true;
    }
    state.WasPlaced = true;
}

void PhysicsWorld::Take(Body& body) {
    BodyState& state = *body._state;
    TakePlacement(body);
    if (!state.IsStale) return;
    state.IsStale = false;
    if (!state.Solid) {
        b2BodyDef definition;
        definition.userData.pointer = reinterpret_cast<std::uintptr_t>(&body);
        state.Solid = _solver->CreateBody(&definition);
    }
    // Indexed by the value of BodyKind, so the order has to follow that enum.
    constexpr b2BodyType Types[] = {b2_dynamicBody, b2_kinematicBody, b2_staticBody};
    const b2BodyType type = Types[static_cast<int>(body._kind)];
    // A fresh solver body is static. A change of type makes Box2D work out the mass from the
    // fixtures, so the body's own has to be set again.
    if (state.Solid->GetType() != type) {
        state.Solid->SetType(type);
        state.IsMassStale = true;
    }
    state.Solid->SetFixedRotation(body._freezeRotation);
    state.Solid->SetLinearDamping(body._linearDamping);
    state.Solid->SetAngularDamping(body._angularDamping);
    state.Solid->SetGravityScale(body._gravityScale);
    // Asleep, it wouldn't be moved by a new gravity scale.
    state.Solid->SetAwake(true);
}

// --- colliders come and go ---

void PhysicsWorld::Enter(Collider& collider) {
    ColliderState& state = *collider._state;
    if (state.Index < 0) {
        state.Index = static_cast<int>(_colliders.size());
        _colliders.push_back(&collider);
    }
    state.IsStale = true;
    state.IsLeaving = false;
}

// The collider stays in _colliders until Leave, and IsLeaving keeps Take from bringing it back
// while it is off. Solid and proxy go first, so handlers called through End no longer find it.
void PhysicsWorld::Suspend(Collider& collider) {
    ColliderState& state = *collider._state;
    if (state.Index < 0 || state.IsLeaving) return;
    state.IsLeaving = state.IsStale = true;
    RemoveSolid(collider);
    RemoveProxy(state);
    TriggerPairs::End(collider);
}

void PhysicsWorld::Leave(Collider& collider) {
    ColliderState& state = *collider._state;
    if (state.Index < 0) return;
    RemoveSolid(collider);
    RemoveProxy(state);
    Remove(_colliders, state.Index, [](Collider& other) -> ColliderState& { return *other._state; });
    state.Index = -1;
}

// IsInTriggerTree tells which tree gave out the proxy, as the collider may have changed between
// trigger and solid since. Among the movers the last entry fills the gap, and its Mover has to
// follow, or it would later overwrite another's entry.
void PhysicsWorld::RemoveProxy(ColliderState& state) {
    if (state.Proxy >= 0) (state.IsInTriggerTree ? _triggerTree : _solidTree)->DestroyProxy(state.Proxy);
    if (state.Mover >= 0) {
        StateOf(*_movers.back().Collider).Mover = state.Mover;
        _movers[static_cast<std::size_t>(state.Mover)] = _movers.back();
        _movers.pop_back();
    }
    state.Proxy = state.Mover = -1;
}

void PhysicsWorld::RemoveSolid(Collider& collider) {
    ColliderState& state = *collider._state;
    if (!state.Fixtures.empty()) {
        // The fixtures of one collider share one solver body. Destroying one makes Box2D reckon
        // the mass anew, hence IsMassStale.
        b2Body* solid = state.Fixtures.front()->GetBody();
        for (b2Fixture* fixture : state.Fixtures) solid->DestroyFixture(fixture);
        state.Fixtures.clear();
        if (state.Body) state.Body->_state->IsMassStale = true;
    }
    if (state.Scenery) _solver->DestroyBody(state.Scenery);
    state.Scenery = nullptr;
}

// The nearest body wins, beginning at the collider's own object. Disabled ones count too; only
// ending ones are passed over. With none found, the collider becomes scenery.
static Ref<Body> FindBody(const Collider& collider, auto isEnding) {
    for (Ref<Object> object = &collider.Owner(); object; object = object->Parent())
        for (Component* component : object->Components())
            if (auto* body = dynamic_cast<Body*>(component); body && !isEnding(*body)) return body;
    return {};
}

void PhysicsWorld::Take(Collider& collider) {
    ColliderState& state = *collider._state;
    const Object& object = collider.Owner();
    if (!state.IsStale && state.PlacementSeen == object.PlacementVersion() && state.Layer == object.Layer()) return;
    if (state.IsLeaving) {
        if (!collider.IsActiveAndEnabled()) return;
        state.IsLeaving = false;  // switched on again while others were told that it goes
    }
    // A new layer is treated like a new collider: the solver asks ShouldCollide for new pairs, so
    // old contacts would go on by the old layer.
    const bool isNew = state.IsStale || state.Layer != object.Layer();
    state.IsStale = false;
    state.PlacementSeen = object.PlacementVersion();
    state.Layer = object.Layer();
    if (isNew || (state.Body && !object.IsBelow(state.Body->Owner()))) {
        RemoveSolid(collider);
        state.Body = FindBody(collider, [](const Body& body) { return body._state->IsEnding; });
        if (state.Body) Carry(*state.Body, collider);
    }
    // Below a switched-off body it can't be found. It is no longer stale here, but Renew marks it
    // when the body enters again.
    if (state.Body && !state.Body->IsActiveAndEnabled()) {
        RemoveProxy(state);
        return;
    }
    state.HasMoved = true;
    state.Shapes.clear();
    collider.AddShapes(object.LocalToWorld(), state.Shapes);
    state.Bounds = BoundsOf(state.Shapes);
    PlaceMover(collider);
    if (!collider.IsTrigger()) MakeSolid(collider);
}

// What keeps moving just overwrites its entry, which spares the tree a removal and an insertion
// each time.
void PhysicsWorld::PlaceMover(Collider& collider) {
    ColliderState& state = *collider._state;
    const Mover mover{state.Bounds, &collider, collider.IsTrigger()};
    if (state.Mover >= 0) {
        _movers[static_cast<std::size_t>(state.Mover)] = mover;
        return;
    }
    RemoveProxy(state);
    state.Mover = static_cast<int>(_movers.size());
    _movers.push_back(mover);
}

void PhysicsWorld::EndMoves() {
    // Backwards, because RemoveProxy puts the last entry into slot i, and that one has been looked
    // at already. The mover is copied because its slot gets overwritten.
    for (std::size_t i = _movers.size(); i-- > 0;) {
        const Mover mover = _movers[i];
        ColliderState& state = StateOf(*mover.Collider);
        if (state.HasMoved) continue;
        RemoveProxy(state);
        state.IsInTriggerTree = mover.IsTrigger;
        const b2AABB box{{mover.Bounds.X, mover.Bounds.Y}, {mover.Bounds.Right(), mover.Bounds.Top()}};
        // The tree widens each box a little, so FindStill can also return colliders just beside
        // the area.
        state.Proxy = (mover.IsTrigger ? _triggerTree : _solidTree)->CreateProxy(box, mover.Collider);
    }
}

// Reckoning against a turning carrier leaves rounding errors, and new fixtures would lose their
// contacts. An origin off by 0.0005 still passes, one off by 0.002 doesn't.
static bool IsSame(const Matrix& a, const Matrix& b) {
    const auto isNear = [](Vector2 x, Vector2 y, float tolerance) { return (x - y).SquaredLength() < tolerance * tolerance; };
    return isNear(a.X, b.X, 1e-4f) && isNear(a.Y, b.Y, 1e-4f) && isNear(a.Origin, b.Origin, 1e-3f);
}

// Box2D copies the shape, so a local one will do. With density 1 a fixture weighs as much as its
// area, which UpdateMass scales to the body's mass.
static void AddFixture(b2Body& solid, const b2Shape& shape, Collider& collider, std::vector<b2Fixture*>& fixtures) {
    b2FixtureDef definition;
    definition.shape = &shape;
    definition.density = 1;
    definition.friction = 0.4f;
    definition.userData.pointer = reinterpret_cast<std::uintptr_t>(&collider);
    fixtures.push_back(solid.CreateFixture(&definition));
}

// The sum is twice the signed area: 2 for a unit square, -2 with the corners the other way round,
// as after mirroring. count must not exceed b2_maxPolygonVertices, the size of the array.
static void AddPolygon(b2Body& solid, const Vector2* points, int count, Collider& collider, std::vector<b2Fixture*>& fixtures) {
    b2Vec2 corners[b2_maxPolygonVertices];
    float area = 0;
    for (int i = 0; i < count; ++i) {
        corners[i] = ToSolver(points[i]);
        const Vector2 next = points[(i + 1) % count];
        area += points[i].X * next.Y - points[i].Y * next.X;
    }
    if (std::abs(area) < 1e-4f) return;  // an object scaled to nothing has nothing solid
    b2PolygonShape polygon;
    polygon.Set(corners, count);
    AddFixture(solid, polygon, collider, fixtures);
}

void PhysicsWorld::MakeSolid(Collider& collider) {
    ColliderState& state = *collider._state;
    const Object& object = collider.Owner();
    Matrix placement = object.LocalToWorld();
    // A solver body has no scale, so the carrier's scale stays in the shapes: with a carrier at x
    // = 10 and scale 2, a collider at local x = 1 gets x = 2 and double size.
    if (state.Body) {
        const Object& carrier = state.Body->Owner();
        placement =
            Matrix::Of(carrier.Position(), Quaternion::AboutZ(AngleOf(carrier) / RadiansPerDegree), {1, 1, 1}).Inverse() * placement;
    }
    // On a moving body this placement stays the same, so the fixtures survive. It is compared with
    // the one they were made for, so small shifts add up until they count.
    if ((!state.Fixtures.empty() || state.Scenery) && IsSame(placement, state.Placement)) return;
    RemoveSolid(collider);
    state.Placement = placement;
    b2Body* solid;
    if (state.Body) {
        // Solid has to exist before fixtures can be put on it.
        Take(*state.Body);
        solid = state.Body->_state->Solid;
        state.Body->_state->IsMassStale = true;
    } else {
        // Static and at the origin, so shapes in world space fit as they are.
        const b2BodyDef definition;
        solid = state.Scenery = _solver->CreateBody(&definition);
    }
    std::vector<Shape> shapes;
    collider.AddShapes(placement, shapes);
    for (const Shape& shape : shapes) {
        // Three or more points are a polygon, one is a circle, two are a capsule: a circle at each
        // end and a box between. With radius 0, one or two points give nothing solid.
        if (shape.Count > 2) {
            AddPolygon(*solid, shape.Points.data(), shape.Count, collider, state.Fixtures);
            continue;
        }
        for (int i = 0; i < shape.Count && shape.Radius > 0; ++i) {
            b2CircleShape circle;
            circle.m_p = ToSolver(shape.Points[static_cast<std::size_t>(i)]);
            circle.m_radius = shape.Radius;
            AddFixture(*solid, circle, collider, state.Fixtures);
        }
        if (shape.Count == 2) {
            // For points (0, 0) and (0, 2) with radius 0.5, side is (-0.5, 0), and the box runs
            // from (0.5, 0) over (0.5, 2) and (-0.5, 2) to (-0.5, 0).
            const Vector2 along = shape.Points[1] - shape.Points[0], side = Vector2{-along.Y, along.X}.Normalized() * shape.Radius;
            const Vector2 corners[] = {shape.Points[0] - side, shape.Points[1] - side, shape.Points[1] + side, shape.Points[0] + side};
            AddPolygon(*solid, corners, 4, collider, state.Fixtures);
        }
    }
}

// Adds to found without emptying it, and touching edges count. A collider is either among the
// movers or in a tree, so none comes twice.
void PhysicsWorld::FindNear(const Rect& area, bool triggers, std::vector<Collider*>& found) const {
    FindStill(area, triggers, found);
    const auto touches = [&area](const Rect& bounds) {
        return area.X <= bounds.Right() && bounds.X <= area.Right() && area.Y <= bounds.Top() && bounds.Y <= area.Top();
    };
    for (const Mover& mover : _movers)
        if (mover.IsTrigger == triggers && touches(mover.Bounds)) found.push_back(mover.Collider);
}

void PhysicsWorld::FindStill(const Rect& area, bool triggers, std::vector<Collider*>& found) const {
    struct Collect {
        const b2DynamicTree& Tree;
        std::vector<Collider*>& Found;
        // The tree calls this for each box that overlaps; true means go on.
        bool QueryCallback(int proxy) {
            Found.push_back(static_cast<Collider*>(Tree.GetUserData(proxy)));
            return true;
        }
    } collect{triggers ? *_triggerTree : *_solidTree, found};
    collect.Tree.Query(&collect, {{area.X, area.Y}, {area.Right(), area.Top()}});
}

// --- a step ---

void PhysicsWorld::TakeChanges() {
    // Bodies first, so their solver bodies are there when MakeSolid needs them.
    for (Body* body : _bodies) Take(*body);
    for (Collider* collider : _colliders) Take(*collider);
}

void PhysicsWorld::UpdateMass(Body& body) {
    BodyState& state = *body._state;
    state.IsMassStale = false;
    // Box2D gives the other kinds no mass. A later change to Dynamic marks it stale again in Take.
    if (body._kind != BodyKind::Dynamic) return;
    // The colliders tell where the weight lies, the body how much it is.
    state.Solid->ResetMassData();
    b2MassData mass;
    state.Solid->GetMassData(&mass);
    // A box of 2 by 1 weighs 2 for the solver, so for a body of mass 10 its inertia is taken times
    // 5. Without fixtures the inertia gets the same number as the mass, so torque can still turn
    // the body.
    if (state.Solid->GetFixtureList() && mass.mass > 0) mass.I *= body._mass / mass.mass;
    else mass = {0, b2Vec2_zero, body._mass};
    mass.mass = body._mass;
    state.Solid->SetMassData(&mass);
}

void PhysicsWorld::Prepare(Body& body) {
    BodyState& state = *body._state;
    b2Body& solid = *state.Solid;
    if (state.IsMassStale) UpdateMass(body);
    if (std::exchange(state.HasTeleported, false)) {
        solid.SetTransform(ToSolver(state.Position), state.Angle);
        solid.SetAwake(true);
    }
    // Where this step begins. PushOneSided and ShowBodies work with the way from here to the new
    // Position.
    state.LastPosition = state.Position;
    state.LastAngle = state.Angle;
    // The way divided by the time: 0.1 to go in a step of 0.02 s makes a speed of 5. The body's
    // own Velocity is left as it is.
    if (state.Goal) {
        // Straight there, whatever slows or pulls it.
        solid.SetLinearVelocity(ToSolver((*state.Goal - state.Position) / Time::FixedStep));
        solid.SetLinearDamping(0);
        solid.SetGravityScale(0);
    } else if (FromSolver(solid.GetLinearVelocity()) != state.Velocity) {
        solid.SetLinearVelocity(ToSolver(state.Velocity));
    }
    if (solid.GetAngularVelocity() != state.AngularVelocity) solid.SetAngularVelocity(state.AngularVelocity);
    // Both calls wake the body, so with zero they would keep a resting one from falling asleep.
    if (state.Force != Vector2()) solid.ApplyForceToCenter(ToSolver(state.Force), true);
    if (state.Torque != 0) solid.ApplyTorque(state.Torque, true);
    // Forces last one step; a steady push has to be added anew for each.
    state.Force = {};
    state.Torque = 0;
}

void PhysicsWorld::Finish(Body& body) {
    BodyState& state = *body._state;
    const b2Body& solid = *state.Solid;
    // Kinematic and static bodies land exactly on the goal, and the solver is told in the next
    // Prepare. A dynamic one stays where contacts let it get.
    if (state.Goal && body._kind != BodyKind::Dynamic) {
        state.Position = *state.Goal;
        state.HasTeleported = true;
    } else {
        state.Position = FromSolver(solid.GetPosition());
        // With a goal, the solver's velocity was only made up for the trip.
        if (!state.Goal) state.Velocity = FromSolver(solid.GetLinearVelocity());
    }
    state.Angle = solid.GetAngle();
    state.AngularVelocity = solid.GetAngularVelocity();
    if (state.Goal) state.IsStale = true;  // damping and gravity come back
    state.Goal.reset();
}

// Where only one of two bodies may push the other, the solver leaves both alone, and the other one is moved out of the way here.
void PhysicsWorld::PushOneSided() {
    for (const OneSidedContact& contact : _oneSided) {
        BodyState& pushed = *contact.Pushed->_state;
        const BodyState* pusher = contact.Pusher ? contact.Pusher->_state.get() : nullptr;
        // Gap is from before the bodies moved, so their motion relative to each other is added. At
        // gap 0.08 with the pusher coming 0.1 closer, -0.02 remains and the pushed one moves 0.02
        // along the normal. A second contact already sees that shift in Position. Without a pusher
        // body, the other side stands still.
        const Vector2 moved = pushed.Position - pushed.LastPosition - (pusher ? pusher->Position - pusher->LastPosition : Vector2());
        const float gap = contact.Gap + Vector2::Dot(moved, contact.Normal);
        if (gap < 0) {
            pushed.Position += contact.Normal * -gap;
            pushed.HasTeleported = true;
        }
        // Takes away only the part that runs into the pusher: velocity (3, -2) with normal (0, 1)
        // becomes (3, 0), so sliding goes on.
        const float approach = Vector2::Dot(pushed.Velocity - (pusher ? pusher->Velocity : Vector2()), contact.Normal);
        if (approach < 0) pushed.Velocity -= contact.Normal * approach;
    }
    _oneSided.clear();
}

void PhysicsWorld::Show(Body& body, Vector2 position, float angle) {
    BodyState& state = *body._state;
    Object& object = body.Owner();
    // Writes only what differs, so a resting object keeps its version and its colliders needn't be
    // taken again.
    if (position != state.ShownPosition) object.SetPosition({position.X, position.Y, object.Position().Z});
    if (angle != state.ShownAngle) object.SetRotation(Quaternion::AboutZ(angle / RadiansPerDegree));
    // Read back, since the object may give other numbers than it got: 7 radians return from
    // AngleOf as about -5.57. TakePlacement compares with such readings.
    state.ShownPosition = object.Position();
    state.ShownAngle = AngleOf(object);
    state.PlacementSeen = object.PlacementVersion();
}

// The loops are separate because PushOneSided needs the finished places of both bodies, and Show
// has to come after its corrections.
void PhysicsWorld::Step() {
    TakeChanges();
    for (Body* body : _bodies) Prepare(*body);
    _solver->Step(Time::FixedStep, 8, 3);
    for (Body* body : _bodies) Finish(*body);
    PushOneSided();
    for (Body* body : _bodies) Show(*body, body->_state->Position, body->_state->Angle);
    // The objects have moved, so shapes and bounds follow, and searches after the step see the new
    // places.
    TakeChanges();
}

void PhysicsWorld::ShowBodies() {
    const float fraction = Time::FixedFraction();
    for (Body* body : _bodies) {
        if (!body->_interpolate) continue;
        // Comes first, or a place set since the step would be overwritten.
        TakePlacement(*body);
        const BodyState& state = *body->_state;
        // From 1 to 2 with fraction 0.25, the object is shown at 1.25 while Position stays 2.
        // Solver angles run on past a full turn, so they can be blended plainly.
        if (state.LastPosition != state.Position || state.LastAngle != state.Angle)
            Show(*body, Vector2::Lerp(state.LastPosition, state.Position, fraction),
                state.LastAngle + (state.Angle - state.LastAngle) * fraction);
    }
}

}
