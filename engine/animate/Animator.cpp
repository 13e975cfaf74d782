/*
 * Moves each enabled animator through the states of its controller and shows the pose on the
 * objects below it. In RunAll, Advance adds the passed time, gathers the events that came due,
 * takes at most one transition and hands each channel its track, the time and a blend weight. The
 * events are sent only after all animators have moved. PoseLateOnes runs Advance again with no
 * time for those that have no pose yet. AnimatorRun holds what changes on the way; when its number
 * of parameters differs from the controller's, Reset sets it up anew.
 */
#include "engine/animate/Animator.h"

#include "engine/animate/AnimatedChannel.h"
#include "engine/animate/AnimatorController.h"
#include "engine/object/DesignerEvent.h"
#include "engine/object/Guard.h"
#include "engine/object/Loop.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT_ENUM(Engine::AnimatorCulling, AlwaysAnimate, CullCompletely)

REFLECT(Engine::Animator, Engine::Component)
    FIELD(_controller)
    FIELD(_keepsStateOnDisable)
    FIELD(_culling)
END

namespace Engine {

AnimatorName::AnimatorName(std::string_view name) : Hash(StableHash(name)) {}

struct AnimatorRun {
    std::vector<float> Parameters;
    // An index into the controller's States(), as is NextState, where -1 means that nothing was
    // asked for.
    int State = 0;
    double Time = 0;     // normalised, with whole loops
    int NextState = -1;  // asked for by Play
    float NextTime = 0;
    float Blended = 0, Blend = 0;  // seconds
    bool IsPosed = false;          // since it was switched on or told to play

    const AnimatorController* BoundTo = nullptr;
    std::vector<AnimatedChannel> Channels;
    // Tracks[state][channel]; null where the clip of that state leaves the channel alone.
    std::vector<std::vector<const AnimationTrack*>> Tracks;  // of each state, one for each channel or none

    void Bind(const AnimatorController& controller, Object& root);
    void Unbind();
    void Start(int state, double time, float blend);
    bool IsMet(const AnimatorTransition& transition) const;
    void TakeTransition(const AnimatorController& controller);
};

// All states share one list of channels, so a property that two clips move has one channel. If
// Idle moves a and b, and Walk moves b and c, the channels are a, b, c; Idle gets {a, b, null} and
// Walk {null, b, c}. Expects the empty lists that Unbind leaves.
void AnimatorRun::Bind(const AnimatorController& controller, Object& root) {
    BoundTo = &controller;
    const auto channelFor = [&](const AnimationTrack& track) {
        for (std::size_t i = 0; i < Channels.size(); ++i)
            if (Channels[i].IsFor(track)) return i;
        Channels.emplace_back(root, track.Path(), track.Property());
        return Channels.size() - 1;
    };
    for (const auto& state : controller.States()) {
        // A state without a clip gets its list too, or the indices of Tracks would no longer match
        // those of the states.
        auto& tracks = Tracks.emplace_back();
        if (!state.Clip) continue;
        for (const AnimationTrack& track : state.Clip->Tracks()) {
            const std::size_t channel = channelFor(track);
            if (tracks.size() <= channel) tracks.resize(channel + 1);
            tracks[channel] = &track;
        }
    }
    // Clips bound later may have added channels, so the earlier lists are filled up with null.
    for (auto& tracks : Tracks) tracks.resize(Channels.size());
}

void AnimatorRun::Unbind() {
    for (AnimatedChannel& channel : Channels) channel.Restore();
    Channels.clear();
    Tracks.clear();
    BoundTo = nullptr;
}

// With a blend, the weight in Advance climbs from 0 to 1 while Blended runs up to Blend; without
// one the new state shows fully at once.
void AnimatorRun::Start(int state, double time, float blend) {
    State = state;
    Time = time;
    Blend = blend;
    Blended = 0;
    if (blend > 0)
        for (AnimatedChannel& channel : Channels) channel.BeginBlend();
}

bool AnimatorRun::IsMet(const AnimatorTransition& transition) const {
    constexpr double Noise = 1e-5;  // of times summed up frame by frame
    // Without After, a transition with tests may go at once, and one without tests waits for one
    // whole length. The noise lets a time of 0.999995 count as 1, so that rounding doesn't cost
    // another frame.
    if (transition.Target < 0 || Time + Noise < transition.After.value_or(transition.When.Tests.empty() ? 1.0f : 0.0f)) return false;
    return std::all_of(transition.When.Tests.begin(), transition.When.Tests.end(), [&](const AnimatorCondition::Test& test) {
        if (test.Index < 0) return false;
        const float value = Parameters[static_cast<std::size_t>(test.Index)];
        switch (test.Comparison) {
            case '!': return value == 0;
            case '<': return value < test.Value;
            case '>': return value > test.Value;
            case '=': return value == test.Value;
            default: return value != 0;
        }
    });
}

// Those from anywhere come before the state's own, each in the order of its list, and the first
// that is met wins. Only the triggers that the taken one tests are used up; others stay set.
void AnimatorRun::TakeTransition(const AnimatorController& controller) {
    const auto take = [&](const AnimatorTransition& transition) {
        for (const auto& test : transition.When.Tests) {
            const auto index = static_cast<std::size_t>(test.Index);
            if (controller.Parameters()[index].Kind == ParameterKind::Trigger) Parameters[index] = 0;
        }
        Start(transition.Target, transition.KeepsTime ? Time : 0, transition.Blend);
    };
    // A transition to the running state is left out here: otherwise a condition that stays true,
    // such as isDead, would start Death anew in every frame.
    for (const AnimatorTransition& transition : controller.FromAnywhere())
        if (transition.Target != State && IsMet(transition)) return take(transition);
    for (const AnimatorTransition& transition : controller.States()[static_cast<std::size_t>(State)].Transitions)
        if (IsMet(transition)) return take(transition);
}

// --- the component ---

static std::vector<Animator*> active;

Animator::Animator() : _run(std::make_unique<AnimatorRun>()) {}
// Defined here because AnimatorRun is only declared in the header, and unique_ptr needs the whole
// type to delete it.
Animator::~Animator() = default;

// The same controller keeps its binding and only has its channels restored. With another one the
// binding is undone before the old controller is let go, since Tracks holds plain pointers into
// its clips.
void Animator::SetController(Asset<AnimatorController> controller) {
    if (_run->BoundTo == controller.Get())
        for (AnimatedChannel& channel : _run->Channels) channel.Restore();  // what it moves is the same
    else if (_run->BoundTo) _run->Unbind();
    _controller = std::move(controller);
    Reset();
}

void Animator::Rebind() {
    if (_run->BoundTo) _run->Unbind();
    Reset();
}

// Puts parameters and state back to the beginning but leaves the binding as it is. Without a
// controller the parameters stay empty.
void Animator::Reset() {
    _run->Parameters.clear();
    _run->NextState = -1;
    _run->IsPosed = false;
    if (!_controller) return;
    for (const AnimatorParameter& parameter : _controller->Parameters()) _run->Parameters.push_back(parameter.Default);
    _run->Start(_controller->StartState(), 0, 0);
}

void Animator::Play(AnimatorName state, int layer, float normalizedTime) {
    const int index = _controller && layer <= 0 ? _controller->FindState(state.Hash) : -1;
    if (index < 0) return;
    // Must come before NextState is set, because Reset clears it.
    if (_run->Parameters.size() != _controller->Parameters().size()) Reset();
    _run->NextState = index;
    _run->NextTime = normalizedTime;
    _run->IsPosed = false;
}

Animator::State Animator::CurrentState(int layer) const {
    if (!_controller || layer > 0 || _controller->States().empty()) return {};
    // Until the parameters are set up, State says nothing about this controller, so the start
    // state is reported.
    const bool isFresh = _run->Parameters.size() != _controller->Parameters().size();
    const auto& state = _controller->States()[static_cast<std::size_t>(isFresh ? _controller->StartState() : _run->State)];
    return {state.Hash, static_cast<float>(_run->Time), state.Clip ? state.Clip->Length() : 1};
}

std::span<const AnimatorParameter> Animator::Parameters() const {
    return _controller ? std::span(_controller->Parameters()) : std::span<const AnimatorParameter>();
}

float Animator::GetFloat(AnimatorName parameter) const {
    const int index = _controller ? _controller->FindParameter(parameter.Hash) : -1;
    if (index < 0) return 0;
    const auto i = static_cast<std::size_t>(index);
    return i < _run->Parameters.size() ? _run->Parameters[i] : _controller->Parameters()[i].Default;
}

void Animator::SetFloat(AnimatorName parameter, float value) {
    const int index = _controller ? _controller->FindParameter(parameter.Hash) : -1;
    if (index < 0) return;
    // The other parameters need their defaults before this one is written, and the index needs a
    // list of full length.
    if (_run->Parameters.size() != _controller->Parameters().size()) Reset();
    _run->Parameters[static_cast<std::size_t>(index)] = value;
}

void Animator::OnEnabled() {
    active.push_back(this);
    _run->IsPosed = false;
}

void Animator::OnDisabled() {
    std::erase(active, this);
    // Switching off the component alone keeps state and parameters; they are forgotten only when
    // the object itself is inactive.
    if (!_keepsStateOnDisable && !Owner().IsActiveInHierarchy()) Reset();
}

// --- the frame ---

struct Animator::DueEvent {
    // A Ref, since an event sent earlier may remove the animator before its own events have their
    // turn.
    Ref<Animator> From;
    Asset<AnimationClip> Clip;
    const AnimationEvent* Event;
};

void Animator::Advance(float seconds, std::vector<DueEvent>& events) {
    if (!_controller || _controller->States().empty()) return;
    const AnimatorController& controller = *_controller;
    AnimatorRun& run = *_run;
    if (run.Parameters.size() != controller.Parameters().size()) Reset();
    if (run.BoundTo != &controller) run.Bind(controller, Owner());

    const auto state = [&]() -> const AnimatorController::NamedState& { return controller.States()[static_cast<std::size_t>(run.State)]; };
    // A state asked for by Play takes the whole step: no time is added and no transition is tried,
    // so it shows exactly at NextTime.
    if (const int next = std::exchange(run.NextState, -1); next >= 0) {
        run.Start(next, run.NextTime, 0);
    } else if (seconds > 0) {
        const Asset<AnimationClip> clip = state().Clip;
        const double length = clip ? clip->Length() : 1;
        const double factor = state().SpeedIndex >= 0 ? run.Parameters[static_cast<std::size_t>(state().SpeedIndex)] : 1;
        // Time counts in lengths of the clip: half a second at speed 1 in a clip of 2 seconds adds
        // 0.25. A state without a clip counts as one second long.
        const double from = run.Time, to = from + seconds * state().Speed * factor / length;
        run.Time = to;
        run.Blended += seconds;
        // An event is due from `from` up to but not including `to`, so one on the border of two
        // frames is sent once. With a loop of 2 seconds and an event at 0.5, a step from 0.9 to
        // 1.3 tries 0.25 and 1.25 and sends the second. Running backwards sends none.
        if (clip && to > from && !clip->Events().empty())
            // A loop's events come again with every round.
            for (double round = clip->Loops() ? std::floor(from) : 0; round <= (clip->Loops() ? std::floor(to) : 0); ++round)
                for (const AnimationEvent& event : clip->Events())
                    if (const double at = round + event.At / length; at >= from && at < to) events.push_back({this, clip, &event});
        // Comes after the events, so that the clip being left still gets those of its last
        // stretch.
        run.TakeTransition(controller);
    }

    // Asked for again, since Start may have changed the state above.
    const Asset<AnimationClip>& clip = state().Clip;
    // A loop at 2.3 shows 0.3 and one at -0.25 shows 0.75; other clips stop at their first or last
    // pose.
    const double part = clip && clip->Loops() ? run.Time - std::floor(run.Time) : std::clamp(run.Time, 0.0, 1.0);
    const float time = clip ? static_cast<float>(part) * clip->Length() : 0;
    // With a Blend of 0.1 and 0.025 seconds gone the weight is 0.25. A Blend of 0 gives 1 and is
    // never divided by.
    const float weight = run.Blended < run.Blend ? run.Blended / run.Blend : 1;
    const auto& tracks = run.Tracks[static_cast<std::size_t>(run.State)];
    run.IsPosed = true;
    for (std::size_t i = 0; i < run.Channels.size() && i < tracks.size(); ++i) run.Channels[i].Show(tracks[i], time, weight);
}

static void ForEachActive(auto action) {
    // A movement may switch objects on and off, and animators with them.
    const std::vector<Ref<Animator>> all(active.begin(), active.end());
    for (const auto& animator : all)
        if (animator && animator->IsActiveAndEnabled()) Guard([&] { action(*animator); }, [&] { return PlaceOf(*animator, "animation"); });
}

static void Send(const AnimationEvent& event, Animator& animator) {
    const auto& components = animator.Owner().Components();
    // By index and with the size asked each time, because a call may change the list of
    // components.
    for (std::size_t i = 0; i < components.size(); ++i) {
        Component& component = *components[i];
        if (!component.GetType().FindOperation(event.Call)) continue;
        const DesignerCall call{&component, event.Call, event.Argument, nullptr, event.AssetArgument};
        if (FindMistake(call).empty()) Guard([&] { MakeCalls({call}); }, [&] { return PlaceOf(component, event.Call); });
    }
}

void Animator::RunAll() {
    std::vector<DueEvent> events;
    ForEachActive([&](Animator& animator) { animator.Advance(Time::Delta(), events); });
    // A second pass, so that events meet all animators already moved. Each is asked again whether
    // it is active, since an earlier event may have switched it off.
    for (const DueEvent& due : events)
        if (due.From && due.From->IsActiveAndEnabled()) Send(*due.Event, *due.From);
}

// Who was switched on or told to play since then must not be seen in the pose of the template.
void Animator::PoseLateOnes() {
    std::vector<DueEvent> none;
    ForEachActive([&](Animator& animator) {
        // No time passes, so no events are gathered and `none` stays empty.
        if (!animator._run->IsPosed) animator.Advance(0, none);
    });
}

void Animator::Install() {
    Loop::AddStep(Phase::Animators, &RunAll);
    Loop::AddStep(Phase::Cameras, &PoseLateOnes);
}

}
