/*
 * Checks bodies, collision rules, collider shapes, spatial queries and path finding on small
 * scenes built in each test. Helpers place a collider first and then, where needed, a body without
 * gravity, so only what the test does moves it. Forces and moves take effect when frames run,
 * while queries answer at once from the current state. The navigation fixture adds a walkable area
 * to this and checks every path it gets against the walls.
 */
#include "engine/object/Loop.h"
#include "engine/object/Object.h"
#include "engine/object/Scene.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/BodyTweens.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CircleCollider.h"
#include "engine/physics/NavigationSurface.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/PolygonCollider.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

class PhysicsTest : public GameTest {
protected:
    template <class T = CircleCollider>
    static Ref<T> Add(Vector2 position, const char* name = "Thing") {
        const auto object = Object::Create(name);
        // Placed before the collider is added, so the collider never exists at the origin first.
        object->SetPosition(position);
        return object->Add<T>();
    }
    static Ref<BoxCollider> AddWall(Vector2 position, Vector2 size) {
        const auto wall = Add<BoxCollider>(position, "Wall");
        wall->SetSize(size);
        return wall;
    }
    static Ref<Body> AddBody(Vector2 position, BodyKind kind = BodyKind::Dynamic) {
        // The body gets a circle of radius 0.5, which many distances below rest on.
        const auto body = Add(position, "Body")->Owner().Add<Body>();
        body->SetKind(kind);
        // Without this, bodies would fall during the frames.
        body->SetGravityScale(0);
        return body;
    }
};

}

// The numbers of a character: pushed with his speed class's force, he walks at that speed and stands still at once.
TEST_F(PhysicsTest, WhatIsSentNowhereStaysWhereItIs) {
    const auto stone = Object::Create("Stone");
    stone->Add<CircleCollider>();
    stone->Add<Body>()->SetGravityScale(0);
    stone->SetPosition({3, 4});
    ExpectError("no number; it stays where it is in Stone");
    // One bad coordinate refuses the whole position, so the good 4 isn't taken over alone.
    stone->SetPosition({std::numeric_limits<float>::quiet_NaN(), 4});
    Frames(3);
    EXPECT_EQ(stone->Position(), (Vector3{3, 4}));
}

TEST_F(PhysicsTest, AWalkerReachesHisSpeedAndStops) {
    const auto body = AddBody({});
    body->SetMass(70);
    body->SetLinearDamping(100);
    for (int i = 0; i < 50; ++i) {
        // A force lasts for one step and has to be given anew each frame. 14000 on a mass of 70
        // accelerates by 200, which a damping of 100 balances at speed 2. Fifty frames make one
        // second, so he also comes about 2 far.
        body->AddForce({7000 * 2, 0});
        Frames(1);
    }
    EXPECT_NEAR(body->Velocity().X, 2, 0.01f);
    EXPECT_NEAR(body->Position().X, 2, 0.1f);
    Frames(100);
    // Exactly zero, not just slow: after 100 frames without force the body has come to rest.
    EXPECT_EQ(body->Velocity(), Vector2());
}

TEST_F(PhysicsTest, WallsStopWalkersAndPatrolsPushThem) {
    AddWall({2, 0}, {1, 10});
    const auto body = AddBody({});
    body->SetLinearDamping(10);
    for (int i = 0; i < 100; ++i) {
        body->AddForce({100, 0});
        Frames(1);
    }
    // The wall's near side is at 2 - 0.5 = 1.5, and the circle's radius of 0.5 keeps the centre at
    // 1.
    EXPECT_NEAR(body->Position().X, 1, 0.03f);
    const auto patrol = AddBody({-2, 0}, BodyKind::Kinematic);
    // Stands just where the patrol wants to go.
    AddBody({-1, 0})->SetLinearDamping(10);
    auto tween = MoveBodyTo(*patrol, {-1, 0}, 1);
    tween.SetEase(Ease::Linear);
    // Sixty frames are a little more than the tween's one second, so it has surely ended.
    Frames(60);
    EXPECT_EQ(patrol->Position(), Vector2(-1, 0));
    std::vector<Ref<Collider>> found;
    // The point lies within the patrol's circle around -1. Had the other body not been pushed
    // away, it would be found here as well.
    PhysicsQueries::AtPoint({-0.9f, 0}, {}, found);
    EXPECT_EQ(found.size(), 1u) << "the patrol walked into somebody";
}

TEST_F(PhysicsTest, AKinematicMoveArrivesExactlyInTheNextStep) {
    const auto body = AddBody({}, BodyKind::Kinematic);
    body->MoveTo({7, 3});
    // The move is only noted until the next step, so the old position still holds.
    EXPECT_EQ(body->Position(), Vector2());
    Frames(1);
    EXPECT_EQ(Vector2(body->Owner().Position()), Vector2(7, 3));
    // Whatever carried the body there must not carry it on afterwards.
    Frames(5);
    EXPECT_EQ(body->Position(), Vector2(7, 3));
}

TEST_F(PhysicsTest, WhoeverRanStopsWhereHisWayEnds) {
    const auto body = AddBody({});
    // Speed and spin from before the walk, which must not be left over at its end.
    body->SetVelocity({0, 4});
    body->SetAngularVelocity(90);
    MoveBodyAlong(*body, {{2, 0}, {2, 1}}, 3);
    // 150 frames are three seconds, enough for the way of 2 + 1 = 3 units.
    Frames(150);
    EXPECT_LT(Vector2::Distance(body->Position(), {2, 1}), 0.01f);
    EXPECT_EQ(body->AngularVelocity(), 0);
}

TEST_F(PhysicsTest, InterpolatedBodiesGlideBetweenSteps) {
    const auto body = AddBody({});
    body->SetInterpolated(true);
    body->SetVelocity({5, 0});
    float last = -1;
    for (int i = 0; i < 40; ++i) {
        // Frames of 0.005 are shorter than a physics step. At speed 5 each has to show 0.025 of
        // progress, where without interpolation the body would stand still and then jump.
        Clock.Advance(0.005);
        Loop::RunFrame();
        const float x = body->Owner().Position().X;
        // The first frames are left out, as there are no two steps to glide between yet.
        if (i > 8) EXPECT_NEAR(x - last, 0.025f, 0.003f) << "frame " << i;
        last = x;
    }
    // A position set by hand shows at once and isn't glided to.
    body->Owner().SetPosition({-3, 1});
    Clock.Advance(0.001);
    Loop::RunFrame();
    EXPECT_EQ(Vector2(body->Owner().Position()), Vector2(-3, 1));
}

TEST_F(PhysicsTest, LayersDecideWhoStandsInWhoseWay) {
    struct Case {
        const char* Name;
        bool LayersCollide;
        LayerOverrides Walker, Other;  // on layers 1 and 2
        bool Collides;
    };
    const LayerMask one = LayerMask::Of(1), two = LayerMask::Of(2);
    // Overrides beat the table. If the two sides disagree at equal priority, excluding wins;
    // otherwise the side with the higher priority decides.
    const Case cases[] = {{"by the table", true, {}, {}, true}, {"not by the table", false, {}, {}, false},
        {"excluded", true, {.Exclude = two}, {}, false}, {"included", false, {}, {.Include = one}, true},
        {"disagreeing equals", true, {.Exclude = two}, {.Include = one}, false},
        {"the higher priority decides", true, {.Exclude = two}, {.Priority = 1, .Include = one}, true}};
    for (const Case& test : cases) {
        Physics::SetLayersCollide(1, 2, test.LayersCollide);
        const auto walker = AddBody({});
        walker->Owner().SetLayer(1);
        walker->Get<Collider>()->SetLayerOverrides(test.Walker);
        const auto other = AddWall({2, 0}, {1, 1});
        other->Owner().SetLayer(2);
        other->SetLayerOverrides(test.Other);
        walker->SetVelocity({5, 0});
        // One second at speed 5 leads well past the wall, which begins at 1.5. Whoever is stopped
        // stands near 1, so 2 tells the two outcomes apart.
        Frames(50);
        EXPECT_EQ(walker->Position().X < 2, test.Collides) << test.Name;
        // Both go before the next case, or its walker would meet the old wall.
        walker->Owner().Destroy();
        other->Owner().Destroy();
        Frames(1);
    }
}

TEST_F(PhysicsTest, WhoSendsNoForcePushesNobodyButIsPushed) {
    const auto guest = AddBody({0, 0}), host = AddBody({2, 0});
    // An empty mask: the guest sends force to no layer, but still receives it.
    guest->Get<Collider>()->SetLayerOverrides({.ForceSend = {}});
    guest->SetVelocity({5, 0});
    Frames(50);
    EXPECT_NEAR(host->Position().X, 2, 1e-4f);
    // The guest is stopped although he can't push: two radii of 0.5 keep him 1 away from the host.
    EXPECT_NEAR(guest->Position().X, 1, 0.05f);
    // Now the host comes the other way and has to shove the guest along, so their distance stays
    // near 1.
    host->SetVelocity({-5, 0});
    Frames(10);
    EXPECT_LT(guest->Position().X, host->Position().X - 0.9f);
}

TEST_F(PhysicsTest, CollidersKnowTheirShape) {
    struct Case {
        const char* Name;
        Ref<Collider> Shape;
        Vector2 Inside, Outside, ClosestToOutside;
        Rect Bounds;
    };
    // Scale applies to radius and offset alike: the radius becomes 2 and the centre 10 + 2 = 12,
    // so the circle reaches from 10 to 14.
    const auto circle = Add<CircleCollider>({10, 0});
    circle->SetRadius(1);
    circle->SetOffset({1, 0});
    circle->Owner().SetLocalScale({2, 2, 1});
    const auto capsule = Add<CapsuleCollider>({0, 0});
    const auto turned = AddWall({0, 10}, {2, 2});
    // Turned by 45 degrees, the box reaches half its diagonal, √2 = 1.414, from its centre. So
    // 11.4 is just inside.
    turned->Owner().SetLocalRotation(Quaternion::AboutZ(45));
    const auto hook = Add<PolygonCollider>({20, 0});
    hook->SetPoints({{0, 0}, {3, 0}, {3, 1}, {1, 1}, {1, 3}, {0, 3}});  // an L
    // Shape questions have to be answered for inactive colliders, too.
    hook->Owner().SetActive(false);
    const float half = std::sqrt(2.0f);
    // The outside point of the L lies in its notch: the lower arm is 0.5 away, the upright one 1,
    // so the nearest point is straight below.
    const Case cases[] = {{"circle", circle, {13.5f, 0}, {15, 0}, {14, 0}, {10, -2, 4, 4}},
        {"capsule", capsule, {0, 0.99f}, {2, 0.5f}, {0.5f, 0.5f}, {-0.5f, -1, 1, 2}},
        {"turned box", turned, {0, 11.4f}, {0, 12}, {0, 10 + half}, {-half, 10 - half, 2 * half, 2 * half}},
        {"polygon, inactive", hook, {20.5f, 2}, {22, 1.5f}, {22, 1}, {20, 0, 3, 3}}};
    for (const Case& test : cases) {
        EXPECT_TRUE(test.Shape->Contains(test.Inside)) << test.Name;
        EXPECT_FALSE(test.Shape->Contains(test.Outside)) << test.Name;
        EXPECT_EQ(test.Shape->ClosestPoint(test.Inside), test.Inside) << test.Name;
        EXPECT_LT(Vector2::Distance(test.Shape->ClosestPoint(test.Outside), test.ClosestToOutside), 1e-4f) << test.Name;
        const Rect bounds = test.Shape->Bounds();
        EXPECT_LT((bounds.Position() - test.Bounds.Position()).Length() + (bounds.Size() - test.Bounds.Size()).Length(), 1e-4f)
            << test.Name;
    }
}

TEST_F(PhysicsTest, QueriesSeeThisFramesChangesInAStableOrder) {
    std::vector<Ref<Collider>> things;
    // Twenty circles within 0.19 of the origin, so the query below touches them all.
    for (int i = 0; i < 20; ++i) things.emplace_back(Add({static_cast<float>(i) * 0.01f, 0}));
    // Four things change without a frame in between: a trigger, another layer, a new place and a
    // disabled collider. The query has to leave out all four and keep the order of creation.
    things[3]->SetTrigger(true);
    things[4]->Owner().SetLayer(7);
    things[5]->Owner().SetPosition({50, 0});
    things[6]->SetEnabled(false);
    std::vector<Ref<Collider>> found;
    PhysicsQueries::InCircle({}, 0.2f, {.Layers = LayerMask::Of(0), .WithTriggers = false}, found);
    std::vector<Ref<Collider>> expected = things;
    expected.erase(expected.begin() + 3, expected.begin() + 7);
    EXPECT_EQ(found, expected);
    PhysicsQueries::InCircle({50, 0}, 0.2f, {}, found);
    EXPECT_EQ(found, std::vector{things[5]});
    std::vector<CastHit> hits;
    // No direction, so only what overlaps at the start is hit. The default filter takes triggers
    // and all layers, which leaves out just the moved and the disabled one: 20 - 2 = 18.
    PhysicsQueries::CastCircle({}, 0.2f, {}, std::numeric_limits<float>::infinity(), {}, hits);
    EXPECT_EQ(hits.size(), 18u);
}

// The player feels his way along walls with this.
TEST_F(PhysicsTest, ACapsuleCastFindsWallsAndTheirNormals) {
    const auto self = Add<CapsuleCollider>({});
    const auto slope = AddWall({2, 0}, {1, 20});
    slope->Owner().SetLocalRotation(Quaternion::AboutZ(30));
    const auto behind = AddWall({4, 0}, {1, 20});
    std::vector<CastHit> hits;
    PhysicsQueries::CastCapsule({}, {1, 2}, CapsuleDirection::Vertical, {1, 0}, 5, {}, hits);
    ASSERT_EQ(hits.size(), 3u);
    // The cast starts inside this capsule and reports it first at distance 0, so callers have to
    // pass over themselves.
    EXPECT_EQ(hits[0].Collider, self);
    EXPECT_EQ(hits[0].Distance, 0);
    EXPECT_EQ(hits[1].Collider, slope);
    // 0.5236 is 30 degrees in radians. The normal points back at the caster and is turned with the
    // wall.
    EXPECT_NEAR(hits[1].Normal.X, -std::cos(0.5236f), 1e-3f);
    EXPECT_NEAR(hits[1].Normal.Y, -std::sin(0.5236f), 1e-3f);
    EXPECT_EQ(hits[2].Collider, behind);
    // From the capsule's side at 0.5 to the wall's side at 3.5.
    EXPECT_NEAR(hits[2].Distance, 3, 0.002f);
    // Too short to reach a wall. The list is filled anew, so the three earlier hits are gone.
    PhysicsQueries::CastCapsule({}, {1, 2}, CapsuleDirection::Vertical, {1, 0}, 0.1f, {}, hits);
    EXPECT_EQ(hits.size(), 1u);
}

// --- ways ---

class NavigationTest : public PhysicsTest {
protected:
    NavigationTest() {
        // The area is 20 by 20 around the origin and a trigger, so it doesn't count as a wall
        // itself. A walker needs 0.3 of room on each side.
        OpenScene(
            "objects:\n"
            "  Area:\n"
            "    BoxCollider: {_isTrigger: true, _size: 20 20}\n"
            "    NavigationSurface: {_area: Area, _walkerRadius: 0.3}\n");
        Surface = FindFirst<NavigationSurface>();
    }
    // The path's length, or -1 without one; every stretch must keep its distance from all walls.
    float Walk(Vector2 from, Vector2 to) {
        NavigationPath path;
        if (!NavigationSurface::FindPath(from, to, path)) return -1;
        EXPECT_EQ(path.Corners.front(), from);
        float length = 0;
        for (std::size_t i = 1; i < path.Corners.size(); ++i) {
            const Vector2 way = path.Corners[i] - path.Corners[i - 1];
            std::vector<CastHit> hits;
            // Cast thinner than the walker's 0.3, so that small inaccuracies of the path don't
            // count as running into a wall.
            PhysicsQueries::CastCircle(path.Corners[i - 1], 0.1f, way, way.Length(), {.WithTriggers = false}, hits);
            EXPECT_TRUE(hits.empty()) << "stretch " << i << " runs into a wall";
            length += way.Length();
        }
        // Set only when a path was found; after -1 both still hold the values of the walk before.
        End = path.Corners.back();
        Corners = path.Corners.size();
        return length;
    }
    Ref<NavigationSurface> Surface;
    Vector2 End;
    std::size_t Corners = 0;
};

TEST_F(NavigationTest, WalksStraightRoundCornersOrNotAtAll) {
    Surface->Rebuild();
    EXPECT_NEAR(Walk({-5, 1}, {5, 2}), std::sqrt(101.0f), 1e-3f);
    // Only start and goal: a free way gets no corners between.
    EXPECT_EQ(Corners, 2u);

    AddWall({0, 0}, {1, 10});
    // Walls count from the next rebuild on.
    Surface->Rebuild();
    // Widened by the walker's 0.3, the wall's corners lie at 0.8 and 5.3. The way is 2.2 across
    // and 5.3 up, 1.6 over the top and down again, about 13.1; the surface may be somewhat coarser
    // than that.
    EXPECT_NEAR(Walk({-3, 0}, {3, 0}), 2 * std::hypot(2.2f, 5.3f) + 1.6f, 0.6f);
    EXPECT_LE(Corners, 5u);
    EXPECT_EQ(End, Vector2(3, 0));

    // Longer than the area is high, so there is no way round.
    AddWall({0, 0}, {1, 30});
    Surface->Rebuild();
    EXPECT_EQ(Walk({-3, 0}, {3, 0}), -1);
    // The goal lies outside the area, which ends at 10.
    EXPECT_EQ(Walk({-3, 0}, {30, 0}), -1);
}

TEST_F(NavigationTest, AGoalInsideAWallIsMovedBesideIt) {
    AddWall({4, 0}, {2, 2});
    Surface->Rebuild();
    EXPECT_GT(Walk({0, 0}, {3.5f, 0}), 0);
    // The wall begins at 3, and the walker's 0.3 puts the nearest free place at about 2.7 or
    // slightly before it.
    EXPECT_NEAR(End.X, 2.6f, 0.15f);
}

TEST_F(NavigationTest, PeopleDontBlockTheWayAndTheAreaMoves) {
    AddBody({2, 0}, BodyKind::Static);
    // The area now reaches from 20 to 40 across, so the origin is no longer part of it.
    Surface->RebuildAround({30, 0});
    EXPECT_TRUE(Surface->IsInArea({35, 0}));
    EXPECT_FALSE(Surface->IsInArea({0, 0}));
    EXPECT_EQ(Walk({25, 0}, {35, 0}), 10);
}
