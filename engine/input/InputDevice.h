#pragma once
#include "engine/input/Controls.h"
#include "engine/object/Vector.h"

#include <deque>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// A keyboard or a gamepad, or the buttons of another device. Controls are numbered by the enumerations of Controls.h and say how far they
// are pressed. All stand still within a frame, and none is too quick for it: what went down and up between two frames is
// down for one of them.
class InputDevice {
public:
    explicit InputDevice(DeviceKind kind, std::string name = {}, std::optional<std::string> displayName = {});
    virtual ~InputDevice();

    DeviceKind Kind() const { return _kind; }
    const std::string& Name() const { return _name; }
    const std::optional<std::string>& DisplayName() const { return _displayName; }

    // Switched off, its controls are at rest whatever the hands do.
    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool isEnabled);

    float Value(int control) const;
    bool IsHeld(int control) const;
    bool WasPressed(int control) const;  // in this frame
    bool WasReleased(int control) const;
    template <class Control> float Value(Control control) const { return Value(static_cast<int>(control)); }
    template <class Control> bool IsHeld(Control control) const { return IsHeld(static_cast<int>(control)); }
    template <class Control> bool WasPressed(Control control) const { return WasPressed(static_cast<int>(control)); }
    template <class Control> bool WasReleased(Control control) const { return WasReleased(static_cast<int>(control)); }
    // The furthest any control is pressed.
    float Strongest() const;
    // A key that writes a letter means nothing else until it comes up.
    bool IsForText(int control) const;
    void KeepHeldForText();

    // The hardware's side, and that of tests: takes effect in the next frame.
    template <class Control> void Set(Control control, float value) { _pending.push_back({static_cast<int>(control), value, {}}); }
    virtual void Update();
    virtual void ReleaseAll();

protected:
    struct Change {
        int Control;
        float Value;
        Vector2 Place;
    };
    // False when it has to wait for the next frame, and all after it.
    virtual bool Apply(const Change& change);

    std::deque<Change> _pending;

private:
    struct State {
        float Value = 0;
        int ChangedIn = -1;  // the frame in which it was pressed or released
        bool IsForText = false;
    };
    const State* Find(int control) const;

    DeviceKind _kind;
    std::string _name;
    std::optional<std::string> _displayName;
    std::vector<State> _controls;
    bool _isEnabled = true;
};

}
