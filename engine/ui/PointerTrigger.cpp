/*
 * Forwards pointer events to the events that scene files bind, and tells by interface type whether
 * anything is bound, since deriving from a handler interface alone does not show that.
 */
#include "engine/ui/PointerTrigger.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::PointerEvent)
END
REFLECT(Engine::PointerTrigger, Engine::UiComponent)
    FIELD(Entered)
    FIELD(Exited)
    FIELD(Pressed)
    FIELD(Released)
    FIELD(Clicked)
    FIELD(DragBegan)
    FIELD(Dragged)
    FIELD(DragEnded)
END

namespace Engine {

bool PointerTrigger::Handles(const std::type_info& handler) const {
    const std::pair<const std::type_info&, const DesignerEvent<PointerEvent>&> events[] = {
        {typeid(PointerEnterHandler), Entered},
        {typeid(PointerExitHandler), Exited},
        {typeid(PointerDownHandler), Pressed},
        {typeid(PointerUpHandler), Released},
        {typeid(PointerClickHandler), Clicked},
        {typeid(BeginDragHandler), DragBegan},
        {typeid(DragHandler), Dragged},
        {typeid(EndDragHandler), DragEnded},
    };
    // Either an entry in Calls or a non-empty event counts as bound.
    for (const auto& [type, event] : events)
        if (type == handler) return !event.Calls.empty() || !event.IsEmpty();
    // Interfaces outside the table, such as ScrollHandler, end up here.
    return false;
}

}
