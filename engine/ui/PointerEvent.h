#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"

namespace Engine {

class Object;

// What a mouse or a finger does to the interface. Positions are screen pixels from the lower left corner.
struct PointerEvent {
    int Pointer = -1;  // -1 for the mouse, else the finger's id
    Vector2 Position;
    Vector2 Delta;  // since the last event of this pointer
    Vector2 PressPosition;
    Vector2 Scroll;       // wheel notches, up and right are above 0
    Ref<Object> Hit;      // the topmost thing under the pointer
    Ref<Object> Pressed;  // who got "down", until "up"
    Ref<Object> Dragged;  // who gets the drag
    bool IsDragging = false;

    // 0..1 across the screen.
    Vector2 ViewportPosition() const;
};

// A component takes part in pointer events by deriving from these as well. An event goes to the nearest object, from the
// topmost hit one upwards, that handles its kind; there all components hear it that do.
struct PointerEnterHandler {
    virtual void OnPointerEnter(const PointerEvent& event) = 0;
    virtual ~PointerEnterHandler() = default;
};
struct PointerExitHandler {
    virtual void OnPointerExit(const PointerEvent& event) = 0;
    virtual ~PointerExitHandler() = default;
};
struct PointerDownHandler {
    virtual void OnPointerDown(const PointerEvent& event) = 0;
    virtual ~PointerDownHandler() = default;
};
// Goes to who got "down", wherever the pointer is by now.
struct PointerUpHandler {
    virtual void OnPointerUp(const PointerEvent& event) = 0;
    virtual ~PointerUpHandler() = default;
};
// Down and up on the same handler, without a drag between.
struct PointerClickHandler {
    virtual void OnPointerClick(const PointerEvent& event) = 0;
    virtual ~PointerClickHandler() = default;
};
// Together with "down", for who would get the drag.
struct PotentialDragHandler {
    virtual void OnPotentialDrag(const PointerEvent& event) = 0;
    virtual ~PotentialDragHandler() = default;
};
struct BeginDragHandler {
    virtual void OnBeginDrag(const PointerEvent& event) = 0;
    virtual ~BeginDragHandler() = default;
};
struct DragHandler {
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual ~DragHandler() = default;
};
struct EndDragHandler {
    virtual void OnEndDrag(const PointerEvent& event) = 0;
    virtual ~EndDragHandler() = default;
};
struct ScrollHandler {
    virtual void OnScroll(const PointerEvent& event) = 0;
    virtual ~ScrollHandler() = default;
};

// Sent by game code with UiEvents::Submit and Cancel.
struct SubmitHandler {
    virtual void OnSubmit() = 0;
    virtual ~SubmitHandler() = default;
};
struct CancelHandler {
    virtual void OnCancel() = 0;
    virtual ~CancelHandler() = default;
};
struct SelectHandler {
    virtual void OnSelected() = 0;
    virtual void OnDeselected() = 0;
    virtual ~SelectHandler() = default;
};

}
