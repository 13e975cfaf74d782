#pragma once
#include "engine/object/Vector.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class InputDevice;

// What moves an action: a control by its name, or several that make a direction.
//
//     Return, Left Shift, 1         keys, by the window system's names
//     mouse left                    also: right, middle, wheel
//     pad a                         buttons: b x y back start leftshoulder rightshoulder leftstick rightstick (pressed)
//                                   dpup dpdown dpleft dpright lefttrigger righttrigger
//     pad left, pad right           a whole stick; pad dpad: the four directions; pad righty: one axis of a stick
//     any key, any pad, any mouse   whatever is pressed there
//     Q | E                         an axis: below 0 and above 0
//     -mouse wheel, -pad righty     the same the other way round
//     W | S | A | D                 a direction: up, down, left, right
class InputBinding {
public:
    enum class Shape { Button, Axis, Wheel, Direction };

    // Raises FormatError when there is no such control.
    explicit InputBinding(std::string_view text);

    const std::string& Text() const { return _text; }
    Shape GetShape() const { return _shape; }

    struct Reading {
        Vector2 Value;
        const InputDevice* Device = nullptr;
    };
    // An axis is in Y. `whileTyping`: also keys that write a text at the moment.
    Reading Read(bool whileTyping) const;

private:
    struct Control {
        int Device;  // a DeviceKind
        int Code;
    };
    enum { AnyControl = -1, Stick = -2, Wheel = -3 };
    static Control Parse(std::string_view name);
    static float Value(const Control& control, bool whileTyping, const InputDevice*& device);

    std::string _text;
    Shape _shape = Shape::Button;
    bool _isReversed = false;
    std::vector<Control> _controls;
};

}
