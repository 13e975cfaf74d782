/*
 * Keeps the state of numbered controls and lets queued changes in so that a control crosses the
 * press point at most once a frame by way of Update. Set only queues; Update applies from the
 * front until Apply refuses a change, which then stays there with all behind it. The frame number
 * stored at each crossing answers WasPressed and WasReleased, so nothing has to be reset between
 * frames.
 */
#include "engine/input/InputDevice.h"

#include "engine/object/Time.h"

namespace Engine {

static constexpr float PressPoint = 0.5f;

InputDevice::InputDevice(DeviceKind kind, std::string name, std::optional<std::string> displayName)
    : _kind(kind), _name(std::move(name)), _displayName(std::move(displayName)) {}
InputDevice::~InputDevice() = default;

void InputDevice::SetEnabled(bool isEnabled) {
    // Only the step from on to off releases; switching off twice does nothing more.
    if (std::exchange(_isEnabled, isEnabled) && !isEnabled) ReleaseAll();
}

// Null for negative numbers and for controls that no change has reached yet, which callers treat
// as at rest.
const InputDevice::State* InputDevice::Find(int control) const {
    return control >= 0 && static_cast<std::size_t>(control) < _controls.size() ? &_controls[static_cast<std::size_t>(control)] : nullptr;
}

float InputDevice::Value(int control) const {
    const State* state = Find(control);
    return state ? state->Value : 0;
}

bool InputDevice::IsHeld(int control) const { return Value(control) >= PressPoint; }

bool InputDevice::WasPressed(int control) const {
    const State* state = Find(control);
    return state && state->ChangedIn == Time::FrameNumber() && state->Value >= PressPoint;
}

bool InputDevice::WasReleased(int control) const {
    const State* state = Find(control);
    return state && state->ChangedIn == Time::FrameNumber() && state->Value < PressPoint;
}

float InputDevice::Strongest() const {
    float strongest = 0;
    for (const State& state : _controls)
        if (!state.IsForText) strongest = std::max(strongest, std::abs(state.Value));
    return strongest;
}

bool InputDevice::IsForText(int control) const {
    const State* state = Find(control);
    return state && state->IsForText;
}

void InputDevice::KeepHeldForText() {
    for (State& state : _controls)
        if (state.Value >= PressPoint) state.IsForText = true;
}

void InputDevice::Update() {
    while (!_pending.empty()) {
        // While switched off, changes are thrown away rather than kept for later.
        if (_isEnabled && !Apply(_pending.front())) return;
        _pending.pop_front();
    }
}

bool InputDevice::Apply(const Change& change) {
    if (change.Control < 0) return true;
    if (static_cast<std::size_t>(change.Control) >= _controls.size()) _controls.resize(static_cast<std::size_t>(change.Control) + 1);
    State& state = _controls[static_cast<std::size_t>(change.Control)];
    if ((state.Value >= PressPoint) != (change.Value >= PressPoint)) {
        // With 1 and then 0 queued, the first stores this frame and the second is refused until
        // the next one. Moves on one side of 0.5, such as 0.2 to 0.4, pass freely.
        if (state.ChangedIn == Time::FrameNumber()) return false;
        state.ChangedIn = Time::FrameNumber();
        state.IsForText = false;
    }
    state.Value = change.Value;
    return true;
}

void InputDevice::ReleaseAll() {
    _pending.clear();
    for (State& state : _controls) {
        // Storing the frame makes WasReleased true for what was held, even if it was pressed in
        // this same frame.
        if (state.Value >= PressPoint) state.ChangedIn = Time::FrameNumber();
        state.Value = 0;
        state.IsForText = false;
    }
}

}
