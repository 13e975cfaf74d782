/*
 * Drives one frame as a fixed series of phases. Functions registered with AddStep fill the phases,
 * and the calls to components run between them, so the order here decides what sees whose results.
 * Steps go through Guard: a failing one is reported and the next still runs.
 */
#include "engine/object/Loop.h"

#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/object/SlowFrames.h"
#include "engine/object/Time.h"

#include <array>
#include <vector>

REFLECT_ENUM(Engine::Phase, Input, UiEvents, FixedTweens, Simulation, TriggerReports, FixedRoutines, AfterPhysics, Loading, Replies,
    Routines, Tweens, Animators, Cameras, Culling, Layout, Draw, EndOfFrame)

namespace Engine {

static std::array<std::vector<void (*)()>, static_cast<std::size_t>(Phase::Count)> steps;
static bool isRunning = false;
static Phase current = Phase::Input;

static void Run(Phase phase) {
    current = phase;
    const SlowFrames::Work work(EnumName(phase));
    // A step must not add to the phase that is running: the list may move while it is walked.
    for (const auto step : steps[static_cast<std::size_t>(phase)]) Guard(step, [phase] { return "the frame's step " + EnumName(phase); });
}

void Loop::AddStep(Phase phase, void (*step)()) { steps[static_cast<std::size_t>(phase)].push_back(step); }
bool Loop::IsRunning() { return isRunning; }
Phase Loop::Current() { return current; }
void Loop::ClearSteps() {
    for (auto& list : steps) list.clear();
}

void Loop::Repeat(Phase phase) { Run(phase); }

void Loop::RunFrame() {
    isRunning = true;
    Time::BeginFrame();
    SlowFrames::BeginFrame();
    Log::DeliverFromThreads();
    Run(Phase::Input);
    Run(Phase::UiEvents);
    Lifecycle::RunPendingStarts();
    // May be none or several: with two steps due, the whole block runs twice before OnFrame.
    for (int step = Time::TakeFixedSteps(); step > 0; --step) {
        Lifecycle::RunFixed();
        Run(Phase::FixedTweens);
        Run(Phase::Simulation);
        Run(Phase::TriggerReports);
        Run(Phase::FixedRoutines);
    }
    Run(Phase::AfterPhysics);
    // Starts what the fixed steps have enabled before it gets its first OnFrame.
    Lifecycle::RunPendingStarts();
    Lifecycle::RunFrame();
    Run(Phase::Loading);
    Run(Phase::Replies);
    Run(Phase::Routines);
    Run(Phase::Tweens);
    Run(Phase::Animators);
    Lifecycle::RunPendingStarts();
    Lifecycle::RunLate();
    // Comes before Cameras, so that what was marked up to here is gone when the frame is drawn.
    Lifecycle::DestroyMarked();
    Run(Phase::Cameras);
    Run(Phase::Culling);
    Run(Phase::Layout);
    Run(Phase::Draw);
    Run(Phase::EndOfFrame);
    // Takes what the phases since then have marked, so it doesn't last into the next frame.
    Lifecycle::DestroyMarked();
    SlowFrames::EndFrame();
    isRunning = false;
}

}
