/*
 * Holds the timing, settings and callbacks that Tween handles share, while each subclass decides
 * what a point in time does. A value tween stores its start in ReadStart and then writes a mix of
 * start and end in Apply, so ReadStart has to come first. A sequence holds timed members instead,
 * which are tweens or plain callbacks.
 */
#pragma once
#include "engine/routine/Tween.h"

namespace Engine {

// What a Tween handle points at. For the module itself.
class TweenState : public std::enable_shared_from_this<TweenState> {
public:
    virtual ~TweenState() = default;

    void AdvanceBy(double seconds);
    void AdvanceTo(double elapsed);  // as a member of a sequence
    void Kill(bool complete);
    void Complete();
    void Rewind();
    // Asks Owner; Target is a bare address and can't tell whether its object still lives.
    bool IsTargetGone() const { return !Owner.Lock().first; }
    double Total() const;  // delay and all loops; endless ones: their first

    virtual void ReadStart() {}
    virtual void Apply(double time) = 0;
    virtual void ApplyStart() { Apply(0); }
    virtual void KillMembers(bool) {}

    CallbackOwner Owner;
    std::function<float(float)> EaseFunction = [](float t) { return Evaluate(Ease::OutQuad, t); };
    double Duration = 0, Delay = 0, Elapsed = 0;
    int Loops = 1;
    LoopKind Looping = LoopKind::Restart;
    TweenClock Clock = TweenClock::Game;
    const void* Identity = nullptr;
    const void* Target = nullptr;
    Ref<Object> Link;
    bool IsLinked = false;
    bool IsKept = false, IsPlaying = true, HasStarted = false, HasReadStart = false, IsComplete = false, IsKilled = false;
    // Not owning: a sequence holds its members by shared_ptr, and an owning pointer back would
    // keep both alive forever.
    TweenState* Parent = nullptr;
    std::vector<Callback<void()>> Started, Stepped, Completed, Killed;

protected:
    float Eased(double time) const;
};

// Whole numbers are mixed as floats and rounded: from 0 to 5 at 0.5 gives 2.5, stored as 3.
// Floating-point values return b itself at exactly 1, since the formula may miss it by rounding.
template <class T>
T Mix(const T& a, const T& b, float t) {
    if constexpr (std::is_same_v<T, Quaternion>) return Quaternion::Slerp(a, b, t);
    else if constexpr (std::is_integral_v<T>) return static_cast<T>(std::lround(static_cast<float>(a) + static_cast<float>(b - a) * t));
    else if constexpr (std::is_floating_point_v<T>) return t >= 1 && t <= 1 ? b : a + (b - a) * t;
    else return T::Lerp(a, b, t);
}

template <class T>
class ValueTween final : public TweenState {
public:
    void ReadStart() override { Start = Get(); }
    void Apply(double time) override { Set(Mix(Start, End, Eased(time))); }

    std::function<T()> Get;
    std::function<void(T)> Set;
    T Start{}, End{};
};

class SequenceState final : public TweenState {
public:
    struct Member {
        double At;
        std::shared_ptr<TweenState> Tween;  // none for a callback
        Callback<void()> Call;
        bool WasCalled = false;
    };

    void Apply(double time) override;
    void ApplyStart() override;
    void KillMembers(bool complete) override;

    std::vector<Member> Members;
    double LastStart = 0, LastTime = 0;
};

}
