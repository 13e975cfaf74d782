#pragma once

namespace Engine {

enum class DeviceKind { Keyboard, Mouse, Touchscreen, Gamepad, Other };

// Keys by their place on the keyboard, numbered as the hardware does.
enum class Key {
    A = 4, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0,
    Return, Escape, Backspace, Tab, Space,
    F1 = 58, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Home = 74, PageUp, Delete, End, PageDown, Right, Left, Down, Up,
};

enum class MouseButton { Left, Right, Middle };

enum class PadControl {
    A, B, X, Y, Back, Guide, Start, LeftStickClick, RightStickClick, LeftShoulder, RightShoulder, DPadUp, DPadDown, DPadLeft, DPadRight,
    LeftX = 32, LeftY, RightX, RightY, LeftTrigger, RightTrigger,     // sticks from -1 to 1, right and up above 0
};

}
