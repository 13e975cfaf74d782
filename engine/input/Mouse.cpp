/*
 * Applies moves, wheel turns and buttons in the order they were queued and passes moves, turns and
 * the left button on to the interface, so a press is reported where the pointer was by then.
 */
#include "engine/input/Mouse.h"

#include "engine/ui/UiEvents.h"

namespace Engine {

void Mouse::Update() {
    // Cleared first, because Apply adds up the turns of one frame.
    _wheel = {};
    InputDevice::Update();
}

bool Mouse::Apply(const Change& change) {
    if (change.Control == Moved) {
        _position = change.Place;
        UiEvents::Feed({UiEvents::Mouse, PointerAction::Move, _position, {}});
        return true;
    }
    if (change.Control == Turned) {
        _wheel += change.Place;
        UiEvents::Feed({UiEvents::Mouse, PointerAction::Scroll, _position, change.Place});
        return true;
    }
    if (!InputDevice::Apply(change)) return false;
    if (change.Control == static_cast<int>(MouseButton::Left))
        UiEvents::Feed({UiEvents::Mouse, change.Value > 0 ? PointerAction::Down : PointerAction::Up, _position, {}});
    return true;
}

void Mouse::ReleaseAll() {
    // Has to be asked before the base class lets go of the button.
    if (IsHeld(MouseButton::Left)) UiEvents::Feed({UiEvents::Mouse, PointerAction::Cancel, _position, {}});
    InputDevice::ReleaseAll();
    _wheel = {};
}

}
