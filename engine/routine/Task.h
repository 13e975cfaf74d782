#pragma once
#include "engine/object/Callback.h"
#include "engine/routine/Routine.h"

#include <optional>
#include <string>

namespace Engine {

// What all tasks share: whether the work has ended, and how.
class TaskState {
public:
    enum class Status { Running, Done, Failed, Cancelled };

    virtual ~TaskState();
    Status GetStatus() const { return _status; }
    bool HasEnded() const { return _status != Status::Running; }
    // The failure; none when the task was done, cancelled, or failed without details.
    std::exception_ptr Error() {
        _isErrorSeen = true;
        return _error;
    }
    void End(Status status, std::exception_ptr error = nullptr);
    // Called in a later step of the main thread; soon, if the task has ended already.
    void WhenEnded(Callback<void()> callback);

private:
    Status _status = Status::Running;
    std::exception_ptr _error;
    bool _isErrorSeen = false;
    std::vector<Callback<void()>> _callbacks;
};

template <class T>
class TaskStateOf final : public TaskState {
public:
    std::optional<T> Value;
};
template <>
class TaskStateOf<void> final : public TaskState {};

// Waits for the end of a task; nothing is thrown into the routine that waits.
class TaskWait final : public WaitCondition {
public:
    explicit TaskWait(std::shared_ptr<TaskState> task) : _task(std::move(task)) {}
    bool IsOver() override { return !_task || _task->HasEnded(); }
    bool IsCompletion() const override { return true; }

private:
    std::shared_ptr<TaskState> _task;
};

// Work that answers later, once, with a result or an error: a backend reply, an asset, a file. As a coroutine it starts at
// once and may await other tasks, whose errors it gets:
//
//     Engine::Task<Engine::Asset<Texture>> Loader::Load(std::string key) { co_return Decode(co_await Fetch(key)); }
//
// Everything runs on the main thread. An error that nobody looks at is reported.
template <class T = void>
class Task {
public:
    class promise_type;

    Task() = default;
    explicit Task(std::shared_ptr<TaskStateOf<T>> state) : _state(std::move(state)) {}

    explicit operator bool() const { return _state != nullptr; }
    bool HasEnded() const { return !_state || _state->HasEnded(); }
    bool IsDone() const { return _state && _state->GetStatus() == TaskState::Status::Done; }
    bool HasFailed() const { return _state && _state->GetStatus() == TaskState::Status::Failed; }
    bool IsCancelled() const { return _state && _state->GetStatus() == TaskState::Status::Cancelled; }
    std::exception_ptr Error() const { return _state ? _state->Error() : nullptr; }
    // The result; raises the task's error when it has one.
    decltype(auto) Result() const {
        if (!_state) throw NullReferenceError("there is no task");
        if (auto error = _state->Error()) std::rethrow_exception(error);
        if (!IsDone())
            throw InvalidOperationError(HasFailed() ? "the task failed"
                    : HasEnded()                    ? "the task was cancelled"
                                                    : "the task is still running");
        if constexpr (!std::is_void_v<T>) return *_state->Value;
    }
    void WhenEnded(Callback<void()> callback) const { _state->WhenEnded(std::move(callback)); }
    TaskWait GetWait() const { return TaskWait(_state); }
    const std::shared_ptr<TaskStateOf<T>>& State() const { return _state; }

private:
    std::shared_ptr<TaskStateOf<T>> _state;
};

// The other end of a task: whoever does the work answers here.
template <class T = void>
class TaskSource {
public:
    Task<T> GetTask() const { return Task<T>(_state); }
    template <class... Value>
    void SetResult(Value&&... value) const {
        if (_state->HasEnded()) return;
        if constexpr (!std::is_void_v<T>) _state->Value.emplace(std::forward<Value>(value)...);
        _state->End(TaskState::Status::Done);
    }
    void SetError(std::exception_ptr error) const { _state->End(TaskState::Status::Failed, std::move(error)); }
    void Cancel() const { _state->End(TaskState::Status::Cancelled); }

private:
    std::shared_ptr<TaskStateOf<T>> _state = std::make_shared<TaskStateOf<T>>();
};

// Real time, whatever the frames and the time scale do.
class DelayWait final : public WaitCondition {
public:
    explicit DelayWait(double milliseconds) : _seconds(milliseconds / 1000) {}
    void Begin() override;
    bool IsOver() override;

private:
    double _seconds, _until = 0;
};
inline DelayWait Delay(double milliseconds) { return DelayWait(milliseconds); }

namespace Detail {

// Runs a task's coroutine and ends the task with what came of it.
void StartTask(std::coroutine_handle<> coroutine, PromiseBase& promise, std::shared_ptr<TaskState> state);

template <class T>
class TaskPromiseBase : public PromiseBase {
public:
    TaskPromiseBase() = default;
    template <class Self, class... Arguments>
    explicit TaskPromiseBase(Self& self, Arguments&...) {
        if constexpr (std::is_base_of_v<Referable, Self> || std::is_base_of_v<SharedObject, Self>) Hold(self);
    }
    template <IsWait Wait>
    auto await_transform(Wait&& wait) {
        return WaitAwaiter<Wait>{std::forward<Wait>(wait), *this};
    }
    template <GivesWait Thing>
    auto await_transform(const Thing& thing) {
        return WaitAwaiter<decltype(thing.GetWait())>{thing.GetWait(), *this};
    }
    auto await_transform(Routine&& inner) { return Routine::InnerAwaiter(std::move(inner), *this); }
    template <class U>
    auto await_transform(Task<U> task) {
        struct Awaiter {
            TaskWait Wait;
            Task<U> Inner;
            PromiseBase& Promise;
            bool await_ready() { return Promise.PassesWait(Wait); }
            void await_suspend(std::coroutine_handle<>) { Promise.SuspendOn(Wait); }
            decltype(auto) await_resume() {
                if constexpr (std::is_void_v<U>) Inner.Result();
                else return U(Inner.Result());
            }
        };
        return Awaiter{task.GetWait(), task, *this};
    }

    std::shared_ptr<TaskStateOf<T>> State = std::make_shared<TaskStateOf<T>>();
};

// Takes the coroutine over at its very beginning, so that it runs as a routine does.
template <class Promise>
struct TaskStart {
    Promise& Started;
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<> coroutine) const { StartTask(coroutine, Started, Started.State); }
    void await_resume() const noexcept {}
};

}

template <class T>
class Task<T>::promise_type : public Detail::TaskPromiseBase<T> {
public:
    using Detail::TaskPromiseBase<T>::TaskPromiseBase;
    auto initial_suspend() noexcept { return Detail::TaskStart<promise_type>{*this}; }
    Task get_return_object() { return Task(this->State); }
    template <class Value>
    void return_value(Value&& value) {
        this->State->Value.emplace(std::forward<Value>(value));
    }
};

template <>
class Task<void>::promise_type : public Detail::TaskPromiseBase<void> {
public:
    using Detail::TaskPromiseBase<void>::TaskPromiseBase;
    auto initial_suspend() noexcept { return Detail::TaskStart<promise_type>{*this}; }
    Task get_return_object() { return Task(State); }
    void return_void() {}
};

// Ends when all have ended, then fails with the first error.
Task<void> WhenAll(std::vector<std::shared_ptr<TaskState>> tasks);
template <class T>
Task<void> WhenAll(const std::vector<Task<T>>& tasks) {
    std::vector<std::shared_ptr<TaskState>> states;
    for (const auto& task : tasks) states.push_back(task.State());
    return WhenAll(std::move(states));
}

}

template <class T, class... Arguments>
struct std::coroutine_traits<Engine::Task<T>, Arguments...> {
    static_assert(Engine::Detail::AreSafe<Arguments...>, "a task takes its parameters by value and captures nothing");
    using promise_type = typename Engine::Task<T>::promise_type;
};
