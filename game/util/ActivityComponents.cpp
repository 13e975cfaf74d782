/*
 * Small helpers that hang on an object: two switch their own object, one reports taps outside a
 * rectangle, and one merely holds text.
 */
#include "game/util/ActivityComponents.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/input/GameInput.h"

REFLECT(Util::InverseSetActive, Engine::Component)
    OPERATION(SetActive)
END
REFLECT(Util::SetInactiveOnDisable, Engine::Component)
END
REFLECT(Util::ClickOutsideOfRectTransformEvent, Engine::Component)
    FIELD(_rectTransform)
    EVENT_FIELD(_onClickOutside)
END
REFLECT(Util::EditorNotes, Engine::Component)
    FIELD(_notes)
END

namespace Util {

// Switches its own object: true hides it, false shows it.
void InverseSetActive::SetActive(bool value) { Owner().SetActive(!value); }

void SetInactiveOnDisable::OnDisabled() {
    Component::OnDisabled();
    // Hiding a parent disables the object too. Clearing its own switch keeps it hidden when the
    // parent returns.
    Owner().SetActive(false);
}

void ClickOutsideOfRectTransformEvent::OnFrame() {
    using ControllerSupport::GameInput;
    if (GameInput::GetTapOrClickUp() && !_rectTransform->ContainsScreenPoint(GameInput::MousePosition())) _onClickOutside.Invoke();
}

}
