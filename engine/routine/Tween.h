#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Vector.h"
#include "engine/routine/Ease.h"
#include "engine/routine/Routine.h"

#include <functional>
#include <memory>

namespace Engine {

class Object;
class TweenState;
class Sequence;

enum class TweenClock { Game, Real, Physics };
enum class LoopKind { Restart, BackAndForth };

// A running animation of one value, or a sequence of them. The handle may outlive it.
//
//     Tween::To(this, [this] { return _alpha; }, [this](float a) { SetAlpha(a); }, 1.0f, 0.5f).SetEase(Ease::InOutSine);
//
// It starts by itself with the next step of the frame, reads its start value then, and ends when its owner is gone.
class Tween {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<TweenState> state) : _state(std::move(state)) {}

    // From the current value to `end` in `duration` seconds. T is float, int, a vector, Quaternion or Color.
    template <class T>
    static Tween To(CallbackOwner owner, std::function<T()> get, std::function<void(T)> set, std::type_identity_t<T> end, float duration);
    template <class Get, class Set, class T = std::invoke_result_t<Get>>
    static Tween To(CallbackOwner owner, Get get, Set set, std::type_identity_t<T> end, float duration) {
        return To<T>(std::move(owner), std::function<T()>(std::move(get)), std::function<void(T)>(std::move(set)), end, duration);
    }
    // Calls `step` with the eased progress; overshooting eases and curves may leave 0..1.
    static Tween Progress(CallbackOwner owner, std::function<void(float)> step, float duration);

    // Settings, for a tween that hasn't begun.
    Tween& SetEase(Ease ease);
    Tween& SetEase(const Curve& curve);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count, LoopKind kind = LoopKind::Restart);  // -1: endless
    Tween& SetClock(TweenClock clock);
    Tween& SetIdentity(const void* identity);  // any address that stands for what it does
    Tween& SetTarget(const void* target);
    // Killed together with this object.
    Tween& SetLink(Ref<Object> object);
    // Kept after completion, for Restart and Rewind; kill it when done.
    Tween& KeepWhenComplete();
    // The start value, applied at once.
    template <class T>
    Tween& From(T start);

    // Callbacks; each adds to those before. Killed runs exactly once: inside Kill, or after the completion.
    Tween& OnStart(Callback<void()> callback);
    Tween& OnStep(Callback<void()> callback);
    Tween& OnComplete(Callback<void()> callback);
    Tween& OnKill(Callback<void()> callback);

    void Kill(bool complete = false);
    void Complete();
    void Pause();
    void Play();
    void Restart();
    void Rewind();  // back to the start value, paused
    // A new goal from where the value stands now, also while it runs or after it has ended.
    template <class T>
    void ChangeEnd(T end, float duration);

    bool Exists() const { return _state != nullptr && !IsKilled(); }
    bool IsActive() const { return Exists(); }
    bool IsPlaying() const;
    bool IsComplete() const;
    float Elapsed() const;
    float Duration() const;
    class TweenWait GetWait() const;  // until it is complete or killed

    // All running tweens with this identity or target. Members of a sequence count only while they run; the sequence goes on.
    static int KillAll(const void* identityOrTarget, bool complete = false);

    const std::shared_ptr<TweenState>& State() const { return _state; }
    bool operator==(const Tween&) const = default;

protected:
    bool IsKilled() const;
    std::shared_ptr<TweenState> _state;
};

class TweenWait final : public WaitCondition {
public:
    explicit TweenWait(Tween tween) : _tween(std::move(tween)) {}
    bool IsOver() override { return !_tween.Exists() || _tween.IsComplete(); }

private:
    Tween _tween;
};

// Tweens one after another and side by side. Members keep their own eases, links and callbacks.
class Sequence : public Tween {
public:
    Sequence();
    Sequence& Append(Tween tween);
    Sequence& Join(Tween tween);  // begins with the one added last
    Sequence& Insert(float at, Tween tween);
    Sequence& AppendInterval(float seconds);
    Sequence& AppendCallback(Callback<void()> callback);
    Sequence& InsertCallback(float at, Callback<void()> callback);
};

// Ready-made ones for scene objects; the object is owner, target and link.
enum class Axes { All, X, Y, Z };
Tween MoveTo(Object& object, Vector3 end, float duration, Axes axes = Axes::All);
Tween MoveLocalTo(Object& object, Vector3 end, float duration, Axes axes = Axes::All);
Tween ScaleTo(Object& object, Vector3 end, float duration);
Tween RotateTo(Object& object, Quaternion end, float duration);
Tween RotateLocalTo(Object& object, Quaternion end, float duration);
// Grows by `punch` and swings back. Vibrato: swings; elasticity: how far it swings past the old size.
Tween PunchScale(Object& object, Vector3 punch, float duration, int vibrato = 10, float elasticity = 1);
enum class ShakeKind { Full, Harmonic };
struct Shake {
    float Duration = 1;
    Vector3 Strength{1, 1, 0};
    int Vibrato = 10;
    float Randomness = 90;  // degrees
    bool Snaps = false;     // to whole numbers
    bool FadesOut = true;
    ShakeKind Kind = ShakeKind::Full;
};
// The offsets of a shake around the value that `get` gives at its start. It never touches the game's random numbers.
Tween ShakeValue(CallbackOwner owner, std::function<Vector3()> get, std::function<void(Vector3)> set, const Shake& shake);
Tween ShakePosition(Object& object, const Shake& shake);

}
