/*
 * Checks when components are created, enabled, started, called each frame, disabled and destroyed,
 * and what happens when they interfere from inside those calls. A witness component notes each
 * call under its label in one shared list. Its hooks let a test switch, move, destroy or throw at
 * exactly that moment. Tests take the list, which empties it, and compare it with the expected
 * order.
 */
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

std::vector<std::string> calls;

class Witness : public Component {
public:
    std::string Label;
    // The hooks run after the note is taken, so calls they set off stand behind the call that
    // caused them.
    void (*WhenCreated)(Witness&) = nullptr;
    void (*WhenEnabled)(Witness&) = nullptr;
    void (*WhenDisabled)(Witness&) = nullptr;

protected:
    void Note(const char* call) { calls.push_back(Label + " " + call); }
    void OnCreated() override {
        Note("created");
        if (WhenCreated) WhenCreated(*this);
    }
    void OnEnabled() override {
        Note("enabled");
        if (WhenEnabled) WhenEnabled(*this);
    }
    void OnStarted() override { Note("started"); }
    void OnFrame() override { Note("frame"); }
    void OnDisabled() override {
        Note("disabled");
        if (WhenDisabled) WhenDisabled(*this);
    }
    void OnDestroyed() override { Note("destroyed"); }

    REFLECTED
};

// Its order of -1 puts it before plain witnesses, even when it was added after them.
class EarlyWitness : public Witness {
    REFLECTED
};

}

REFLECT(Witness, Engine::Component)
END
REFLECT(EarlyWitness, Witness)
    ORDER(-1)
END

class LifecycleTests : public GameTest {
protected:
    LifecycleTests() { calls.clear(); }

    template <class T = Witness>
    Ref<T> Make(std::string label, Ref<Object> parent = {}) {
        auto witness = Object::Create(label, parent)->Add<T>();
        // Under an active parent Add has already called OnCreated and OnEnabled, so those notes
        // lack the label. Tests clear the list after making such witnesses.
        witness->Label = label;
        return witness;
    }
    using Calls = std::vector<std::string>;
    Calls TakeCalls() { return std::exchange(calls, {}); }
};

TEST_F(LifecycleTests, CallsComeInOrderAndEndWithDestruction) {
    auto late = Make("late");
    Make<EarlyWitness>("early");
    calls.clear();
    Frames(1);
    EXPECT_EQ(TakeCalls(), (Calls{"early started", "late started", "early frame", "late frame"}));
    late->Owner().Destroy();
    // Marking twice must not end it twice: "disabled" and "destroyed" are expected once each.
    late->Owner().Destroy();
    EXPECT_TRUE(late) << "a marked thing lives on until the frame's destruction";
    Frames(1);
    EXPECT_EQ(TakeCalls(), (Calls{"early frame", "late frame", "late disabled", "late destroyed"}));
    EXPECT_FALSE(late);
    EXPECT_THROW(late->Label.clear(), NullReferenceError);
}

TEST_F(LifecycleTests, AnObjectThatSwitchesItselfOffWhileItIsSwitchedOnStaysOff) {
    auto parent = Object::Create("parent");
    auto first = Make("first", parent);
    auto second = Make("second", parent);
    Frames(1);
    parent->SetActive(false);
    calls.clear();
    // The parent goes off while it is still switching its children on. The first is disabled
    // again, and the second must hear neither call.
    first->WhenEnabled = [](Witness& witness) { witness.Owner().Parent()->SetActive(false); };
    parent->SetActive(true);
    EXPECT_EQ(TakeCalls(), (Calls{"first enabled", "first disabled"}));
    EXPECT_FALSE(second->IsActiveAndEnabled());
}

TEST_F(LifecycleTests, AHandleNeverReadsAnotherThingAtTheSamePlace) {
    auto gone = Make("gone");
    gone->Owner().Destroy();
    Frames(1);
    // Many newcomers of the same type make it likely that one gets the freed memory. The old
    // handle has to stay empty all the same.
    for (int i = 0; i < 100; ++i) Make("new");
    EXPECT_FALSE(gone);
    EXPECT_EQ(gone, Ref<Witness>());
}

TEST_F(LifecycleTests, AnErrorInOneComponentDoesNotStopTheNext) {
    auto bad = Make("bad");
    Make("good");
    bad->WhenEnabled = [](Witness&) { throw ArgumentError("broken on purpose"); };
    // Off first, so that switching on calls the hook that throws.
    bad->SetEnabled(false);
    // Announced before it happens, since the error is reported and not thrown to the caller.
    ExpectError("broken on purpose");
    bad->SetEnabled(true);
    calls.clear();
    Frames(1);
    EXPECT_EQ(TakeCalls(), (Calls{"bad started", "good started", "bad frame", "good frame"}));
}

TEST_F(LifecycleTests, WhatWasNeverActiveIsCreatedAtItsFirstActivationAndMayRefuseIt) {
    auto parent = Object::Create("parent");
    parent->SetActive(false);
    auto shy = Make("shy", parent);
    EXPECT_EQ(TakeCalls(), Calls{});
    // Switching off inside OnCreated keeps OnEnabled from following. Once the object is switched
    // on later it is enabled, but not created a second time.
    shy->WhenCreated = [](Witness& witness) { witness.Owner().SetActive(false); };
    parent->SetActive(true);
    Frames(1);
    EXPECT_EQ(TakeCalls(), (Calls{"shy created"})) << "no later call follows";
    shy->Owner().SetActive(true);
    EXPECT_EQ(TakeCalls(), (Calls{"shy enabled"}));
}

TEST_F(LifecycleTests, WhileAParentGoesOffItsChildrenMaySwitchOffMoveAndDestroy) {
    auto parent = Object::Create("parent");
    auto first = Make("first", parent), second = Make("second", parent), third = Make("third", parent);
    // The first is already going off, so switching itself off adds no second call. The second then
    // marks its siblings for destruction, sparing itself. The third leaves the inactive parent, is
    // enabled again at once, and still goes with the others in the next frame.
    first->WhenDisabled = [](Witness& witness) { witness.Owner().SetActive(false); };
    second->WhenDisabled = [](Witness& witness) { witness.Owner().Parent()->DestroyChildren(&witness.Owner()); };
    third->WhenDisabled = [](Witness& witness) { witness.Owner().SetParent(nullptr); };
    calls.clear();
    parent->SetActive(false);
    EXPECT_EQ(TakeCalls(), (Calls{"first disabled", "second disabled", "third disabled", "third enabled"}))
        << "outside its parent it is active again";
    Frames(1);
    EXPECT_FALSE(first || third);
    parent->SetActive(true);
    EXPECT_TRUE(second->IsActiveAndEnabled());
}
