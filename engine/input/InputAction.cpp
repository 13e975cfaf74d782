/*
 * Boils an action's bindings down to one value and to the moments when it starts and ends. Read
 * takes the strongest binding, stamps the frame of each change and notes which events are owed;
 * Tell sends them later, when all actions are read. Disabling an action ends it at once, without
 * waiting for Tell.
 */
#include "engine/input/InputAction.h"

#include "engine/input/Input.h"
#include "engine/input/InputActionMap.h"
#include "engine/input/InputDevice.h"
#include "engine/object/Guard.h"
#include "engine/object/Time.h"

namespace Engine {

static constexpr float PressPoint = 0.5f;

InputAction::InputAction(InputActionMap& map, std::string name, const std::vector<std::string>& bindings)
    : _map(map), _name(std::move(name)) {
    SetBindings(bindings);
}

std::string InputAction::Path() const { return _map.Name() + "/" + _name; }

std::vector<std::string> InputAction::Bindings() const {
    std::vector<std::string> texts;
    for (const InputBinding& binding : _bindings) texts.push_back(binding.Text());
    return texts;
}

void InputAction::SetBindings(const std::vector<std::string>& bindings) {
    // Parsed apart first: if a text raises an error, the old bindings stay.
    std::vector<InputBinding> parsed(bindings.begin(), bindings.end());
    _bindings = std::move(parsed);
    const auto has = [&](InputBinding::Shape shape) {
        return std::any_of(_bindings.begin(), _bindings.end(), [&](const InputBinding& binding) { return binding.GetShape() == shape; });
    };
    // The widest shape decides: a key bound together with a stick's direction makes the whole
    // action a Direction.
    _kind = has(InputBinding::Shape::Direction)                             ? Kind::Direction
        : has(InputBinding::Shape::Axis) || has(InputBinding::Shape::Wheel) ? Kind::Axis
                                                                            : Kind::Button;
}

bool InputAction::WasPerformed() const { return _performedIn == Time::FrameNumber(); }
bool InputAction::WasPressed() const { return _pressedIn == Time::FrameNumber(); }
bool InputAction::WasReleased() const { return _releasedIn == Time::FrameNumber(); }

// Buttons and axes keep their value in Y.
float InputAction::Value() const { return _kind == Kind::Direction ? _value.Length() : _value.Y; }

void InputAction::Enable() {
    if (std::exchange(_isEnabled, true)) return;
    // The press that opened a menu is none of the menu's. A stick counts from now on.
    _waitsForRelease = _kind == Kind::Button;
}

void InputAction::Disable() {
    if (!std::exchange(_isEnabled, false)) return;
    const bool wasInProgress = IsInProgress();
    // At rest before the listeners hear of it, so that they find an action that is over.
    _value = {};
    _isHeld = _owesPerformed = _owesCanceled = false;
    if (wasInProgress) Guard([&] { Canceled.Invoke(*this); }, [this] { return Path(); });
}

void InputAction::Read() {
    if (!_isEnabled) return;
    InputBinding::Reading strongest;
    for (const InputBinding& binding : _bindings) {
        const auto reading = binding.Read(_isHeardWhileTyping);
        // Only a stronger one replaces it: of equals, the first binding wins.
        if (reading.Value.SquaredLength() > strongest.Value.SquaredLength()) strongest = reading;
    }
    const bool isPressed = strongest.Value.Length() >= PressPoint;
    if (_waitsForRelease) {
        // Value and held state stay at rest meanwhile, so the old press is never told, nor its
        // release.
        if (isPressed) return;
        _waitsForRelease = false;
    }
    const Vector2 before = std::exchange(_value, strongest.Value);
    // With nothing moved the last device is kept, so that Forget can still find it.
    if (strongest.Device) _device = strongest.Device;
    const bool wasHeld = std::exchange(_isHeld, isPressed);
    if (_isHeld && !wasHeld) _pressedIn = Time::FrameNumber();
    if (!_isHeld && wasHeld) _releasedIn = Time::FrameNumber();
    if (_kind == Kind::Button) {
        _owesPerformed = _isHeld && !wasHeld;
        _owesCanceled = !_isHeld && wasHeld;
    } else {
        // Any change counts, without the press point: 0 to 0.3 and 0.3 to 0.7 both perform, 0.7 to
        // 0 cancels.
        _owesPerformed = _value != before && _value != Vector2{};
        _owesCanceled = _value != before && _value == Vector2{};
    }
    if (_owesPerformed) _performedIn = Time::FrameNumber();
}

void InputAction::Forget(const InputDevice& device) {
    if (_device != &device) return;
    _device = nullptr;
    if (!_isEnabled) return;
    // Off and on again: this cancels what was in progress, and a button waits for its release
    // before it counts anew.
    Disable();
    Enable();
}

void InputAction::Tell() {
    // The debt is cleared before the call, so nothing is told twice.
    if (std::exchange(_owesPerformed, false)) {
        Guard([&] { Input::ActionPerformed.Invoke(*this); }, [this] { return Path(); });
        Guard([&] { Performed.Invoke(*this); }, [this] { return Path(); });
    }
    if (std::exchange(_owesCanceled, false)) Guard([&] { Canceled.Invoke(*this); }, [this] { return Path(); });
}

}
