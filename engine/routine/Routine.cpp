/*
 * Runs routines as coroutines. A RoutineRun holds a stack of frames, the innermost last, and
 * resumes the top one until something waits or all are done. The scheduler owns the started runs
 * and asks their waits at three moments of the loop, while a second list by host lets it stop
 * those of a component. Finished, failed or stopped, a run passes through End once; a stop during
 * its own code is only noted and carried out when control is back in the run.
 */
#include "engine/routine/RoutineRun.h"

#include "engine/object/Component.h"
#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Loop.h"
#include "engine/object/Pooled.h"
#include "engine/object/Time.h"

#include <algorithm>
#include <unordered_map>

namespace Engine {

namespace {
std::vector<std::shared_ptr<RoutineRun>> runs;
// Weak, so that this list keeps no ended run alive.
std::unordered_map<const Component*, std::vector<std::weak_ptr<RoutineRun>>> runsByHost;
int endCount = 0;  // grows when a routine ends, so that those who wait for an end are asked again

// Limits both the waits a run may pass in one go and the rounds of Ask.
constexpr int EndlessLoop = 10'000;
}

// --- waits ---

void FrameWait::Begin() { _until = Time::FrameNumber() + _frames; }
bool FrameWait::IsOver() { return Time::FrameNumber() >= _until; }

// A sum of frame times falls short of a round number by a rounding error.
static constexpr double TimeTolerance = 1e-6;
void TimeWait::Begin() { _until = (_isReal ? Time::UnscaledNow() : Time::Now()) + _seconds; }
// Ten frames of 0.1 add up to 0.9999999999999999; without the tolerance a wait of 1 would last a
// frame longer.
bool TimeWait::IsOver() { return (_isReal ? Time::UnscaledNow() : Time::Now()) >= _until - TimeTolerance; }

// --- promises ---

bool Detail::PromiseBase::PassesWait(WaitCondition& wait) {
    // A run that is stopping passes no wait, so control returns to Resume, which then destroys the
    // frames.
    if (Run->IsStopping() || !wait.IsOver()) return false;
    return Run->CountPassedWait();
}
void Detail::PromiseBase::SuspendOn(WaitCondition& wait) { Run->SetWait(wait); }
void Detail::PromiseBase::Enter(std::coroutine_handle<> inner, PromiseBase& promise) { Run->Enter(inner, promise); }
void Detail::PromiseBase::RethrowError() {
    if (auto error = Run->TakeInnerError()) std::rethrow_exception(error);
}

// --- runs ---

RoutineRun::RoutineRun(const char* what, const Component* host) : _what(what), _host(host), _hostType(host ? &host->GetType() : nullptr) {}
RoutineRun::~RoutineRun() { DestroyFrames(); }

std::string RoutineRun::Name() const {
    if (!_hostType) return _what;
    return _host ? PlaceOf(*_host, _what) : _hostType->FullName() + "." + _what;
}

void RoutineRun::Enter(std::coroutine_handle<> coroutine, Detail::PromiseBase& promise) {
    promise.Run = this;
    _frames.push_back({coroutine, &promise});
}

void RoutineRun::Enter(Routine routine) {
    // Takes the coroutine out of the routine, and from here on the run destroys it. An empty
    // routine adds no frame, and the run ends at its first Resume.
    const auto coroutine = std::exchange(routine._coroutine, nullptr);
    if (coroutine) Enter(coroutine, coroutine.promise());
}

bool RoutineRun::CountPassedWait() {
    // Counts since the last Resume: 9,999 pass, the next one doesn't. The report is made once per
    // run.
    if (++_passedWaits < EndlessLoop) return true;
    if (!_wasLoopReported) Errors::Report(InvalidOperationError("a routine loops without waiting"), Name());
    _wasLoopReported = true;
    return false;
}

void RoutineRun::SetWait(WaitCondition& wait) {
    _wait = &wait;
    if (_passedWaits < EndlessLoop) return;
    // The given wait was already over when the limit was met, so resting in its place loses
    // nothing and lets the rest of the frame go on.
    _rest.Begin();
    _wait = &_rest;
}

void RoutineRun::ResumeIfDue() {
    if (_isRunning || _hasEnded || !_wait) return;
    // The condition belongs to the routine's frame: when asking it stops the routine, the frame must outlive the question.
    _isRunning = true;
    bool isOver = true;
    try {
        isOver = _wait->IsOver();
    } catch (...) {
        // `isOver` is still true, so the run resumes with the error at hand for RethrowError.
        _innerError = std::current_exception();
    }
    _isRunning = false;
    // A stop that came while the condition was asked could only be noted; it is made good here.
    if (_isStopping) Stop();
    else if (isOver) Resume();
}

void RoutineRun::Resume() {
    if (_isRunning || _hasEnded) return;
    _isRunning = true;
    _passedWaits = 0;
    _wait = nullptr;
    while (!_frames.empty() && !_wait && !_isStopping) {
        // A copy, because the coroutine may enter an inner one and so move the list.
        const Frame frame = _frames.back();
        frame.Coroutine.resume();
        if (!frame.Coroutine.done()) continue;  // it waits, or entered an inner routine
        // The outer frame gets the error next; if there is none, End makes it the error of the
        // run.
        _innerError = std::move(frame.Promise->Error);
        _frames.pop_back();
        frame.Coroutine.destroy();
        // A loop over inner routines that end at once is as endless as one over waits that hold.
        if (!_frames.empty() && !CountPassedWait()) SetWait(_rest);
    }
    _isRunning = false;
    if (_isStopping) DestroyFrames();
    if (_frames.empty()) End();
}

void RoutineRun::Stop() {
    if (_hasEnded) return;
    _isStopping = true;
    // A coroutine can't be destroyed while it is running, so Resume or ResumeIfDue finishes the
    // job.
    if (_isRunning) return;
    // Destroying the frames or calling WhenEnded may drop the last other owner. This needs a run
    // held by a shared pointer.
    const auto keepAlive = shared_from_this();
    DestroyFrames();
    End();
}

void RoutineRun::DestroyFrames() {
    while (!_frames.empty()) {
        const Frame frame = _frames.back();
        // Taken off before it is destroyed: a destructor in the frame may call Stop again, which
        // must not find it a second time.
        _frames.pop_back();
        frame.Coroutine.destroy();
    }
}

void RoutineRun::End() {
    if (_hasEnded) return;
    _hasEnded = true;
    _wait = nullptr;
    RoutineScheduler::NoteEnd();
    _error = TakeInnerError();
    // Emptied before the call, so it can't run twice. The error is reported only after it.
    if (WhenEnded) std::exchange(WhenEnded, nullptr)(_isStopping, _error);
    if (_error && ReportsErrors) Errors::Report(TakeError(), Name());
}

// --- scheduler ---

void RoutineScheduler::NoteEnd() { ++endCount; }

RoutineHandle RoutineScheduler::Start(std::shared_ptr<RoutineRun> run) {
    // The run is listed first and then goes to its first wait within this call, so the handle may
    // come back already ended.
    runs.push_back(run);
    run->Resume();
    return RoutineHandle(std::move(run));
}

void RoutineScheduler::Ask(WaitCondition::Moment moment) {
    const auto ask = [moment](std::size_t count, bool onlyCompletions) {
        // By index and up to a fixed count, since routines may start others and so lengthen the
        // list.
        for (std::size_t i = 0; i < count; ++i) {
            RoutineRun* const run = runs[i].get();  // only the end of this call takes any from the list
            const WaitCondition* wait = run->Wait();
            if (wait && wait->AskedAt() == moment && (!onlyCompletions || wait->IsCompletion())) run->ResumeIfDue();
        }
    };
    int endsBefore = endCount;
    ask(runs.size(), false);  // what starts meanwhile has just asked its own condition
    // Two that end for each other for ever go on in the next frame.
    for (int round = 0; endCount != endsBefore && round < EndlessLoop; ++round) {
        endsBefore = endCount;
        ask(runs.size(), true);
    }
    std::erase_if(runs, [](const auto& run) { return run->HasEnded(); });
}

void RoutineScheduler::StopHostedBy(const Component& host) {
    const auto found = runsByHost.find(&host);
    if (found == runsByHost.end()) return;
    // Taken out of the map before anything stops, as code that runs during a stop may start or
    // stop routines of the same host.
    const auto hosted = std::move(found->second);
    runsByHost.erase(found);
    for (const auto& weak : hosted)
        if (const auto run = weak.lock()) run->Stop();
}

void RoutineScheduler::Install() {
    auto& hooks = Lifecycle::GetHooks();
    hooks.ObjectDeactivated = [](Object& object) {
        const PooledList<Component*> components;
        *components = object.Components();
        for (const Component* component : *components) StopHostedBy(*component);
    };
    hooks.ComponentGone = [](Component& component) { StopHostedBy(component); };
    Loop::AddStep(Phase::FixedRoutines, [] { Ask(WaitCondition::Moment::PhysicsStep); });
    Loop::AddStep(Phase::Routines, [] { Ask(WaitCondition::Moment::Routines); });
    Loop::AddStep(Phase::EndOfFrame, [] { Ask(WaitCondition::Moment::EndOfFrame); });
}

void RoutineScheduler::Uninstall() {
    // Starts from the end again each time, so runs added during a stop are stopped as well.
    while (!runs.empty()) {
        const auto run = runs.back();
        runs.pop_back();
        run->Stop();
    }
    runsByHost.clear();
}

// --- handles and hosts ---

bool RoutineHandle::IsRunning() const { return _run && !_run->HasEnded(); }
void RoutineHandle::Stop() const {
    if (_run) _run->Stop();
}
EndWait RoutineHandle::GetWait() const { return EndWait(*this); }

RoutineHandle StartRoutine(Routine routine, std::source_location where) {
    auto run = std::make_shared<RoutineRun>(where.function_name());
    run->Enter(std::move(routine));
    return RoutineScheduler::Start(std::move(run));
}

RoutineHandle Component::StartRoutine(Routine routine, std::source_location where) {
    if (!Lives() || !Owner().IsActiveInHierarchy()) {
        Errors::Report(InvalidOperationError("a routine can't start on an inactive object"), PlaceOf(*this, where.function_name()));
        return {};
    }
    auto run = std::make_shared<RoutineRun>(where.function_name(), this);
    run->Enter(std::move(routine));
    // Those that have ended go when there is no more room: thousands may start on one host.
    auto& hosted = runsByHost[this];
    // Clearing only when full keeps the cost per start low. The room grows to at least 1, 3, 7 and
    // so on while all are still running.
    if (hosted.size() == hosted.capacity()) {
        std::erase_if(hosted, [](const auto& weak) {
            const auto old = weak.lock();
            return !old || old->HasEnded();
        });
        hosted.reserve(hosted.size() * 2 + 1);
    }
    // Listed before the start, so that a stop called from the routine's first part finds it.
    hosted.push_back(run);
    return RoutineScheduler::Start(std::move(run));
}

void Component::StopRoutine(const RoutineHandle& routine) { routine.Stop(); }
void Component::StopAllRoutines() { RoutineScheduler::StopHostedBy(*this); }

// This run never joins the scheduler's list, so only Step moves it on.
RoutineStepper::RoutineStepper(Routine routine) : _run(std::make_shared<RoutineRun>("a routine that is stepped by hand")) {
    _run->ReportsErrors = false;
    _run->Enter(std::move(routine));
}

RoutineStepper::~RoutineStepper() { _run->Stop(); }

bool RoutineStepper::Step() {
    const auto run = _run;  // the step may destroy this
    // Without a wait this is the first step, or the run has ended and Resume does nothing.
    if (run->Wait()) run->ResumeIfDue();
    else run->Resume();
    // Errors go to the caller, which is why the constructor turned reporting off.
    if (auto error = run->TakeError()) std::rethrow_exception(error);
    return !run->HasEnded();
}

}
