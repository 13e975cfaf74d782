#include "game/input/PriorityComponent.h"

#include "engine/object/Reflect.h"
#include "game/input/GameInput.h"

REFLECT(ControllerSupport::PriorityComponent, Engine::Component)
    FIELD(_inputPriority)
END

namespace ControllerSupport {

void PriorityComponent::OnEnabled() {
    Component::OnEnabled();
    UpdateClaim();
}

void PriorityComponent::OnDisabled() {
    GameInput::UnregisterPriorityController(this);
    Component::OnDisabled();
}

void PriorityComponent::UpdateClaim() {
    if (ClaimsInput()) GameInput::RegisterPriorityController(this);
    else GameInput::UnregisterPriorityController(this);
}

bool PriorityComponent::HasInput() const {
    const GameInput::Controller self = const_cast<PriorityComponent*>(this);
    return GameInput::IsCurrentPriorityController(self) && GameInput::GetCurrentPriorityController() == self;
}

}
