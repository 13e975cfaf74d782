/*
 * Narrows the context by the group's own values: a flag that is already off stays off, whatever
 * this group says.
 */
#include "engine/ui/CanvasGroup.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::CanvasGroup, Engine::UiComponent)
    FIELD(_alpha)
    FIELD(_interactable)
    FIELD(_blocksHits)
END

namespace Engine {

void CanvasGroup::SetInteractable(bool interactable) {
    if (_interactable == interactable) return;
    _interactable = interactable;
    TellContextChanged();
}

void CanvasGroup::Narrow(UiContext& context) const {
    // Alphas multiply: 0.5 inside 0.5 gives 0.25.
    context.Alpha *= _alpha;
    context.IsInteractable = context.IsInteractable && _interactable;
    context.TakesHits = context.TakesHits && _blocksHits;
}

}
