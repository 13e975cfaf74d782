/*
 * Measures physics in worlds of growing difficulty: the bare solver, the engine's step with walls
 * and walkers, crowds of trigger circles, and single queries. The engine's loops share one order:
 * step the world, update the trigger pairs from it, then deliver what was found to the components.
 * Places come from a generator with a fixed seed or from a grid, so each run meets the same world.
 * Whatever starts the engine also stops it, since the next benchmark starts its own.
 */
#include "engine/Engine.h"
#include "engine/object/Object.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CircleCollider.h"
#include "engine/physics/NavigationSurface.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/TriggerPairs.h"

#include <benchmark/benchmark.h>
#include <box2d/box2d.h>

using namespace Engine;

namespace {

// The circle of an enemy that notices the player.
class Watch : public Component {
protected:
    void OnTriggerEnter(Ref<Collider>) override { ++Seen; }
    void OnTriggerStay(Ref<Collider>) override { ++Seen; }
    // Decides whether a benchmark sees any callbacks. In PeopleWithCircles nobody has this tag, so
    // the circles wait in vain; in SwitchingOff everybody has it.
    bool WaitsFor(const Collider& other) const override { return other.Owner().Tag() == "Player"; }

    int Seen = 0;

    REFLECTED
};

// On a square of 200 by 200 that is one wall to 10 square units and one walker to about 133.
constexpr int Walls = 4000, Walkers = 300;
constexpr float Width = 200;

// A large piece of the world: houses and trees, some areas, and people who walk about.
struct TestWorld {
    std::vector<Ref<Body>> Bodies;

    TestWorld() {
        EngineOptions options;
        options.Screen = Display::None;
        StartEngine(options);
        RandomGenerator dice(1);
        const auto place = [&](const char* name) {
            const auto object = Object::Create(name);
            const float x = dice.Range(0.0f, Width), y = dice.Range(0.0f, Width);
            object->SetPosition({x, y});
            return object;
        };
        for (int i = 0; i < Walls; ++i) place("Wall")->Add<BoxCollider>();
        for (int i = 0; i < Walkers; ++i) {
            const auto area = place("Area")->Add<CircleCollider>();
            area->SetRadius(3);
            // Areas notice who is inside but stop nobody, and they have no body of their own.
            area->SetTrigger(true);
            const auto walker = place("Walker");
            walker->Add<CapsuleCollider>();
            const auto body = walker->Add<Body>();
            body->SetMass(70);
            // So strong that a walker keeps going only as long as it is pushed in each step.
            body->SetLinearDamping(100);
            body->SetGravityScale(0);
            body->SetRotationFrozen(true);
            Bodies.push_back(body);
        }
        for (int i = 0; i < 2; ++i) {  // then it is known what stands still
            PhysicsWorld::Current()->Step();
            TriggerPairs::Current().Update(*PhysicsWorld::Current());
        }
    }
    ~TestWorld() { StopEngine(); }
};

// The solver alone, with the same things in it.
void BareSolverStep(benchmark::State& state) {
    b2World world(b2Vec2_zero);
    // The same seed, ranges and order as in TestWorld, so the walls stand in the same places. The
    // walkers don't: there an area takes its place before each of them.
    RandomGenerator dice(1);
    const auto add = [&](b2BodyType type, const b2Shape& shape) {
        b2BodyDef definition;
        definition.type = type;
        definition.linearDamping = 100;
        definition.fixedRotation = true;
        const float x = dice.Range(0.0f, Width), y = dice.Range(0.0f, Width);
        definition.position.Set(x, y);
        b2Body* body = world.CreateBody(&definition);
        // Box2D copies the shape into the fixture, so one box and one circle serve for all bodies.
        // The density of 1 gives moving bodies their mass.
        body->CreateFixture(&shape, 1);
        return body;
    };
    b2PolygonShape box;
    // Half widths, so the box measures 1 by 1.
    box.SetAsBox(0.5f, 0.5f);
    for (int i = 0; i < Walls; ++i) add(b2_staticBody, box);
    b2CircleShape circle;
    circle.m_radius = 0.5f;
    std::vector<b2Body*> bodies;
    for (int i = 0; i < Walkers; ++i) bodies.push_back(add(b2_dynamicBody, circle));
    for (auto _ : state) {
        // A circle of radius 0.5 weighs about 0.785, so a force of 200 speeds it up by about 255.
        // A step of 0.02 adds 5.1 to its velocity, and damping then divides by 1 + 0.02 * 100 = 3,
        // so it settles near 2.5 units per second. The last argument wakes bodies that sleep.
        for (b2Body* body : bodies) body->ApplyForceToCenter({200, 100}, true);
        world.Step(0.02f, 8, 3);
    }
}
BENCHMARK(BareSolverStep)->Unit(benchmark::kMicrosecond);

void PhysicsStep(benchmark::State& state) {
    TestWorld world;
    for (auto _ : state) {
        // Divided by the mass of 70 this is an acceleration of 200 and 100. The force is given
        // anew before each step, so that the walkers don't come to rest.
        for (const auto& body : world.Bodies) body->AddForce({14000, 7000});
        PhysicsWorld::Current()->Step();
        TriggerPairs::Current().Update(*PhysicsWorld::Current());
        TriggerPairs::Current().Deliver();
    }
}
BENCHMARK(PhysicsStep)->Unit(benchmark::kMicrosecond);

// 500 people with a circle each that waits for the player, on a square of the given width: close together they may cost at most three
// times as much as spread out.
void PeopleWithCircles(benchmark::State& state) {
    EngineOptions options;
    options.Screen = Display::None;
    StartEngine(options);
    RandomGenerator dice(1);
    // At 200 there are 80 square units to a person, at 25 only 1.25. A circle of radius 2 covers
    // about 12.6, so in the dense crowd around ten people are in each circle, in the loose one
    // hardly any.
    const auto width = static_cast<float>(state.range(0));
    std::vector<Ref<Body>> bodies;
    for (int i = 0; i < 500; ++i) {
        const auto person = Object::Create("Person");
        const float x = dice.Range(0.0f, width), y = dice.Range(0.0f, width);
        person->SetPosition({x, y});
        const auto collider = person->Add<CapsuleCollider>();
        // As triggers people don't push each other apart, so the crowd stays dense and the pairs
        // are measured, not collisions.
        collider->SetTrigger(true);
        bodies.push_back(person->Add<Body>());
        bodies.back()->SetGravityScale(0);
        // A child of the person, so it goes along when the body moves.
        const auto circle = Object::Create("Circle", &*person)->Add<CircleCollider>();
        circle->SetRadius(2);
        circle->SetTrigger(true);
        circle->Owner().Add<Watch>();
    }
    for (auto _ : state) {
        for (const auto& body : bodies) body->AddForce({dice.Range(-1.0f, 1.0f), dice.Range(-1.0f, 1.0f)});
        PhysicsWorld::Current()->Step();
        TriggerPairs::Current().Update(*PhysicsWorld::Current());
        TriggerPairs::Current().Deliver();
    }
    StopEngine();
}
BENCHMARK(PeopleWithCircles)->Arg(200)->Arg(25)->Unit(benchmark::kMicrosecond);

// People are switched off, each beside a circle that waits for somebody. Four times as many may cost four times as much.
void SwitchingOff(benchmark::State& state) {
    EngineOptions options;
    options.Screen = Display::None;
    StartEngine(options);
    // The parent of the people but not of the circles: one call switches off everybody, while the
    // circles stay and lose what they held.
    const auto crowd = Object::Create("Crowd");
    for (int i = 0; i < state.range(0); ++i) {
        // A hundred to a row, three units apart: number 250 is at (150, 6). More people make the
        // grid longer, not denser, so the work for each stays the same.
        const Vector3 place{static_cast<float>(i % 100) * 3, static_cast<float>(i / 100) * 3, 0};
        const auto person = Object::Create("Person", &*crowd);
        person->SetTag("Player");
        person->SetPosition(place);
        person->Add<CapsuleCollider>();
        person->Add<Body>()->SetGravityScale(0);
        const auto circle = Object::Create("Circle");
        circle->SetPosition(place);
        circle->Add<CircleCollider>()->SetTrigger(true);
        circle->Add<Watch>();
    }
    for (auto _ : state) {
        state.PauseTiming();
        // Untimed: all come back, and two full rounds let the circles find them again. Without
        // these there would be no pairs to end.
        crowd->SetActive(true);
        for (int i = 0; i < 2; ++i) {
            PhysicsWorld::Current()->Step();
            TriggerPairs::Current().Update(*PhysicsWorld::Current());
            TriggerPairs::Current().Deliver();
        }
        state.ResumeTiming();
        // Only this call is timed. What it leaves for the next step falls into the pause.
        crowd->SetActive(false);
    }
    StopEngine();
}
BENCHMARK(SwitchingOff)->Arg(250)->Arg(1000)->Arg(4000)->Unit(benchmark::kMicrosecond);

void CapsuleCast(benchmark::State& state) {
    TestWorld world;
    std::vector<CastHit> hits;
    // The hits go into the same vector each time, so its memory can be used again. Nothing steps
    // the world here, so each cast meets the same things.
    for (auto _ : state) PhysicsQueries::CastCapsule({100, 100}, {1, 2}, CapsuleDirection::Vertical, {1, 0}, 0.1f, {}, hits);
}
BENCHMARK(CapsuleCast)->Unit(benchmark::kMicrosecond);

// Must fit into a frame: a tap outside the known area does it at once.
void RebuildAndFindPath(benchmark::State& state) {
    TestWorld world;
    const auto area = Object::Create("Area")->Add<BoxCollider>();
    area->SetTrigger(true);
    // A square of 40 around (100, 100) reaches from 80 to 120, so both ends of the path below are
    // 2 units inside it.
    area->SetSize({40, 40});
    const auto surface = area->Owner().Add<NavigationSurface>();
    surface->SetArea(area);
    NavigationPath path;
    for (auto _ : state) {
        surface->RebuildAround({100, 100});
        benchmark::DoNotOptimize(NavigationSurface::FindPath({82, 82}, {118, 118}, path));
    }
}
BENCHMARK(RebuildAndFindPath)->Unit(benchmark::kMicrosecond);

}

REFLECT(Watch, Engine::Component)
END
