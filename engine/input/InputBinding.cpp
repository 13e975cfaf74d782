/*
 * Turns the text of a binding into a list of controls and a shape once, at construction, and then
 * reads those controls afresh at each call of Read. Parse gives each name a device kind and a
 * code; codes below 0 stand for things that are no single control, such as a whole stick. The
 * number of controls and the code of the first decide the shape, and Read takes its branch by the
 * same facts. Along with the value it hands back the device that moved it.
 */
#include "engine/input/InputBinding.h"

#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/object/Error.h"

#include <SDL.h>

namespace Engine {

// A stick at rest is never quite at 0, and pushed all the way seldom quite at 1.
static Vector2 WithoutDeadZone(Vector2 stick) {
    // The direction stays and only the length changes: nothing below 0.125, then a steady rise
    // that is full from 0.925 on. A stick at (0.525, 0) gives (0.525 - 0.125) / 0.8, so (0.5, 0).
    // The early return also keeps the division away from a length of 0.
    const float length = stick.Length();
    if (length < 0.125f) return {};
    return stick * (std::min((length - 0.125f) / 0.8f, 1.0f) / length);
}

static std::string_view Trimmed(std::string_view text) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    return text;
}

// The minus sign stays in _text, so Text gives back what was written, but is taken off before the
// names are parsed.
InputBinding::InputBinding(std::string_view text) : _text(Trimmed(text)) {
    const auto is = [&](DeviceKind device, int code) {
        return _controls[0].Device == static_cast<int>(device) && _controls[0].Code == code;
    };
    std::string_view rest = _text;
    // "-" alone is a key.
    _isReversed = rest.starts_with('-') && rest.size() > 1;
    if (_isReversed) rest.remove_prefix(1);
    if (_text == "pad dpad") {
        for (const char* const direction : {"pad dpup", "pad dpdown", "pad dpleft", "pad dpright"}) _controls.push_back(Parse(direction));
    } else {
        // Only a bar with a space on both sides separates. "Q | E" finds it at 1, parses "Q",
        // drops four characters and leaves "E" for the call after the loop.
        for (std::size_t bar; (bar = rest.find(" | ")) != rest.npos; rest.remove_prefix(bar + 3))
            _controls.push_back(Parse(Trimmed(rest.substr(0, bar))));
        _controls.push_back(Parse(Trimmed(rest)));
    }
    if (_controls.size() == 4) _shape = Shape::Direction;
    else if (_controls.size() == 2) _shape = Shape::Axis;
    else if (_controls.size() != 1) throw FormatError("\"" + _text + "\" has neither one, two nor four controls");
    else if (is(DeviceKind::Mouse, Wheel)) _shape = Shape::Wheel;
    else if (_controls[0].Device == static_cast<int>(DeviceKind::Gamepad)) {
        // Codes up to Stick are whole sticks here, and a single stick axis is an Axis. Other pad
        // codes, "any pad" among them, stay a Button.
        const int code = _controls[0].Code;
        if (code <= Stick) _shape = Shape::Direction;
        else if (code >= static_cast<int>(PadControl::LeftX) && code <= static_cast<int>(PadControl::RightY)) _shape = Shape::Axis;
    }
}

InputBinding::Control InputBinding::Parse(std::string_view name) {
    const auto of = [](DeviceKind device, auto code) { return Control{static_cast<int>(device), static_cast<int>(code)}; };
    const std::string text(name);
    if (text == "any key") return of(DeviceKind::Keyboard, AnyControl);
    if (text == "any mouse") return of(DeviceKind::Mouse, AnyControl);
    if (text == "any pad") return of(DeviceKind::Gamepad, AnyControl);
    if (text == "mouse left") return of(DeviceKind::Mouse, MouseButton::Left);
    if (text == "mouse right") return of(DeviceKind::Mouse, MouseButton::Right);
    if (text == "mouse middle") return of(DeviceKind::Mouse, MouseButton::Middle);
    if (text == "mouse wheel") return of(DeviceKind::Mouse, Wheel);
    if (text == "pad left") return of(DeviceKind::Gamepad, Stick);
    // Any code below Stick will do for the right stick, since Read takes just Stick itself for the
    // left one.
    if (text == "pad right") return of(DeviceKind::Gamepad, Stick - 10);
    if (text.starts_with("pad ")) {
        const auto button = SDL_GameControllerGetButtonFromString(text.c_str() + 4);
        if (button != SDL_CONTROLLER_BUTTON_INVALID) return of(DeviceKind::Gamepad, button);
        const auto axis = SDL_GameControllerGetAxisFromString(text.c_str() + 4);
        // SDL counts its axes from 0 beginning with the left stick's X, so adding LeftX moves them
        // behind the buttons' codes.
        if (axis != SDL_CONTROLLER_AXIS_INVALID) return of(DeviceKind::Gamepad, static_cast<int>(PadControl::LeftX) + axis);
    } else if (const auto key = SDL_GetScancodeFromName(text.c_str()); key != SDL_SCANCODE_UNKNOWN) return of(DeviceKind::Keyboard, key);
    throw FormatError("there is no key or button \"" + text + "\"");
}

// `device` is written only when the value isn't 0, so a control at rest doesn't wipe out the one
// that another control has set.
float InputBinding::Value(const Control& control, bool whileTyping, const InputDevice*& device) {
    const InputDevice* const asked = Input::Current(static_cast<DeviceKind>(control.Device));
    if (!asked || (!whileTyping && asked->IsForText(control.Code))) return 0;
    const float value = control.Code == AnyControl ? asked->Strongest() : asked->Value(control.Code);
    if (value != 0) device = asked;
    return value;
}

InputBinding::Reading InputBinding::Read(bool whileTyping) const {
    Reading reading;
    const auto value = [&](std::size_t index) { return Value(_controls[index], whileTyping, reading.Device); };
    const int code = _controls[0].Code;
    if (_controls.size() == 4) {
        // The order is up, down, left, right. Opposite keys cancel out, yet Device is still set;
        // up and right together make (1, 1), shortened to about (0.71, 0.71).
        reading.Value = {value(3) - value(2), value(0) - value(1)};
        // Two keys at once go no faster than one.
        if (reading.Value.SquaredLength() > 1) reading.Value = reading.Value.Normalized();
    } else if (_controls.size() == 2) reading.Value.Y = value(1) - value(0);
    else if (_shape == Shape::Wheel) {
        if (const Mouse* mouse = Input::CurrentMouse()) {
            reading.Value = mouse->Wheel();
            if (reading.Value != Vector2{}) reading.Device = mouse;
        }
    } else if (code <= Stick) {
        const InputDevice* const pad = Input::Current(DeviceKind::Gamepad);
        // Y is read as the code after X, so the two must stay neighbours in PadControl.
        const auto first = static_cast<int>(code == Stick ? PadControl::LeftX : PadControl::RightX);
        if (pad) reading.Value = WithoutDeadZone({pad->Value(first), pad->Value(first + 1)});
        if (reading.Value != Vector2{}) reading.Device = pad;
    } else reading.Value.Y = _shape == Shape::Axis ? WithoutDeadZone({0, value(0)}).Y : value(0);
    if (_isReversed) reading.Value = reading.Value * -1;
    return reading;
}

}
