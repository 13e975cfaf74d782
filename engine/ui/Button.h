#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/ui/Selectable.h"

namespace Engine {

class Button : public Selectable, public PointerClickHandler {
public:
    DesignerEvent<> Clicked;

    // What a tap does: only when the button is active and interactable.
    void Click();
    void OnPointerClick(const PointerEvent& event) override;

    REFLECTED
};

}
