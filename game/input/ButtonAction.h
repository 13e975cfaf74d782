#pragma once

namespace ControllerSupport {

// The buttons of a gamepad by what they usually do.
enum class ButtonAction {
    Confirm = 0,
    Cancel,
    Option1,
    Option2,
    LeftBumper,
    RightBumper,
    LeftTrigger,
    RightTrigger,
    DPad,
    DPadUp,
    DPadDown,
    DPadLeft,
    DPadRight,
    LeftStick,
    LeftStickClick,
    RightStick,
    RightStickClick,
    Start,
    Select,
    Share,
};

}
