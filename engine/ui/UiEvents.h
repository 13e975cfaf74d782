#pragma once
#include "engine/ui/PointerEvent.h"

namespace Engine {

enum class PointerAction {
    Move,
    Down,
    Up,
    Cancel,  // the finger was taken away by the system: it leaves what it touches, then comes up with no Hit
    Scroll,
};

struct PointerInput {
    int Pointer;  // UiEvents::Mouse, else the finger's id
    PointerAction Action;
    Vector2 Position;  // screen pixels from the lower left corner
    Vector2 Scroll = {};
};

// The interface's event system: what is fed during the input step is delivered right after it, in order. It never moves the
// selection or presses anything by itself from keyboard or gamepad.
class UiEvents {
public:
    static constexpr int Mouse = -1;

    // For the input devices and for tests.
    static void Feed(const PointerInput& input);
    static void Deliver();

    // At most one object is selected. Deselecting a text field ends typing.
    static Ref<Object> Selected();
    static void Select(Ref<Object> object);
    // Tells the components of this object; false when none of them cares. It clicks nothing.
    static bool Submit(Ref<Object> object);
    static bool Cancel(Ref<Object> object);

    // Whether the pointer is over the interface rather than the world. A finger counts until the end of the frame in which it
    // left the screen.
    static bool IsPointerOver(int pointer = Mouse);
    static bool IsAnyPointerOver();
    static Ref<Object> ObjectAt(Vector2 screenPoint);

    static void Reset();
};

}
