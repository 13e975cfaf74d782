#include "game/input/PriorityComponent.h"

#include "engine/object/Reflect.h"
#include "game/input/GameInput.h"

REFLECT(ControllerSupport::PriorityComponent, Engine::Component)
    FIELD(_inputPriority)
END

namespace ControllerSupport {

void PriorityComponent::OnEnabled() {
    Component::OnEnabled();
    GameInput::RegisterPriorityController(this);
}

void PriorityComponent::OnDisabled() {
    GameInput::UnregisterPriorityController(this);
    Component::OnDisabled();
}

bool PriorityComponent::HasInput() const { return GameInput::IsCurrentPriorityController(const_cast<PriorityComponent*>(this)); }

}
