/*
 * Pins down the order of everything that happens in one frame. Callbacks, input, routines, tweens
 * and camera events all write their names into one shared list, which is compared after each
 * frame. Further tests show when a component that is switched on or marked for destruction in the
 * middle of a frame joins or leaves that order.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/routine/Task.h"
#include "engine/routine/Tween.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

std::vector<std::string> steps;

class Watcher : public Component {
public:
    void OnAction(InputAction&) { steps.push_back("action"); }
    void OnCamerasPlaced() { steps.push_back("cameras"); }
    void OnDrawing(Ref<Camera>) { steps.push_back("drawing"); }

protected:
    void OnStarted() override { steps.push_back("started"); }
    void OnFixed() override { steps.push_back("fixed"); }
    void OnFrame() override { steps.push_back("frame"); }
    void OnLate() override { steps.push_back("late"); }
    void OnDestroyed() override { steps.push_back("destroyed"); }

    REFLECTED
};

// Runs without end and waits before it writes, so starting it notes nothing. The step is taken by
// value because the routine outlives the call that passed it.
Routine Note(std::string step, WaitCondition::Moment moment) {
    while (true) {
        if (moment == WaitCondition::Moment::Routines) co_await NextFrame();
        else co_await MomentWait(moment);
        steps.push_back(step);
    }
}

}

REFLECT(Watcher, Engine::Component)
END

class LoopTests : public GameTest {
protected:
    LoopTests() { steps.clear(); }
    using Steps = std::vector<std::string>;
    Steps TakeSteps() { return std::exchange(steps, {}); }
};

// Much of the game relies on this without knowing it: a camera that follows, a fade that hides a cut, a click that is heard once.
TEST_F(LoopTests, EverythingHasItsTurnInTheFrame) {
    AddContent("input/actions.yaml", "type: InputActionTable\nMaps:\n  World:\n    Attack: [J]\n");
    const auto attack = InputActions::OfGame()->FindAction("World/Attack");
    attack->Enable();
    // Lets the action settle before the key goes down, so that J is a fresh press.
    Frames(1);
    Object::Create("Camera")->Add<Camera>();
    const auto watcher = Object::Create("Watcher")->Add<Watcher>();
    // Bound to the watcher, as are the two below, so they fall silent with it. That is how the
    // second frame shows that destruction comes before the cameras.
    attack->Performed.Add(Bind<&Watcher::OnAction>(watcher.Get()));
    VirtualCamera::CamerasPlaced.Add(Bind<&Watcher::OnCamerasPlaced>(watcher.Get()));
    Camera::BeforeDrawing.Add(Bind<&Watcher::OnDrawing>(watcher.Get()));
    StartRoutine(Note("physics routine", WaitCondition::Moment::PhysicsStep));
    StartRoutine(Note("routine", WaitCondition::Moment::Routines));
    StartRoutine(Note("end of frame", WaitCondition::Moment::EndOfFrame));
    // Lasts 10 seconds, far longer than the frames run here, so each tween notes its name in both.
    const auto tween = [](const char* name) { return Tween::Progress({}, [name](float) { steps.push_back(name); }, 10); };
    tween("tween");
    // On the physics clock it moves with the fixed step, before the frame callbacks, and not with
    // the other tween after the routines.
    tween("physics tween").SetClock(TweenClock::Physics);

    Hold(Key::J);
    Frames(1);
    EXPECT_EQ(TakeSteps(),
        (Steps{"action", "started", "fixed", "physics tween", "physics routine", "frame", "routine", "tween", "late", "cameras", "drawing",
            "end of frame"}));
    // Only marked here: the watcher still gets its fixed, frame and late calls in the coming
    // frame. The routines and tweens aren't tied to it and go on.
    watcher->Owner().Destroy();
    Frames(1);
    EXPECT_EQ(
        TakeSteps(), (Steps{"fixed", "physics tween", "physics routine", "frame", "routine", "tween", "late", "destroyed", "end of frame"}))
        << "what is destroyed in a frame is gone before the cameras look";
}

namespace {

// Switches the next one on in its own frame callback.
class Opener : public Component {
public:
    Ref<Object> Next;

protected:
    void OnFrame() override {
        if (Next) Next->SetActive(true);
    }

    REFLECTED
};

}

REFLECT(Opener, Engine::Component)
END

// Else one press would open a list and choose in it.
TEST_F(LoopTests, WhatIsSwitchedOnDuringAPhaseJoinsItInTheNextFrame) {
    const auto opener = Object::Create("Opener")->Add<Opener>();
    const auto list = Object::Create("List");
    list->SetActive(false);
    list->Add<Watcher>();
    // The opener has no Next yet, so this frame only gets it started.
    Frames(1);
    opener->Next = list;
    Frames(1);
    // The list is switched on during the frame phase. It misses that phase and the fixed step
    // before it, but is started and joins the late phase of the same frame.
    EXPECT_EQ(TakeSteps(), (Steps{"started", "late"}));
    Frames(1);
    EXPECT_EQ(TakeSteps(), (Steps{"fixed", "frame", "late"}));
}

TEST_F(LoopTests, AMarkedThingNeverStarts) {
    // Destroyed before its first frame, it goes without having been started or called.
    Object::Create("Twin")->Add<Watcher>()->Destroy();
    Frames(1);
    EXPECT_EQ(TakeSteps(), (Steps{"destroyed"}));
}
