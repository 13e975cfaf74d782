#pragma once
#include "engine/input/Controls.h"
#include "engine/object/Event.h"

#include <memory>
#include <string>

namespace Engine {

class InputAction;
class InputActions;
class InputDevice;
class Mouse;
class Touchscreen;

// What is in the player's hands. In each frame's first step the devices take what happened since the last, the interface and text fields
// hear of it, then all actions are read, then their listeners told.
class Input {
public:
    // Any action at all, before its own listeners.
    static Event<InputAction&> ActionPerformed;

    // None when there is no such device. Of several gamepads it is the one used last.
    static InputDevice* Current(DeviceKind kind);
    static InputDevice* CurrentKeyboard() { return Current(DeviceKind::Keyboard); }
    static InputDevice* CurrentGamepad() { return Current(DeviceKind::Gamepad); }
    static Mouse* CurrentMouse();
    static Touchscreen* CurrentTouchscreen();

    static void SetAllDevicesEnabled(bool isEnabled);
    static void SetEnabled(DeviceKind kind, bool isEnabled);
    // The phone shows something else, and nobody tells what the player lets go of meanwhile. All is at rest until he presses anew. An
    // action that ends so, or because its device is gone, has none: the player didn't let go of it.
    static void ReleaseAll();

    // The window system's devices come by themselves; tests connect what they need, and set its controls.
    static InputDevice& Connect(std::unique_ptr<InputDevice> device);
    static void Disconnect(const InputDevice& device);

    static void Install();
    static void Uninstall();

private:
    friend class InputActions;
    static Shared<InputActions>& GameActions();
    static void Update();
};

}
