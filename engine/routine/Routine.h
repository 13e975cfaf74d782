#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"

#include <coroutine>
#include <exception>
#include <memory>
#include <source_location>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

class Component;
class RoutineRun;

// Something that a routine waits for. The condition is asked when the wait begins - if it holds already, the routine goes on
// without losing a frame - and then once a frame. Derive from it for waits of your own; a Result() becomes the value of
// the co_await.
class WaitCondition {
public:
    enum class Moment { Routines, PhysicsStep, EndOfFrame };

    virtual ~WaitCondition() = default;
    virtual void Begin() {}
    virtual bool IsOver() = 0;
    virtual Moment AskedAt() const { return Moment::Routines; }
    // True for the end of a routine or task: those are asked again when something ended in the same step.
    virtual bool IsCompletion() const { return false; }
};

// A running routine, or one that has ended. Holding it keeps nothing alive but itself.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::shared_ptr<RoutineRun> run) : _run(std::move(run)) {}

    bool IsRunning() const;
    // A waiting routine ends at once, inner ones first. One that stops itself runs on to its next wait. Ended or none: nothing.
    void Stop() const;
    explicit operator bool() const { return _run != nullptr; }
    bool operator==(const RoutineHandle&) const = default;
    class EndWait GetWait() const;

private:
    std::shared_ptr<RoutineRun> _run;
};

// Waits for the end of a routine, however it ends.
class EndWait final : public WaitCondition {
public:
    explicit EndWait(RoutineHandle routine) : _routine(std::move(routine)) {}
    bool IsOver() override { return !_routine.IsRunning(); }
    bool IsCompletion() const override { return true; }

private:
    RoutineHandle _routine;
};

namespace Detail {

// What awaits share, whatever the coroutine gives in the end.
class PromiseBase {
public:
    // `co_await` of a wait that already holds doesn't suspend; ten thousand of them in one step count as an endless loop.
    bool PassesWait(WaitCondition& wait);
    void SuspendOn(WaitCondition& wait);
    void Enter(std::coroutine_handle<> inner, PromiseBase& promise);
    void RethrowError();

    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void unhandled_exception() { Error = std::current_exception(); }

    RoutineRun* Run = nullptr;
    std::exception_ptr Error;

protected:
    void Hold(const Referable& object) { _memory = MemoryHold(&object); }
    void Hold(const SharedObject& object) { _shared = object.shared_from_this(); }

private:
    MemoryHold _memory;
    std::shared_ptr<const void> _shared;
};

template <class Wait>
concept IsWait = std::is_base_of_v<WaitCondition, std::remove_cvref_t<Wait>>;
template <class T>
concept GivesWait = requires(const T& thing) {
    { thing.GetWait() } -> IsWait;
};

// `Wait` is a value for temporaries and a reference for conditions that the caller keeps.
template <class Wait>
struct WaitAwaiter {
    Wait Condition;
    PromiseBase& Promise;

    bool await_ready() {
        Condition.Begin();
        return Promise.PassesWait(Condition);
    }
    void await_suspend(std::coroutine_handle<>) { Promise.SuspendOn(Condition); }
    auto await_resume() {
        Promise.RethrowError();
        if constexpr (requires { Condition.Result(); }) return Condition.Result();
    }
};

}

// A piece of game that goes on over several frames:
//
//     Engine::Routine Door::OpenSlowly() {
//         co_await Engine::Seconds(0.5f);
//         co_await CloseShutters();          // runs inside this one, errors come back here
//     }
//
// Nothing runs before StartRoutine or co_await. A method keeps the memory of its object while it runs, though not its life.
// Parameters are values, since the caller's variables are gone by the first wait; lambdas must not capture.
class [[nodiscard]] Routine {
public:
    class promise_type : public Detail::PromiseBase {
    public:
        promise_type() = default;
        template <class Self, class... Arguments>
        explicit promise_type(Self& self, Arguments&...) {
            if constexpr (std::is_base_of_v<Referable, Self> || std::is_base_of_v<SharedObject, Self>) Hold(self);
        }
        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        void return_void() {}

        template <Detail::IsWait Wait>
        auto await_transform(Wait&& wait) {
            return Detail::WaitAwaiter<Wait>{std::forward<Wait>(wait), *this};
        }
        template <Detail::GivesWait T>
        auto await_transform(const T& thing) {
            return Detail::WaitAwaiter<decltype(thing.GetWait())>{thing.GetWait(), *this};
        }
        auto await_transform(Routine&& inner) { return InnerAwaiter{std::move(inner), *this}; }
    };

    Routine() = default;
    Routine(Routine&& other) noexcept : _coroutine(std::exchange(other._coroutine, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_coroutine, other._coroutine);
        return *this;
    }
    ~Routine() {
        if (_coroutine) _coroutine.destroy();
    }
    explicit operator bool() const { return _coroutine != nullptr; }

    struct InnerAwaiter {
        std::coroutine_handle<promise_type> Inner;
        Detail::PromiseBase& Promise;

        InnerAwaiter(Routine&& inner, Detail::PromiseBase& promise) : Inner(std::exchange(inner._coroutine, nullptr)), Promise(promise) {}
        bool await_ready() const { return !Inner; }  // a missing routine is no wait
        void await_suspend(std::coroutine_handle<>) { Promise.Enter(Inner, Inner.promise()); }
        void await_resume() { Promise.RethrowError(); }
    };

private:
    friend class RoutineRun;
    explicit Routine(std::coroutine_handle<promise_type> coroutine) : _coroutine(coroutine) {}
    std::coroutine_handle<promise_type> _coroutine;
};

// Starts a routine that belongs to nobody: it ends by itself or by its handle, and tests its targets after each wait.
// Like Component::StartRoutine it runs up to the first wait inside the call.
RoutineHandle StartRoutine(Routine routine, std::source_location where = std::source_location::current());

// Steps a routine by hand, frame by frame, for whoever wants to do something beside it.
class RoutineStepper {
public:
    explicit RoutineStepper(Routine routine);
    ~RoutineStepper();
    // Goes on if the current wait is over. False once the routine has ended; its error, if any, is raised here.
    bool Step();

private:
    std::shared_ptr<RoutineRun> _run;
};

// --- waits ---

class FrameWait final : public WaitCondition {
public:
    explicit FrameWait(int frames) : _frames(frames) {}
    void Begin() override;
    bool IsOver() override;

private:
    int _frames;
    int _until = 0;
};
// Goes on in the next frame, whenever in this one the wait began.
inline FrameWait NextFrame() { return FrameWait(1); }
inline FrameWait Frames(int count) { return FrameWait(count); }

// The next physics step, or the next end of a frame, that begins after this.
class MomentWait final : public WaitCondition {
public:
    explicit MomentWait(Moment moment) : _moment(moment) {}
    void Begin() override { _asked = 0; }
    bool IsOver() override { return _asked++ > 0; }
    Moment AskedAt() const override { return _moment; }

private:
    Moment _moment;
    int _asked = 0;
};
inline MomentWait PhysicsStep() { return MomentWait(WaitCondition::Moment::PhysicsStep); }
inline MomentWait EndOfFrame() { return MomentWait(WaitCondition::Moment::EndOfFrame); }

// A time: of the game (scaled, stands still while paused) or real.
class TimeWait final : public WaitCondition {
public:
    TimeWait(double seconds, bool isReal) : _seconds(seconds), _isReal(isReal) {}
    void Begin() override;
    bool IsOver() override;

private:
    double _seconds;
    bool _isReal;
    double _until = 0;
};
inline TimeWait Seconds(double seconds) { return {seconds, false}; }
inline TimeWait RealSeconds(double seconds) { return {seconds, true}; }

// Until the condition answers true. With a limit in real seconds the co_await answers whether it did so in time.
template <class Condition>
class ConditionWait final : public WaitCondition {
public:
    explicit ConditionWait(Condition condition, double limit = -1)
        : _condition(std::move(condition)), _limit(limit, true), _isLimited(limit >= 0) {}
    void Begin() override { _limit.Begin(); }
    bool IsOver() override { return (_holds = _condition()) || (_isLimited && _limit.IsOver()); }
    bool Result() const { return _holds; }

private:
    Condition _condition;
    TimeWait _limit;
    bool _isLimited;
    bool _holds = false;
};
template <class Condition>
ConditionWait<Condition> Until(Condition condition) {
    return ConditionWait<Condition>(std::move(condition));
}
template <class Condition>
ConditionWait<Condition> Until(Condition condition, double realSecondsAtMost) {
    return ConditionWait<Condition>(std::move(condition), realSecondsAtMost);
}

namespace Detail {
// The first argument may be the object of a method or a lambda without captures; nothing else may be a reference.
template <class First>
inline constexpr bool IsSafeFirst = !std::is_reference_v<First> || std::is_base_of_v<Referable, std::remove_cvref_t<First>> ||
    std::is_base_of_v<SharedObject, std::remove_cvref_t<First>> || std::is_empty_v<std::remove_cvref_t<First>>;
template <class... Arguments>
inline constexpr bool AreSafe = true;
template <class First, class... Rest>
inline constexpr bool AreSafe<First, Rest...> = IsSafeFirst<First> && (!std::is_reference_v<Rest> && ...);
}

}

template <class... Arguments>
struct std::coroutine_traits<Engine::Routine, Arguments...> {
    static_assert(Engine::Detail::AreSafe<Arguments...>, "a routine takes its parameters by value and captures nothing");
    using promise_type = Engine::Routine::promise_type;
};
