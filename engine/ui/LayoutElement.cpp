/*
 * Answers the layout with sizes set by hand, and asks for a new layout when a setter changes one.
 */
#include "engine/ui/LayoutElement.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::LayoutElement, Engine::UiComponent)
    FIELD(_minWidth)
    FIELD(_minHeight)
    FIELD(_preferredWidth)
    FIELD(_preferredHeight)
    FIELD(_flexibleWidth)
    FIELD(_flexibleHeight)
    FIELD(_ignoresLayout)
END

namespace Engine {

void LayoutElement::Set(float& field, float value) {
    if (field == value) return;
    field = value;
    MarkLayout();
}

RoomWish LayoutElement::Wish(Axis axis) const {
    // The last number is 1 here, where groups and images give 0.
    return axis == Axis::Horizontal ? RoomWish{_minWidth, _preferredWidth, _flexibleWidth, 1}
                                    : RoomWish{_minHeight, _preferredHeight, _flexibleHeight, 1};
}

}
