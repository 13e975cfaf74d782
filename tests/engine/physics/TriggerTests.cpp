/*
 * Steps small scenes of circle colliders through frames and compares, letter for letter, what the
 * listeners on both sides of a trigger overlap wrote down. Add builds an object, with or without a
 * body, and hands back its listener; a test then steps frames, moves or ends something and reads
 * Heard. An overlap gives one enter in its first frame, a stay in each later one and one exit, so
 * the strings count frames as well.
 */
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "tests/fixture/GameTest.h"

#include <optional>

namespace PhysicsTests {

using namespace Engine;

// Writes down what it is told: "+" entered, "=" stays, "-" left, "off" disabled.
class Witness : public Component {
public:
    std::string Heard;
    std::function<void()> WhenEntered, WhenLeft;
    std::string WaitsForName;  // none: for everybody

protected:
    bool WaitsFor(const Collider& other) const override { return WaitsForName.empty() || other.Owner().Name() == WaitsForName; }
    void OnTriggerEnter(Ref<Collider>) override {
        Heard += "+";
        if (WhenEntered) WhenEntered();
    }
    void OnTriggerStay(Ref<Collider>) override { Heard += "="; }
    void OnTriggerExit(Ref<Collider> other) override {
        // An exit must still hand over a usable reference to the other collider; an empty one
        // leaves "?" and spoils the comparison.
        Heard += other ? "-" : "?";
        if (WhenLeft) WhenLeft();
    }
    void OnDisabled() override { Heard += "off"; }
    REFLECTED
};

class TriggerTest : public GameTest {
public:
    // An empty kind adds no body at all, which is a different case from a Static body.
    Ref<Witness> Add(std::string name, Vector2 position, std::optional<BodyKind> kind, bool isTrigger) {
        const auto object = Object::Create(std::move(name));
        object->SetPosition(position);
        if (kind) {
            const auto body = object->Add<Body>();
            body->SetKind(*kind);
            // With gravity a dynamic body would fall away from the spot where the test put it.
            body->SetGravityScale(0);
        }
        object->Add<CircleCollider>()->SetTrigger(isTrigger);
        return object->Add<Witness>();
    }
};

}

REFLECT(PhysicsTests::Witness, Engine::Component)
END

namespace PhysicsTests {

struct PairCase {
    std::optional<BodyKind> Area, Visitor;  // none: scenery
    bool VisitorIsTrigger, IsReported;
};

class TriggerPairTest : public TriggerTest, public testing::WithParamInterface<PairCase> {};

TEST_P(TriggerPairTest, ReportsEnterStayAndExitToBothSides) {
    const auto [areaKind, visitorKind, visitorIsTrigger, isReported] = GetParam();
    const auto area = Add("Area", {0, 0}, areaKind, true), visitor = Add("Visitor", {0.5f, 0}, visitorKind, visitorIsTrigger);
    Frames(100);  // resting for two seconds: nothing may fall asleep here
    visitor->Owner().SetPosition({3, 0});
    Frames(2);
    // Of the 100 frames the first gives "+" and the other 99 give "=". The move to x = 3 ends the
    // overlap, and the second frame after it must add nothing.
    const std::string expected = isReported ? "+" + std::string(99, '=') + "-" : "";
    EXPECT_EQ(area->Heard, expected);
    EXPECT_EQ(visitor->Heard, expected);
}

// Crosses four kinds with four kinds and the trigger flag, which makes 32 cases. A pair is
// reported once either side has a body: area || visitor asks whether the optionals hold a kind,
// not which one.
static std::vector<PairCase> AllPairs() {
    const std::optional<BodyKind> kinds[] = {BodyKind::Dynamic, BodyKind::Kinematic, BodyKind::Static, std::nullopt};
    std::vector<PairCase> cases;
    for (const auto area : kinds)
        for (const auto visitor : kinds)
            for (const bool isTrigger : {false, true}) cases.push_back({area, visitor, isTrigger, area || visitor});
    return cases;
}
// The test framework wants unique names of letters and digits; two sides without a body and a
// visitor that is a trigger give SceneryAndSceneryTrigger.
INSTANTIATE_TEST_SUITE_P(AllKinds, TriggerPairTest, testing::ValuesIn(AllPairs()), [](const auto& info) {
    const auto name = [](std::optional<BodyKind> kind) {
        return kind ? std::string(EnumTypeOf<BodyKind>().NameOf(static_cast<int>(*kind))) : "Scenery";
    };
    return name(info.param.Area) + "And" + name(info.param.Visitor) + (info.param.VisitorIsTrigger ? "Trigger" : "");
});

// The filter works for the listener that sets it: Passer has none and hears "+=" of the same
// overlap that Circle is silent about.
TEST_F(TriggerTest, WhoWaitsForOneHearsNothingOfTheCrowd) {
    const auto circle = Add("Circle", {}, std::nullopt, true), passer = Add("Passer", {}, BodyKind::Dynamic, false);
    circle->WaitsForName = "Hero";
    Frames(2);
    EXPECT_EQ(circle->Heard, "");
    EXPECT_EQ(passer->Heard, "+=");
    Add("Hero", {}, BodyKind::Dynamic, false);
    Frames(1);
    EXPECT_EQ(circle->Heard, "+");
    // Who comes to listen when everybody is inside already hears of them, too.
    const auto late = circle->Owner().Add<Witness>();
    Frames(2);
    EXPECT_NE(late->Heard, "");
}

TEST_F(TriggerTest, ABodyThatChangesItsKindStaysInside) {
    const auto area = Add("Area", {}, std::nullopt, true), walker = Add("Walker", {}, BodyKind::Static, false);
    Frames(1);
    // The walker starts as Static, so each round is a real change. Three rounds give three stays;
    // a body taken out and put back would show as "-+".
    for (const BodyKind kind : {BodyKind::Kinematic, BodyKind::Dynamic, BodyKind::Static}) {
        walker->Get<Body>()->SetKind(kind);
        Frames(1);
    }
    EXPECT_EQ(area->Heard, "+===");
}

// What ends an overlap at once, inside the call, before anybody hears that he is off.
TEST_F(TriggerTest, ExitComesInsideTheCallThatTakesAColliderAway) {
    struct Case {
        const char* Name;
        void (*End)(Object& visitor);
        const char* VisitorHeard;
    };
    for (const Case& test : {Case{"collider disabled", [](Object& o) { o.Get<Collider>()->SetEnabled(false); }, "+-"},
             Case{"body not simulated", [](Object& o) { o.Get<Body>()->SetSimulated(false); }, "+-"},
             Case{"object deactivated", [](Object& o) { o.SetActive(false); }, "+-off"},
             Case{"scene closed", [](Object& o) { Scene::Close(o.GetScene()); }, "+-off"}}) {
        const auto area = Add("Area", {}, std::nullopt, true);
        // Otherwise closing the scene in the last case would take the listening area away together
        // with the visitor.
        area->Owner().SurviveSceneLoads();
        const auto visitor = Add("Visitor", {}, BodyKind::Kinematic, false);
        // Heard is read after the visitor may have been destroyed, so its memory is held and
        // reached through a plain reference instead of the Ref.
        const MemoryHold hold(visitor.Get());
        const Witness& memory = *visitor;
        Frames(1);
        test.End(visitor->Owner());
        EXPECT_EQ(area->Heard, "+-") << test.Name;
        EXPECT_EQ(memory.Heard, test.VisitorHeard) << test.Name;
        Frames(2);
        EXPECT_EQ(area->Heard, "+-") << test.Name << ": told twice";
        area->Owner().Destroy();
        if (visitor) visitor->Owner().Destroy();
        Frames(1);
    }
}

TEST_F(TriggerTest, HandlersMayDestroyDeactivateAndCreate) {
    const auto trap = Add("Trap", {}, std::nullopt, true);
    const auto first = Add("First", {}, BodyKind::Dynamic, true), second = Add("Second", {}, BodyKind::Dynamic, true);
    Ref<Witness> made;
    trap->WhenEntered = [&] {
        // Made overlaps the trap as well and brings a second enter in a later frame, which must
        // not run the steps below again.
        if (made) return;
        second->Owner().SetActive(false);  // before it was told of anything
        first->Owner().Destroy();
        made = Add("Made", {}, BodyKind::Static, false);
    };
    Frames(1);
    EXPECT_EQ(trap->Heard, "+-");
    EXPECT_FALSE(first);
    EXPECT_EQ(second->Heard, "off");
    Frames(2);
    EXPECT_EQ(made->Heard, "+=");
}

TEST_F(TriggerTest, AnObjectSwitchedOnAgainDuringItsExitIsBack) {
    const auto area = Add("Area", {}, std::nullopt, true), visitor = Add("Visitor", {}, BodyKind::Kinematic, false);
    area->WhenLeft = [&] { visitor->Owner().SetActive(true); };
    Frames(1);
    // The exit handler switches the visitor on while this call is still switching it off; the next
    // frame then reports a new enter.
    visitor->Owner().SetActive(false);
    Frames(1);
    EXPECT_EQ(area->Heard, "+-+");
    // The handler refers to the local visitor, so it must not be called once this body has
    // returned.
    area->WhenLeft = nullptr;
}

TEST_F(TriggerTest, PartsOfOneBodyDontNoticeEachOther) {
    const auto npc = Add("Npc", {}, BodyKind::Static, false);
    // The ear has no body of its own and belongs to that of its parent, so the two overlapping
    // circles form no pair. The player brings another body and is heard in his first frame.
    const auto ear = Object::Create("Ear", &npc->Owner())->Add<CircleCollider>();
    ear->SetTrigger(true);
    const auto earWitness = ear->Owner().Add<Witness>();
    Frames(2);
    EXPECT_EQ(earWitness->Heard, "");
    Add("Player", {}, BodyKind::Dynamic, false);
    Frames(1);
    EXPECT_EQ(earWitness->Heard, "+");
}

}
