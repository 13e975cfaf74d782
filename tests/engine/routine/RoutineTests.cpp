/*
 * Runs coroutines in a game that is stepped by hand and checks how far they get in each frame. The
 * routines add letters to the shared trace as they pass, and Guarded adds one when its coroutine
 * frame is torn down, so a single string shows both progress and the order of cleanup. The fixture
 * clears trace before a test, and TakeTrace empties it on reading, so a comparison covers what
 * happened since the last one.
 */
#include "engine/object/Reflect.h"
#include "engine/routine/Task.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

std::string trace;

struct Guarded {
    explicit Guarded(char name) : Name(name) {}
    ~Guarded() { trace += Name; }
    char Name;
};

class Runner : public Component {
public:
    Routine Count(int frames) {
        for (int i = 0; i < frames; ++i) {
            trace += '.';
            co_await NextFrame();
        }
        trace += '!';
    }
    // Has to run inside the routine that Handle names. The stop takes effect at the next co_await,
    // so 'a' is written and 'b' is not, even though the condition there already holds.
    Routine StopItself() {
        const Guarded guard('g');
        Handle.Stop();
        trace += 'a';
        co_await Until([] { return true; });
        trace += 'b';
    }
    Routine ReadAfterTheEnd() {
        co_await Engine::Frames(2);
        trace += Lives() ? 'y' : 'n';
        trace += Letter;
    }
    RoutineHandle Handle;
    char Letter = 'L';

    REFLECTED
};

Routine Inner() {
    const Guarded guard('i');
    co_await NextFrame();
    trace += '1';
}
Routine Outer() {
    const Guarded guard('o');
    co_await Inner();
    trace += '2';
    co_await NextFrame();
    trace += '3';
}
Routine Nothing() { co_return; }
Routine Fail() {
    co_await NextFrame();
    throw ArgumentError("broken on purpose");
}
Routine Catch() {
    try {
        co_await Fail();
    } catch (const ArgumentError&) {
        trace += 'c';
    }
    // Nobody catches this second failure, so it leaves the routine and goes to the report.
    co_await Fail();
}
Routine ManyEndsAtOnce(int count) {
    for (int i = 0; i < count; ++i) co_await Nothing();
    trace += 'd';
}
Routine Endless() {
    while (true) co_await Until([] { return true; });
}
Routine Moments() {
    co_await PhysicsStep();
    trace += 'p';
    co_await EndOfFrame();
    trace += 'e';
    // The routine already stands at the end of a frame, so this waits for the end of the following
    // one.
    co_await EndOfFrame();
    trace += 'E';
    co_await NextFrame();
    trace += 'n';
}

}

REFLECT(Runner, Engine::Component)
END

class RoutineTests : public GameTest {
protected:
    RoutineTests() { trace.clear(); }
    std::string TakeTrace() { return std::exchange(trace, {}); }
};

TEST_F(RoutineTests, RunsToItsFirstWaitAtOnceAndThenOncePerFrame) {
    auto runner = Object::Create("runner")->Add<Runner>();
    const auto handle = runner->StartRoutine(runner->Count(2));
    EXPECT_EQ(TakeTrace(), ".");
    Frames(1);
    EXPECT_EQ(TakeTrace(), ".");
    Frames(1);
    EXPECT_EQ(TakeTrace(), "!");
    EXPECT_FALSE(handle.IsRunning());
    handle.Stop();
}

TEST_F(RoutineTests, EndsWithItsObjectsActivityButNotWithItsComponentsFlag) {
    auto runner = Object::Create("runner")->Add<Runner>();
    const auto handle = runner->StartRoutine(runner->Count(100));
    // Switching off the component leaves the routine running. Deactivating the object ends it for
    // good: activating the object again doesn't resume it.
    runner->SetEnabled(false);
    Frames(1);
    EXPECT_TRUE(handle.IsRunning());
    runner->Owner().SetActive(false);
    EXPECT_FALSE(handle.IsRunning());
    runner->Owner().SetActive(true);
    TakeTrace();
    Frames(3);
    EXPECT_EQ(TakeTrace(), "");
    runner->Owner().SetActive(false);
    ExpectError("inactive object");
    EXPECT_FALSE(runner->StartRoutine(runner->Count(1)).IsRunning());
}

TEST_F(RoutineTests, AStopFromInsideRunsOnToTheNextWait) {
    auto runner = Object::Create("runner")->Add<Runner>();
    struct Starter {
        static Routine Run(Ref<Runner> runner) {
            // StartRoutine runs the body up to its first wait before it returns. Without this wait
            // StopItself would run before Handle is assigned, and would stop nothing.
            co_await NextFrame();
            co_await runner->StopItself();
            trace += 'x';
        }
    };
    runner->Handle = StartRoutine(Starter::Run(runner));
    Frames(1);
    EXPECT_EQ(TakeTrace(), "ag") << "no step after the next wait, and the guard ran";
    EXPECT_FALSE(runner->Handle.IsRunning());
}

TEST_F(RoutineTests, StoppingDestroysInnerFramesFirst) {
    const auto handle = StartRoutine(Outer());
    handle.Stop();
    EXPECT_EQ(TakeTrace(), "io");
    StartRoutine(Outer());
    // The first frame gives "1i2", as Inner ends and Outer goes straight on; the second gives
    // "3o".
    Frames(2);
    EXPECT_EQ(TakeTrace(), "1i23o") << "leaving an inner routine costs no frame";
}

TEST_F(RoutineTests, AMethodKeepsTheMemoryOfItsObject) {
    auto runner = Object::Create("runner")->Add<Runner>();
    // Started on its own and not through the runner, so the end of the object doesn't stop it.
    // After two frames Lives says no, yet Letter can still be read.
    StartRoutine(runner->ReadAfterTheEnd());
    runner->Owner().Destroy();
    Frames(2);
    EXPECT_EQ(TakeTrace(), "nL");
}

TEST_F(RoutineTests, ErrorsGoToWhoeverAwaitsElseToTheReport) {
    ExpectError("broken on purpose");
    StartRoutine(Catch());
    Frames(3);
    EXPECT_EQ(TakeTrace(), "c");
}

TEST_F(RoutineTests, AnEndlessLoopIsReportedAndMadeToWait) {
    ExpectError("loops without waiting");
    const auto handle = StartRoutine(Endless());
    EXPECT_TRUE(handle.IsRunning());
    handle.Stop();
    // 5000 awaits that end at once are many but finite, and must not be taken for an endless loop.
    StartRoutine(ManyEndsAtOnce(5000));
    EXPECT_EQ(TakeTrace(), "d");
}

namespace {
Task<int> Offline() { co_return 0; }
Routine AskTheServerForEver() {
    while (true) co_await Offline();
}
}

TEST_F(RoutineTests, AnEndlessLoopOverTasksLetsTheGameGoOn) {
    ExpectError("loops without waiting");
    const auto handle = StartRoutine(AskTheServerForEver());
    Frames(3);
    EXPECT_TRUE(handle.IsRunning());
}

TEST_F(RoutineTests, AConditionMayStopItsOwnRoutine) {
    static RoutineHandle handle;
    struct Local {
        static Routine Run(std::string text) {
            const Guarded guard('g');
            // When first asked, handle is still empty and the stop does nothing; in the next frame
            // it stops the very routine that waits here. The text lives on the heap, so
            // text.empty() is valid only while the coroutine frame still exists.
            co_await Until([&text] {
                handle.Stop();
                return text.empty();  // the frame is still there
            });
            trace += 'x';
        }
    };
    handle = {};
    handle = StartRoutine(Local::Run("a text that is too long for the string itself"));
    Frames(1);
    EXPECT_EQ(TakeTrace(), "g");
    EXPECT_FALSE(handle.IsRunning());
}

TEST_F(RoutineTests, AnErrorOfAConditionIsRaisedWhereItIsAwaited) {
    struct Local {
        static Routine Run() {
            try {
                co_await Until([asked = 0]() mutable -> bool {
                    // The condition is asked on reaching the wait and again in the next frame.
                    // Throwing the second time brings the error up in a routine that has been
                    // suspended.
                    if (asked++ > 0) throw ArgumentError("broken on purpose");
                    return false;
                });
            } catch (const ArgumentError&) {
                trace += 'c';
            }
        }
    };
    StartRoutine(Local::Run());
    Frames(1);
    EXPECT_EQ(TakeTrace(), "c");
}

TEST_F(RoutineTests, MomentsOfAFrame) {
    StartRoutine(Moments());
    Frames(1);
    EXPECT_EQ(TakeTrace(), "pe");
    Frames(1);
    EXPECT_EQ(TakeTrace(), "E");
    Frames(1);
    EXPECT_EQ(TakeTrace(), "n");
}

namespace {
Task<int> Double(Task<int> input) { co_return co_await input * 2; }
// The inner Double is awaited first, and both arms then give input again, so that one task is
// awaited twice, the second time after it has ended. With 20 the comparison sees 40, and the
// result is 20 * 2 + 1 = 41.
Task<int> Chain(Task<int> input) { co_return co_await Double(co_await Double(input) == 0 ? input : input) + 1; }
Routine WaitFor(Task<int> task) {
    // Here the await of a failed task goes on to the next line instead of throwing; the error
    // shows in HasFailed and is thrown by Result.
    co_await task;
    trace += task.HasFailed() ? 'f' : 'd';
}
}

TEST_F(RoutineTests, TasksPassResultsAndErrorsOn) {
    TaskSource<int> source;
    const auto chain = Chain(source.GetTask());
    StartRoutine(WaitFor(chain));
    Frames(1);
    EXPECT_FALSE(chain.HasEnded());
    source.SetResult(20);
    Frames(1);
    EXPECT_EQ(TakeTrace(), "d") << "a chain of tasks ends in one frame";
    EXPECT_EQ(chain.Result(), 41);

    TaskSource<int> broken;
    const auto failing = Double(broken.GetTask());
    StartRoutine(WaitFor(failing));
    broken.SetError(std::make_exception_ptr(ArgumentError("broken on purpose")));
    Frames(1);
    EXPECT_EQ(TakeTrace(), "f");
    EXPECT_THROW(failing.Result(), ArgumentError);

    // An error that is set on a task but never awaited or read has to turn up in the report.
    ExpectError("nobody waited");
    TaskSource<int> unseen;
    unseen.SetError(std::make_exception_ptr(ArgumentError("unseen")));
}
