/*
 * Plays tweens and sequences: the loop steps advance the root tweens, and a sequence advances its
 * own members. AdvanceTo is where both meet. It turns an absolute time into a round and a place
 * within it, applies that, and runs the callbacks. The handle methods build and steer the shared
 * TweenState, and the ready-made tweens at the end are put together from them. User callbacks may
 * kill, restart or create tweens at almost any point, so the code copies lists before it walks
 * them and asks for IsKilled again after calls.
 */
#include "engine/routine/TweenState.h"

#include "engine/object/Guard.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Loop.h"
#include "engine/object/Object.h"
#include "engine/object/Time.h"
#include "engine/routine/TweenScheduler.h"

#include <algorithm>

namespace Engine {

namespace {

// A tween made for a sequence enters here too, and leaves with the sweep at the end of Advance
// once it has a Parent.
std::vector<std::shared_ptr<TweenState>> tweens;  // roots, in the order of their creation

// Sums of frame times miss round numbers by a rounding error.
constexpr double Tolerance = 1e-6;

void Call(const std::vector<Callback<void()>>& callbacks) {
    // A callback may add further callbacks to the same tween, which would invalidate iterators
    // into the original list.
    const auto snapshot = callbacks;
    for (const auto& callback : snapshot) Guard([&] { callback(); }, [] { return "a tween's callback"; });
}

template <class State>
std::shared_ptr<State> Add(std::shared_ptr<State> state) {
    tweens.push_back(state);
    return state;
}

void Advance(bool isPhysicsStep) {
    // Indexed by the numeric value of TweenClock, so the order here must match that enum.
    const double seconds[] = {
        static_cast<double>(Time::Delta()), static_cast<double>(Time::UnscaledDelta()), static_cast<double>(Time::FixedStep)};
    const std::size_t count = tweens.size();  // newcomers begin with the next step
    for (std::size_t i = 0; i < count; ++i) {
        // The copy keeps the tween alive, and the index survives a reallocation when a callback
        // creates new tweens.
        const auto tween = tweens[i];
        // Members get their time from their sequence; advancing them here as well would move them
        // twice.
        if (tween->Parent || tween->IsKilled || (tween->Clock == TweenClock::Physics) != isPhysicsStep) continue;
        if (tween->IsTargetGone()) tween->Kill(false);
        else tween->AdvanceBy(seconds[static_cast<std::size_t>(tween->Clock)]);
    }
    // Removal waits until the loop is over, so that the indexes above stay valid.
    std::erase_if(tweens, [](const auto& tween) { return tween->IsKilled || tween->Parent; });
}

// Goes down into sequences, since their members are no longer roots. A member that hasn't been
// swept from the root list yet can be found twice, which does no harm: the second Kill returns at
// once.
void FindLinked(const std::shared_ptr<TweenState>& tween, const Object& object, std::vector<std::shared_ptr<TweenState>>& found) {
    if (tween->IsLinked && tween->Link == &object) found.push_back(tween);
    if (const auto* sequence = dynamic_cast<const SequenceState*>(tween.get()))
        for (const auto& member : sequence->Members)
            if (member.Tween) FindLinked(member.Tween, object, found);
}

void KillLinked(const Object& object) {
    // First all, then the kills, whose callbacks may start new ones.
    std::vector<std::shared_ptr<TweenState>> found;
    for (const auto& tween : tweens) FindLinked(tween, object, found);
    for (const auto& tween : found) tween->Kill(false);
}

}

void TweenScheduler::Install() {
    Lifecycle::GetHooks().ObjectEnding = [](Object& object) { KillLinked(object); };
    Loop::AddStep(Phase::FixedTweens, [] { Advance(true); });
    Loop::AddStep(Phase::Tweens, [] { Advance(false); });
}

void TweenScheduler::Uninstall() {
    // Only the flag is set, so no Killed callback runs at this point.
    for (const auto& tween : tweens) tween->IsKilled = true;  // for handles that outlive the engine
    tweens.clear();
}
std::size_t TweenScheduler::Count() { return tweens.size(); }

// --- state ---

float TweenState::Eased(double time) const {
    // Time outside the round is clamped. A duration of 0 counts as finished, which also avoids the
    // division.
    return EaseFunction(Duration > 0 ? static_cast<float>(std::clamp(time / Duration, 0.0, 1.0)) : 1.0f);
}

// The delay comes once, not per round: a delay of 0.5 and three rounds of 2 give 6.5. Endless
// tweens, with negative Loops, count as one round.
double TweenState::Total() const { return Delay + Duration * std::max(Loops, 1); }

void TweenState::AdvanceBy(double seconds) {
    if (IsPlaying && !IsComplete) AdvanceTo(Elapsed + seconds);
}

// Takes the time since the start, delay included, and may be called with an earlier one. It
// ignores IsPlaying, which lets Complete work on a paused tween and a sequence drive its members.
void TweenState::AdvanceTo(double elapsed) {
    if (IsKilled) return;
    // Callbacks and Kill can drop the last other reference while this method is still running.
    const auto keepAlive = shared_from_this();
    if (IsTargetGone()) return Kill(false);
    Elapsed = elapsed;
    if (Elapsed < Delay - Tolerance) return;
    try {
        if (!HasStarted) {
            // Started runs before the start value is read, so a callback can still change where
            // the tween begins. HasReadStart outlives a Rewind, and From sets it early; in both
            // cases the known start is used again.
            HasStarted = true;
            Call(Started);
            if (IsKilled) return;
            if (!HasReadStart) ReadStart();
            HasReadStart = true;
        }
        const double time = std::max(Elapsed - Delay, 0.0);
        // The last round is pinned to its full duration instead of wrapping to 0 of the next one.
        // With a duration of 2 and three rounds, a time of 3.5 gives round 1 and 1.5 within; at 6
        // it ends in round 2 with 2 within.
        const bool ends = Loops >= 0 && time >= Duration * Loops - Tolerance;
        const long long round = ends ? Loops - 1 : Duration > 0 ? static_cast<long long>((time + Tolerance) / Duration) : 0;
        double within = ends ? Duration : Duration > 0 ? std::max(time - static_cast<double>(round) * Duration, 0.0) : Duration;
        // Odd rounds run in reverse, so the 1.5 above becomes 0.5. An even number of rounds
        // therefore ends at the start value.
        if (Looping == LoopKind::BackAndForth && round % 2 == 1) within = Duration - within;
        Apply(within);
        if (IsKilled) return;
        Call(Stepped);
        // A Stepped callback may have completed the tween by a nested call; going on would run
        // Completed twice.
        if (!ends || IsKilled || IsComplete) return;
        // Set before the callbacks, because a restart in one of them clears it again. A finished
        // tween is then killed unless it is kept, or its sequence is kept or has other than one
        // round and will need it again.
        IsComplete = true;
        Call(Completed);
        // One that was restarted by its own callback goes on.
        if (IsComplete && !IsKept && !(Parent && (Parent->IsKept || Parent->Loops != 1))) Kill(false);
    } catch (...) {
        // An error from a getter or setter ends the tween, otherwise it would come back in every
        // step.
        Errors::ReportCurrent("a tween");
        Kill(false);
    }
}

// Completing can already kill the tween, hence the second test, which keeps Killed from running
// twice. The flag is set before members and callbacks are reached, so a Kill from one of them
// returns at once. An endless tween can't complete and is killed where it stands.
void TweenState::Kill(bool complete) {
    if (IsKilled) return;
    const auto keepAlive = shared_from_this();
    if (complete && !IsComplete) Complete();
    if (IsKilled) return;
    IsKilled = true;
    IsPlaying = false;
    KillMembers(false);
    Call(Killed);
}

void TweenState::Complete() {
    if (IsKilled || IsComplete || Loops < 0) return;
    // Goes straight to the end of the last round; the rounds between are not played.
    AdvanceTo(Total() + Tolerance);
}

// Puts the start value back if one is known, and leaves the tween stopped: whoever wants it to run
// sets IsPlaying afterwards. Elapsed goes to 0, so the delay passes again.
void TweenState::Rewind() {
    if (IsKilled) return;
    if (HasReadStart) ApplyStart();
    Elapsed = 0;
    HasStarted = IsComplete = IsPlaying = false;
}

// --- sequences ---

void SequenceState::Apply(double time) {
    // An ease over the whole bends the time of its members.
    const double eased = Duration > 0 ? static_cast<double>(Eased(time)) * Duration : 0;
    // Any drop in eased time counts as backward: a new round, the way back, or an ease that dips.
    const bool isBackward = eased < LastTime;
    LastTime = eased;
    // Brings one member to the sequence's time. The tests come first because an earlier member's
    // callback may have killed the sequence.
    const auto go = [&](std::size_t i) {
        if (IsKilled || i >= Members.size()) return;
        if (Members[i].Tween) {
            // A copy, since callbacks may insert members and move the vector's contents.
            const auto tween = Members[i].Tween;
            const double local = eased - Members[i].At;
            const bool isDue = local >= -Tolerance && (!tween->IsComplete || isBackward);
            if (isBackward && tween->HasStarted) {
                // A completed member must be opened again to follow the way back. Its time stops
                // at its own delay, which shows its start value: with the member at 2, a delay of
                // 0.5 and an eased time of 1, the local time is -1 and 0.5 is passed on.
                tween->IsComplete = false;
                tween->AdvanceTo(std::max(local, tween->Delay));
            } else if (isDue) tween->AdvanceTo(std::max(local, 0.0));
        } else if (!isBackward && !Members[i].WasCalled && eased >= Members[i].At - Tolerance) {
            // Marked before the call, so that a nested step can't run it again. ApplyStart clears
            // the mark; until then the callback runs once, and only going forward.
            Members[i].WasCalled = true;
            const auto call = Members[i].Call;
            Guard([&] { call(); }, [] { return "a sequence's callback"; });
        }
    };
    // On the way back members go last to first, so that where two drive the same value, the
    // earlier one has the last word.
    if (isBackward) {
        // A new round, or the way back.
        if (Looping == LoopKind::Restart) {
            // Rewinds the members, after which they count as not started and the loop below begins
            // them anew. Callbacks of the new round wait for the next forward step, since
            // isBackward still holds here.
            ApplyStart();
            // ApplyStart set this to 0; the next step has to compare with the time reached now.
            LastTime = eased;
            for (std::size_t i = 0; i < Members.size(); ++i) go(i);
        } else
            for (std::size_t i = Members.size(); i-- > 0;) go(i);
    } else
        for (std::size_t i = 0; i < Members.size(); ++i) go(i);
}

void SequenceState::KillMembers(bool complete) {
    // Walks a copy because Killed callbacks may change the members.
    for (const auto& member : std::vector(Members))
        if (member.Tween) member.Tween->Kill(complete);
}

void SequenceState::ApplyStart() {
    LastTime = 0;
    // Last to first, so that of several members on one value, the earliest restores the value from
    // before the sequence. Those that haven't started have changed nothing and are skipped.
    for (std::size_t i = Members.size(); i-- > 0;) {
        Members[i].WasCalled = false;
        if (!Members[i].Tween || !Members[i].Tween->HasStarted) continue;
        Members[i].Tween->Rewind();
        // Rewind stops a tween, but a member has to be ready for the next round.
        Members[i].Tween->IsPlaying = true;
    }
}

Sequence::Sequence() {
    auto state = std::make_shared<SequenceState>();
    // Linear, so members keep their own timing unless SetEase bends the whole.
    state->EaseFunction = [](float t) { return t; };
    _state = Add(state);
}

static SequenceState& StateOf(const Sequence& sequence) { return static_cast<SequenceState&>(*sequence.State()); }

// Takes the tween over as a member. Its length is read now, so a delay or further loops given to
// it later don't make the sequence longer. A member inside the present length leaves that as it
// is: one of 0.5 inserted at 1 into a sequence of 2 still gives 2.
Sequence& Sequence::Insert(float at, Tween tween) {
    if (!tween.State()) return *this;
    auto& state = StateOf(*this);
    tween.State()->Parent = &state;
    state.LastStart = static_cast<double>(at);
    state.Members.push_back({state.LastStart, tween.State(), {}});
    state.Duration = std::max(state.Duration, state.LastStart + tween.State()->Total());
    return *this;
}
Sequence& Sequence::Append(Tween tween) { return Insert(static_cast<float>(StateOf(*this).Duration), std::move(tween)); }
// Starts together with the tween or interval added last: after Append of 2 seconds, a Join of 3
// begins at 0 and the sequence lasts 3.
Sequence& Sequence::Join(Tween tween) { return Insert(static_cast<float>(StateOf(*this).LastStart), std::move(tween)); }
Sequence& Sequence::AppendInterval(float seconds) {
    auto& state = StateOf(*this);
    // A Join after the interval begins with the gap, not after it.
    state.LastStart = state.Duration;
    state.Duration += static_cast<double>(seconds);
    return *this;
}
Sequence& Sequence::InsertCallback(float at, Callback<void()> callback) {
    auto& state = StateOf(*this);
    // An entry without a tween is a callback. LastStart stays, so a later Join still goes by the
    // last tween or interval.
    state.Members.push_back({static_cast<double>(at), nullptr, std::move(callback)});
    state.Duration = std::max(state.Duration, static_cast<double>(at));
    return *this;
}
Sequence& Sequence::AppendCallback(Callback<void()> callback) {
    return InsertCallback(static_cast<float>(StateOf(*this).Duration), std::move(callback));
}

// --- handles ---

template <class T>
Tween Tween::To(CallbackOwner owner, std::function<T()> get, std::function<void(T)> set, std::type_identity_t<T> end, float duration) {
    auto state = std::make_shared<ValueTween<T>>();
    state->Owner = std::move(owner);
    state->Get = std::move(get);
    state->Set = std::move(set);
    state->End = end;
    // A negative duration becomes 0.
    state->Duration = static_cast<double>(std::max(duration, 0.0f));
    return Tween(Add(std::move(state)));
}

// Whole numbers serve float tweens too: From(0) is easily written.
template <class T, class Change>
static void ChangeValue(TweenState& state, T value, Change change) {
    // The handle doesn't know its value type, so it is tested at run time. An int also fits a
    // float tween; other mismatches end in the error below.
    if (auto* same = dynamic_cast<ValueTween<T>*>(&state)) return change(*same, value);
    if constexpr (std::is_same_v<T, int>)
        if (auto* other = dynamic_cast<ValueTween<float>*>(&state)) return change(*other, static_cast<float>(value));
    throw ArgumentError("the tween animates a value of another type");
}

// Sets the value at once, even while a delay is still to pass, and marks the start as read so that
// AdvanceTo won't replace it.
template <class T>
Tween& Tween::From(T start) {
    ChangeValue(*_state, start, [](auto& tween, auto value) {
        tween.Start = value;
        tween.HasReadStart = true;
        tween.Set(value);
    });
    return *this;
}

// Begins again towards a new end: the start is read anew from wherever the value is now, and the
// delay passes again.
template <class T>
void Tween::ChangeEnd(T end, float duration) {
    if (!Exists()) return;
    ChangeValue(*_state, end, [duration](auto& tween, auto value) {
        tween.End = value;
        tween.Duration = static_cast<double>(duration);
        tween.Elapsed = 0;
        tween.HasReadStart = tween.HasStarted = tween.IsComplete = false;
        tween.IsPlaying = true;
    });
}

// The template bodies are in this source file, so each value type must be instantiated here;
// another type would fail to link.
#define TWEEN_OF(T)                                                                                                         \
    template Tween Tween::To<T>(CallbackOwner, std::function<T()>, std::function<void(T)>, std::type_identity_t<T>, float); \
    template Tween& Tween::From<T>(T);                                                                                      \
    template void Tween::ChangeEnd<T>(T, float);
TWEEN_OF(float)
TWEEN_OF(int)
TWEEN_OF(Vector2)
TWEEN_OF(Vector3)
TWEEN_OF(Quaternion)
TWEEN_OF(Color)
#undef TWEEN_OF

Tween Tween::Progress(CallbackOwner owner, std::function<void(float)> step, float duration) {
    // The value itself runs from 0 to 1, so `step` gets the progress after the ease.
    return To<float>(std::move(owner), [] { return 0.0f; }, std::move(step), 1, duration);
}

Tween& Tween::SetEase(Ease ease) {
    _state->EaseFunction = [ease](float t) { return Evaluate(ease, t); };
    return *this;
}
Tween& Tween::SetEase(const Curve& curve) {
    // Stretches the progress over the curve: with a length of 2, halfway is read at 1. The lambda
    // holds its own copy of the curve.
    _state->EaseFunction = [curve](float t) { return curve.Evaluate(t * curve.Length()); };
    return *this;
}
Tween& Tween::SetDelay(float seconds) {
    _state->Delay = static_cast<double>(seconds);
    return *this;
}
// A negative count goes on without end. Back and forth counts each way as a round, so there and
// back is 2.
Tween& Tween::SetLoops(int count, LoopKind kind) {
    _state->Loops = count;
    _state->Looping = kind;
    return *this;
}
Tween& Tween::SetClock(TweenClock clock) {
    _state->Clock = clock;
    return *this;
}
Tween& Tween::SetIdentity(const void* identity) {
    _state->Identity = identity;
    return *this;
}
Tween& Tween::SetTarget(const void* target) {
    _state->Target = target;
    return *this;
}
Tween& Tween::SetLink(Ref<Object> object) {
    _state->Link = object;
    _state->IsLinked = true;
    return *this;
}
// A kept tween stays in the list after its end, ready for Restart, until something kills it.
Tween& Tween::KeepWhenComplete() {
    _state->IsKept = true;
    return *this;
}
Tween& Tween::OnStart(Callback<void()> callback) {
    _state->Started.push_back(std::move(callback));
    return *this;
}
Tween& Tween::OnStep(Callback<void()> callback) {
    _state->Stepped.push_back(std::move(callback));
    return *this;
}
Tween& Tween::OnComplete(Callback<void()> callback) {
    _state->Completed.push_back(std::move(callback));
    return *this;
}
Tween& Tween::OnKill(Callback<void()> callback) {
    _state->Killed.push_back(std::move(callback));
    return *this;
}

void Tween::Kill(bool complete) {
    if (_state) _state->Kill(complete);
}
void Tween::Complete() {
    if (_state) _state->Complete();
}
void Tween::Pause() {
    if (_state) _state->IsPlaying = false;
}
void Tween::Play() {
    // Doesn't revive a completed tween, since AdvanceBy also tests IsComplete; that takes Restart.
    if (_state && !_state->IsKilled) _state->IsPlaying = true;
}
void Tween::Rewind() {
    if (_state) _state->Rewind();
}
void Tween::Restart() {
    if (!_state || _state->IsKilled) return;
    _state->Rewind();
    _state->IsPlaying = true;
}
bool Tween::IsKilled() const { return _state->IsKilled; }
bool Tween::IsPlaying() const { return Exists() && _state->IsPlaying && !_state->IsComplete; }
bool Tween::IsComplete() const { return _state && _state->IsComplete; }
// Counts through all rounds but without the delay, whereas Duration is that of one round.
float Tween::Elapsed() const { return _state ? static_cast<float>(std::max(_state->Elapsed - _state->Delay, 0.0)) : 0; }
float Tween::Duration() const { return _state ? static_cast<float>(_state->Duration) : 0; }
TweenWait Tween::GetWait() const { return TweenWait(*this); }

int Tween::KillAll(const void* identityOrTarget, bool complete) {
    int count = 0;
    // A match is killed with its members and counted as one. Otherwise the search goes on inside a
    // sequence, where only members that have started and not completed can match.
    const std::function<void(TweenState&, bool)> visit = [&](TweenState& tween, bool runs) {
        if (tween.IsKilled) return;
        if (runs && (tween.Identity == identityOrTarget || tween.Target == identityOrTarget)) {
            ++count;
            tween.Kill(complete);
            return;
        }
        if (auto* sequence = dynamic_cast<SequenceState*>(&tween))
            for (const auto& member : std::vector(sequence->Members))
                if (member.Tween) visit(*member.Tween, member.Tween->HasStarted && !member.Tween->IsComplete);
    };
    // A copy, because callbacks of the killed tweens may create new ones.
    const auto all = tweens;
    for (const auto& tween : all)
        if (!tween->Parent) visit(*tween, true);
    return count;
}

// --- ready-made ---

static Tween OfObject(Tween tween, Object& object) { return tween.SetTarget(&object).SetLink(Ref<Object>(&object)); }

// The other axes take their current value in each step, so something else may move them meanwhile:
// X towards 5 from (1, 2, 3) gives (5, 2, 3).
static Vector3 Along(Vector3 current, Vector3 wanted, Axes axes) {
    switch (axes) {
        case Axes::X: return {wanted.X, current.Y, current.Z};
        case Axes::Y: return {current.X, wanted.Y, current.Z};
        case Axes::Z: return {current.X, current.Y, wanted.Z};
        default: return wanted;
    }
}

Tween MoveTo(Object& object, Vector3 end, float duration, Axes axes) {
    // The lambdas hold a bare pointer. OfObject links the tween to the object, so that KillLinked
    // ends it when the object ends.
    Object* o = &object;
    return OfObject(
        Tween::To(
            o, [o] { return o->Position(); }, [o, axes](Vector3 p) { o->SetPosition(Along(o->Position(), p, axes)); }, end, duration),
        object);
}
Tween MoveLocalTo(Object& object, Vector3 end, float duration, Axes axes) {
    Object* o = &object;
    return OfObject(Tween::To(
                        o, [o] { return o->LocalPosition(); },
                        [o, axes](Vector3 p) { o->SetLocalPosition(Along(o->LocalPosition(), p, axes)); }, end, duration),
        object);
}
Tween ScaleTo(Object& object, Vector3 end, float duration) {
    Object* o = &object;
    return OfObject(Tween::To(o, [o] { return o->LocalScale(); }, [o](Vector3 s) { o->SetLocalScale(s); }, end, duration), object);
}
Tween RotateTo(Object& object, Quaternion end, float duration) {
    Object* o = &object;
    return OfObject(Tween::To(o, [o] { return o->Rotation(); }, [o](Quaternion r) { o->SetRotation(r); }, end, duration), object);
}
Tween RotateLocalTo(Object& object, Quaternion end, float duration) {
    Object* o = &object;
    return OfObject(Tween::To(o, [o] { return o->LocalRotation(); }, [o](Quaternion r) { o->SetLocalRotation(r); }, end, duration), object);
}

Tween PunchScale(Object& object, Vector3 punch, float duration, int vibrato, float elasticity) {
    Object* o = &object;
    // Out to the full punch, then from side to side, less each time, and home.
    std::vector<float> swings{0, 1};
    // The number of stretches between swings, at least out and back. A vibrato of 10 over 0.5
    // seconds gives 5; with an elasticity of 1 the swings are 0, 1, -0.8, 0.6, -0.4, 0.
    const int count = std::max(static_cast<int>(static_cast<float>(vibrato) * duration), 2);
    for (int i = 1; i + 1 < count; ++i) {
        const float rest = 1 - static_cast<float>(i) / static_cast<float>(count);
        swings.push_back(i % 2 == 0 ? rest : -rest * elasticity);
    }
    swings.push_back(0);
    // Shared by both lambdas: OnStart fills it with the scale at the real beginning, before the
    // first step reads it.
    const auto start = std::make_shared<Vector3>();
    const auto step = [o, start, punch, swings](float t) {
        const float at = t * static_cast<float>(swings.size() - 1);
        // The limit keeps `from + 1` inside the list at t = 1, where the last stretch is complete
        // and the swing is 0.
        const auto from = std::min(static_cast<std::size_t>(at), swings.size() - 2);
        const float swing = swings[from] + (swings[from + 1] - swings[from]) * Evaluate(Ease::OutQuad, at - static_cast<float>(from));
        o->SetLocalScale(*start + punch * swing);
    };
    // Linear over the whole, because each stretch has its own ease.
    return OfObject(
        Tween::Progress(o, step, duration).SetEase(Ease::Linear).OnStart({o, [o, start] { *start = o->LocalScale(); }}), object);
}

Tween ShakeValue(CallbackOwner owner, std::function<Vector3()> get, std::function<void(Vector3)> set, const Shake& shake) {
    struct Path {
        Vector3 Start;
        std::vector<Vector3> Offsets;
    };
    const auto path = std::make_shared<Path>();
    const int steps = std::max(2, static_cast<int>(static_cast<float>(shake.Vibrato) * shake.Duration));
    // Seeded by the frame number, so shakes with equal settings made in the same frame follow the
    // same path.
    std::uint32_t noise = 0x9E3779B9u ^ static_cast<std::uint32_t>(Time::FrameNumber());
    float angle = 0;
    for (int i = 0; i < steps; ++i) {
        noise = noise * 1664525u + 1013904223u;
        // The upper 24 bits, which a float holds exactly, scaled to the range from -1 up to but
        // not including 1.
        const float random = static_cast<float>(noise >> 8) / 16777216.0f * 2 - 1;
        // Each offset lies roughly opposite the one before: a Randomness of 90 turns by 90 to 270
        // degrees.
        angle += (180 + random * shake.Randomness) * RadiansPerDegree;
        // With 5 steps the strength goes 1, 0.8, 0.6, 0.4, 0.2; the harmonic kind squares it, so
        // it falls faster at first.
        float strength = shake.FadesOut ? 1 - static_cast<float>(i) / static_cast<float>(steps) : 1;
        if (shake.Kind == ShakeKind::Harmonic && shake.FadesOut) strength *= strength;
        path->Offsets.push_back(Vector3{std::cos(angle), std::sin(angle), std::cos(angle)} * shake.Strength * strength);
    }
    path->Offsets.push_back({});
    const auto step = [path, set, snaps = shake.Snaps](float t) {
        const float at = t * static_cast<float>(path->Offsets.size());
        // Moves from the previous offset to the next, the first time from zero. With 6 offsets, t
        // = 0.25 gives 1.5: halfway from the first to the second.
        const auto next = std::min(static_cast<std::size_t>(at), path->Offsets.size() - 1);
        const Vector3 from = next == 0 ? Vector3{} : path->Offsets[next - 1];
        Vector3 offset = t >= 1 ? Vector3{} : Vector3::Lerp(from, path->Offsets[next], at - static_cast<float>(next));
        // Rounds the offset, not the sum, so a start between whole numbers is kept.
        if (snaps) offset = {std::round(offset.X), std::round(offset.Y), std::round(offset.Z)};
        set(path->Start + offset);
    };
    // Reads the start when the shake begins, not when it is made. The bare pointer holds because
    // `step`, stored in the same tween, shares ownership of the path.
    return Tween::Progress(owner, step, shake.Duration).SetEase(Ease::Linear).OnStart({path, [path = path.get(), get] {
                                                                                           path->Start = get();
                                                                                       }});
}

Tween ShakePosition(Object& object, const Shake& shake) {
    Object* o = &object;
    // Each step writes start plus offset, so other changes to the local position are overwritten
    // while it shakes.
    return OfObject(ShakeValue(o, [o] { return o->LocalPosition(); }, [o](Vector3 p) { o->SetLocalPosition(p); }, shake), object);
}

}
