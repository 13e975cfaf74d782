/*
 * Flips a flag on a click and shows the mark that belongs to it. Changed is raised after the flag
 * and marks are set, so listeners read the new state.
 */
#include "engine/ui/Toggle.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::Toggle, Engine::Selectable)
    FIELD(Changed)
    FIELD(_isOn)
    FIELD(_onMark)
    FIELD(_offMark)
    OPERATION(SetIsOn)
END

namespace Engine {

void Toggle::SetIsOn(bool isOn) {
    if (isOn == _isOn) return;
    SetIsOnWithoutEvent(isOn);
    Changed.Invoke(isOn);
}

void Toggle::SetIsOnWithoutEvent(bool isOn) {
    _isOn = isOn;
    ShowMarks();
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (CanBeUsed()) SetIsOn(!_isOn);
}

void Toggle::OnBuilt() {
    Selectable::OnBuilt();
    ShowMarks();
}

void Toggle::ShowMarks() {
    if (_onMark) _onMark->SetActive(_isOn);
    if (_offMark) _offMark->SetActive(!_isOn);
}

}
