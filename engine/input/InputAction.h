#pragma once
#include "engine/input/InputBinding.h"
#include "engine/object/Event.h"

namespace Engine {

class InputActionMap;

// Something that the player can do, whatever key, button or stick he uses. Read it in the frame it happens, or listen.
class InputAction {
public:
    // Buttons act once for each press. The others act whenever their value changes.
    enum class Kind { Button, Axis, Direction };

    // A press, or a new value; the end of either, also by disabling the action.
    Event<InputAction&> Performed, Canceled;

    InputAction(InputActionMap& map, std::string name, const std::vector<std::string>& bindings);

    const std::string& Name() const { return _name; }
    std::string Path() const;  // "Map/Action"
    InputActionMap& Map() const { return _map; }
    Kind GetKind() const { return _kind; }

    bool IsEnabled() const { return _isEnabled; }
    void Enable();
    void Disable();

    bool WasPerformed() const;  // in this frame, as are the next two
    bool WasPressed() const;
    bool WasReleased() const;
    bool IsHeld() const { return _isHeld; }
    bool IsInProgress() const { return _value != Vector2{}; }
    float Value() const;  // a button 0 to 1, an axis -1 to 1, a wheel in notches
    Vector2 Direction() const { return _value; }
    // Who moved it last.
    const InputDevice* Device() const { return _device; }

    std::vector<std::string> Bindings() const;
    void SetBindings(const std::vector<std::string>& bindings);

    // The input step's part: first all read, then all tell.
    void Read();
    void Tell();
    // A text field leaves this action the keyboard.
    void SetHeardWhileTyping() { _isHeardWhileTyping = true; }
    void Forget(const InputDevice& device);

private:
    InputActionMap& _map;
    std::string _name;
    std::vector<InputBinding> _bindings;
    Kind _kind = Kind::Button;
    bool _isEnabled = false, _isHeardWhileTyping = false;
    bool _waitsForRelease = false;  // it was held already when the action was enabled
    bool _isHeld = false;
    Vector2 _value;
    const InputDevice* _device = nullptr;
    int _performedIn = -1, _pressedIn = -1, _releasedIn = -1;
    bool _owesPerformed = false, _owesCanceled = false;
};

}
