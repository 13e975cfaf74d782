/*
 * Ends tasks and passes on what came of them. A task's coroutine runs as a RoutineRun whose end
 * sets the TaskState. End then sends its callbacks through WhenEnded, which starts a small routine
 * for each.
 */
#include "engine/routine/Task.h"

#include "engine/object/Guard.h"
#include "engine/object/Time.h"
#include "engine/routine/RoutineRun.h"

namespace Engine {

TaskState::~TaskState() {
    // Error() marks the failure as seen, so a failure that was asked for isn't reported here.
    if (_error && !_isErrorSeen) Errors::Report(_error, "a task that nobody waited for");
}

void TaskState::End(Status status, std::exception_ptr error) {
    // The first end wins: a Cancel after a result changes nothing.
    if (HasEnded()) return;
    _status = status;
    _error = std::move(error);
    RoutineScheduler::NoteEnd();
    // The status is already set, so WhenEnded schedules these instead of storing them again.
    for (auto& callback : std::exchange(_callbacks, {})) WhenEnded(std::move(callback));
}

static Routine CallLater(Callback<void()> callback) {
    // Keeps the callback out of the call that ended the task.
    co_await NextFrame();
    callback();
}

void TaskState::WhenEnded(Callback<void()> callback) {
    if (HasEnded()) StartRoutine(CallLater(std::move(callback)));
    else _callbacks.push_back(std::move(callback));
}

void DelayWait::Begin() { _until = Time::RealSinceStart() + _seconds; }
bool DelayWait::IsOver() { return Time::RealSinceStart() >= _until; }

void Detail::StartTask(std::coroutine_handle<> coroutine, PromiseBase& promise, std::shared_ptr<TaskState> state) {
    auto run = std::make_shared<RoutineRun>("task");
    run->ReportsErrors = false;
    run->WhenEnded = [state = std::move(state)](bool wasStopped, std::exception_ptr error) {
        // Stopped from outside: the game ends.
        if (wasStopped) state->End(TaskState::Status::Cancelled);
        else state->End(error ? TaskState::Status::Failed : TaskState::Status::Done, error);
    };
    run->Enter(coroutine, promise);
    RoutineScheduler::Start(std::move(run));
}

Task<void> WhenAll(std::vector<std::shared_ptr<TaskState>> tasks) {
    std::exception_ptr first;
    bool hasFailed = false;
    for (const auto& task : tasks) {
        if (!task) continue;
        co_await TaskWait(task);
        hasFailed |= task->GetStatus() == TaskState::Status::Failed;
        // Asking each task marks its error as seen, though only the first is rethrown.
        if (auto error = task->Error(); error && !first) first = error;
    }
    if (first) std::rethrow_exception(first);
    if (hasFailed) throw Engine::Error("a task failed");
}

}
