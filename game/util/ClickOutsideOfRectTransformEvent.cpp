/*
 * Checks in each frame whether a tap or click has just ended outside the rectangle, and if so
 * raises the designer's event.
 */
#include "game/util/ClickOutsideOfRectTransformEvent.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/input/GameInput.h"

REFLECT(Util::ClickOutsideOfRectTransformEvent, Engine::Component)
    FIELD(_rectTransform)
    FIELD(_onClickOutside)
END

namespace Util {

void ClickOutsideOfRectTransformEvent::OnFrame() {
    using ControllerSupport::GameInput;
    // The release is tested first, so the position matters only in the frame where a tap ends.
    if (GameInput::GetTapOrClickUp() && !_rectTransform->ContainsScreenPoint(GameInput::MousePosition())) _onClickOutside.Invoke();
}

}
