#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/object/Vector.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

// A floating joystick appears where the finger comes down in its area.
enum class JoystickMode { Fixed, Floating };

// The on-screen joystick. Its own rectangle is the area that takes fingers.
class Joystick : public UiComponent, public PointerDownHandler, public PointerUpHandler, public DragHandler {
public:
    // A short touch that went nowhere, with its place on the screen.
    DesignerEvent<Vector2> Tapped;

    // Length 0 to 1.
    Vector2 Direction() const { return _direction; }
    JoystickMode Mode() const { return _mode; }
    void SetMode(JoystickMode mode);
    // The player's choice, kept in the preferences as "FixedJoystick". A joystick begins with it.
    static JoystickMode SavedMode();
    static void SaveMode(JoystickMode mode);

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

protected:
    void OnBuilt() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void Rest();

    Ref<RectTransform> _base, _handle;  // the handle is a child of the base
    JoystickMode _mode = JoystickMode::Floating;
    float _deadZone = 0.1f;  // of the base's radius
    Vector2 _direction, _restingPlace;
    double _pressTime = 0;
    int _pointer = 0;
    bool _isHeld = false, _hasMoved = false;

    REFLECTED
};

}
