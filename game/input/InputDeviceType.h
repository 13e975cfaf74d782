#pragma once

namespace ControllerSupport {

// Keyboard, mouse and touch belong together: the player sees the same prompts.
enum class InputDeviceType { KeyboardMouse = 0, Gamepad };

enum class GamepadType { Unknown = 0, Xbox, PlayStation, Switch };

}
