#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/ui/Selectable.h"

namespace Engine {

// A switch that is on or off.
class Toggle : public Selectable, public PointerClickHandler {
public:
    DesignerEvent<bool> Changed;

    bool IsOn() const { return _isOn; }
    // Raises Changed when this is a change.
    void SetIsOn(bool isOn);
    void SetIsOnWithoutEvent(bool isOn);

    void OnPointerClick(const PointerEvent& event) override;

protected:
    void OnBuilt() override;

private:
    void ShowMarks();

    bool _isOn = false;
    Ref<Object> _onMark, _offMark;  // each shown in one of the two states

    REFLECTED
};

}
