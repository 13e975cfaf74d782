#include "game/ui/framework/PreventInputFromInputField.h"

#include "engine/object/Reflect.h"
#include "engine/ui/TextField.h"
#include "game/core/InputBlocking.h"

REFLECT(UI::Util::PreventInputFromInputField, Engine::Component)
END
REFLECT(UI::Util::OnScreenKeyboardHelper, Engine::Component)
    FIELD(_inputField)
END

namespace UI::Util {

// How many of these fields are being typed in: leaving one while another has just begun must not open the gate.
static int focusedFields = 0;

void PreventInputFromInputField::OnCreated() {
    Component::OnCreated();
    _inputField = Get<Engine::TextField>();
}

void PreventInputFromInputField::Report(bool isFocused) {
    if (std::exchange(_isFocused, isFocused) == isFocused) return;
    focusedFields += isFocused ? 1 : -1;
    ::Util::InputBlocking::IsInInputField = focusedFields > 0;
}

void PreventInputFromInputField::OnFrame() { Report(_inputField && _inputField->IsTyping()); }

void PreventInputFromInputField::OnDisabled() {
    Report(false);
    Component::OnDisabled();
}

}
