/*
 * Writes a label and its value into two texts, or joined into one.
 */
#include "game/ui/menus/LabelValueText.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"

REFLECT(UI::LabelValueText, Engine::Component)
    FIELD(_label)
    FIELD(_value)
END

namespace UI {

void LabelValueText::Setup(const std::string& label, const std::string& value) {
    // A single text gets the value first: "Armor" and "12" become "12 Armor". Without any text
    // nothing happens.
    if (_label && _value) {
        _label->SetText(label);
        _value->SetText(value);
    } else if (const auto only = _label ? _label : _value) only->SetText(value + " " + label);
}

}
