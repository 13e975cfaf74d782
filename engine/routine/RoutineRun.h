#pragma once
#include "engine/routine/Routine.h"

#include <functional>
#include <string>

namespace Engine {

// One started routine with the inner ones that it is in at the moment. For the module itself; others hold a RoutineHandle.
class RoutineRun : public std::enable_shared_from_this<RoutineRun> {
public:
    explicit RoutineRun(std::string name) : _name(std::move(name)) {}
    ~RoutineRun();

    void Enter(std::coroutine_handle<> coroutine, Detail::PromiseBase& promise);
    void Enter(Routine routine);
    // Runs to the next wait. Inner routines are a stack here, not on the machine's: a loop resumes them.
    void Resume();
    void Stop();

    bool HasEnded() const { return _hasEnded; }
    bool IsStopping() const { return _isStopping; }
    WaitCondition* Wait() const { return _wait; }
    void SetWait(WaitCondition& wait) { _wait = &wait; }
    bool CountPassedWait();
    std::exception_ptr TakeInnerError() { return std::exchange(_innerError, nullptr); }
    std::exception_ptr TakeError() { return std::exchange(_error, nullptr); }
    const std::string& Name() const { return _name; }

    // The component that hosts it, if any.
    Ref<Component> Host;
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

    std::string _name;
    std::vector<Frame> _frames;
    WaitCondition* _wait = nullptr;
    std::exception_ptr _innerError, _error;
    int _passedWaits = 0;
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
