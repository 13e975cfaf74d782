#pragma once
#include "engine/routine/Routine.h"

#include <functional>
#include <string>

namespace Engine {

class Type;

// One started routine with the inner ones that it is in at the moment. For the module itself; others hold a RoutineHandle.
class RoutineRun final : public std::enable_shared_from_this<RoutineRun> {
public:
    // `what` and the host, if any, name it in reports.
    explicit RoutineRun(const char* what, const Component* host = nullptr);
    ~RoutineRun();

    void Enter(std::coroutine_handle<> coroutine, Detail::PromiseBase& promise);
    void Enter(Routine routine);
    // Runs to the next wait. Inner routines are a stack here, not on the machine's: a loop resumes them. The caller keeps this alive.
    void Resume();
    // The same if the current wait is over. An error of its condition is raised where it is awaited.
    void ResumeIfDue();
    void Stop();

    bool HasEnded() const { return _hasEnded; }
    bool IsStopping() const { return _isStopping; }
    WaitCondition* Wait() const { return _wait; }
    void SetWait(WaitCondition& wait);
    // False when it passed so many in one step that it must rest for a frame.
    bool CountPassedWait();
    std::exception_ptr TakeInnerError() { return std::exchange(_innerError, nullptr); }
    std::exception_ptr TakeError() { return std::exchange(_error, nullptr); }
    std::string Name() const;

    // False for those that are stepped by hand, and for tasks, which hand their errors on.
    bool ReportsErrors = true;
    std::function<void(bool wasStopped, std::exception_ptr error)> WhenEnded;

private:
    struct Frame {
        std::coroutine_handle<> Coroutine;
        Detail::PromiseBase* Promise;
    };
    void DestroyFrames();
    void End();

    const char* _what;
    Ref<const Component> _host;
    const Type* _hostType = nullptr;
    std::vector<Frame> _frames;
    WaitCondition* _wait = nullptr;
    std::exception_ptr _innerError, _error;
    FrameWait _rest{1};
    int _passedWaits = 0;
    bool _wasLoopReported = false;
    bool _isRunning = false, _isStopping = false, _hasEnded = false;
};

// All running routines, asked in the order of their starts.
class RoutineScheduler {
public:
    static RoutineHandle Start(std::shared_ptr<RoutineRun> run);
    static void Ask(WaitCondition::Moment moment);
    static void StopHostedBy(const Component& host);
    static void Install();
    static void Uninstall();
    static void NoteEnd();
};

}
