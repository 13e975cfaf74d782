#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

// Lets scene files bind pointer events to operations. Kinds without a call pass on to the objects above.
class PointerTrigger : public UiComponent,
                       public PointerEnterHandler,
                       public PointerExitHandler,
                       public PointerDownHandler,
                       public PointerUpHandler,
                       public PointerClickHandler,
                       public BeginDragHandler,
                       public DragHandler,
                       public EndDragHandler {
public:
    DesignerEvent<PointerEvent> Entered, Exited, Pressed, Released, Clicked, DragBegan, Dragged, DragEnded;

    void OnPointerEnter(const PointerEvent& event) override { Entered.Invoke(event); }
    void OnPointerExit(const PointerEvent& event) override { Exited.Invoke(event); }
    void OnPointerDown(const PointerEvent& event) override { Pressed.Invoke(event); }
    void OnPointerUp(const PointerEvent& event) override { Released.Invoke(event); }
    void OnPointerClick(const PointerEvent& event) override { Clicked.Invoke(event); }
    void OnBeginDrag(const PointerEvent& event) override { DragBegan.Invoke(event); }
    void OnDrag(const PointerEvent& event) override { Dragged.Invoke(event); }
    void OnEndDrag(const PointerEvent& event) override { DragEnded.Invoke(event); }

    // Whether something is bound to the event of this handler interface.
    bool Handles(const std::type_info& handler) const;
};

}
