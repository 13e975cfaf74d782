// What a call through the engine costs beside a virtual call in a loop, and a routine's step beside a function call.
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/object/Time.h"
#include "engine/routine/RoutineRun.h"
#include "game/core/signals/Signals.h"

#include <benchmark/benchmark.h>

namespace Benchmarks {

// The benchmarks that report items multiply their iterations by this, so their rates are per
// single call or step, not per pass over the thousand.
static constexpr int Count = 1000;

class Listener {
public:
    virtual ~Listener() = default;
    virtual void OnCall(int value) = 0;
};
// The same addition is reached by a virtual call, an event, a signal and the frame callback, so
// what differs between those results is the way to it. VirtualCall goes through Listener pointers,
// since a call on this final class itself could be resolved at compile time.
class Counter final : public Engine::Component, public Listener {
public:
    void OnCall(int value) override { Sum += value; }
    int Sum = 0;

protected:
    void OnFrame() override { OnCall(1); }

    REFLECTED
};

// Pending starts are run here so that they don't fall into a caller's loop. Callers may drop the
// returned Refs and keep bare pointers: the counters are expected to live on until the scenes are
// closed.
static std::vector<Engine::Ref<Counter>> MakeCounters(int count = Count) {
    std::vector<Engine::Ref<Counter>> counters;
    for (int i = 0; i < count; ++i) counters.push_back(Engine::Object::Create("Counter")->Add<Counter>());
    Engine::Lifecycle::RunPendingStarts();
    return counters;
}

static void VirtualCall(benchmark::State& state) {
    std::vector<Listener*> listeners;
    for (const auto& counter : MakeCounters()) listeners.push_back(counter.Get());
    for (auto _ : state) {
        for (Listener* listener : listeners) listener->OnCall(1);
        // Makes the compiler treat Sum as read by somebody, so it has to store in each pass and
        // can't merge several passes into one addition.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * Count);
    Engine::Scene::CloseAll();
}
BENCHMARK(VirtualCall);

static void EventDispatch(benchmark::State& state) {
    Engine::Event<int> event;
    for (const auto& counter : MakeCounters()) event.Add(Engine::Bind<&Counter::OnCall>(counter.Get()));
    for (auto _ : state) {
        event.Invoke(1);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * Count);
    Engine::Scene::CloseAll();
}
BENCHMARK(EventDispatch);

// Four times as many must take about four times as long.
static void ListenersLeave(benchmark::State& state) {
    const auto counters = MakeCounters(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        // A new event for each pass, so that it starts empty; adding is timed along with removing.
        Engine::Event<int> event;
        for (const auto& counter : counters) event.Add(Engine::Bind<&Counter::OnCall>(counter.Get()));
        // The binding is made anew, so Remove has to find the listener by what is bound. They
        // leave in the order in which they came.
        for (const auto& counter : counters) event.Remove(Engine::Bind<&Counter::OnCall>(counter.Get()));
    }
    Engine::Scene::CloseAll();
}
BENCHMARK(ListenersLeave)->Arg(2000)->Arg(8000)->Unit(benchmark::kMicrosecond);

static void ObjectsGo(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        // The returned Refs are gone at the end of this line, still untimed, which leaves the end
        // of the objects themselves to CloseAll.
        MakeCounters(static_cast<int>(state.range(0)));
        state.ResumeTiming();
        Engine::Scene::CloseAll();
    }
}
BENCHMARK(ObjectsGo)->Arg(2000)->Arg(8000)->Arg(32000)->Unit(benchmark::kMicrosecond);

class Announced : public Core::Signals::ASignal<int> {};

static void SignalDispatch(benchmark::State& state) {
    Core::Signals::Signals::Init();
    for (const auto& counter : MakeCounters())
        Core::Signals::Signals::Get<Announced>().AddListener(Engine::Bind<&Counter::OnCall>(counter.Get()));
    for (auto _ : state) {
        // The signal is looked up by its type in each pass, so one lookup is spread over a
        // thousand calls.
        Core::Signals::Signals::Get<Announced>().Dispatch(1);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * Count);
    // The signal isn't local as the event in EventDispatch is, so Init runs again before the
    // counters that its bindings point to go with their scene.
    Core::Signals::Signals::Init();
    Engine::Scene::CloseAll();
}
BENCHMARK(SignalDispatch);

static void FrameCallback(benchmark::State& state) {
    MakeCounters();
    for (auto _ : state) Engine::Lifecycle::RunFrame();
    state.SetItemsProcessed(state.iterations() * Count);
    Engine::Scene::CloseAll();
}
BENCHMARK(FrameCallback);

// Inlined, the loop in FunctionCall could shrink to a single addition of 1,000, and no call would
// be left to measure.
[[gnu::noinline]] static void AddOne(int* sum) { ++*sum; }

static void FunctionCall(benchmark::State& state) {
    int sum = 0;
    for (auto _ : state) {
        for (int i = 0; i < Count; ++i) AddOne(&sum);
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * Count);
}
BENCHMARK(FunctionCall);

// Each resumption adds one and waits again, without end. The pointer leads to a local variable of
// RoutineStep, which therefore uninstalls the scheduler before it returns.
static Engine::Routine CountFrames(int* sum) {
    while (true) {
        ++*sum;
        co_await Engine::NextFrame();
    }
}

static void RoutineStep(benchmark::State& state) {
    int sum = 0;
    for (int i = 0; i < Count; ++i) Engine::StartRoutine(CountFrames(&sum));
    for (auto _ : state) {
        // The routines wait for the next frame, so one has to begin before they are asked.
        Engine::Time::BeginFrame();
        Engine::RoutineScheduler::Ask(Engine::WaitCondition::Moment::Routines);
    }
    state.SetItemsProcessed(state.iterations() * Count);
    // After 5 iterations the sum must be at least 5,000. It is a lower bound, so a step that a
    // routine takes when it is started does no harm.
    if (sum < state.iterations() * Count) state.SkipWithError("the routines didn't run");
    Engine::RoutineScheduler::Uninstall();
}
BENCHMARK(RoutineStep);

}

REFLECT(Benchmarks::Counter, Engine::Component)
END
