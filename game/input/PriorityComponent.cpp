#include "game/input/PriorityComponent.h"

#include "engine/input/InputAction.h"
#include "engine/object/Reflect.h"
#include "game/core/audio/SoundEventReferences.h"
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
    GiveUpClaim();
    Component::OnDisabled();
}

void PriorityComponent::UpdateClaim() {
    if (ClaimsInput()) GameInput::RegisterPriorityController(this);
    else GiveUpClaim();
}

void PriorityComponent::GiveUpClaim() {
    // A button tells by itself that it closes a page; Escape and a pad's B have none. Most pages have used up the press by now.
    if (GameInput::Instance && GameInput::Instance->UICancelAction()->WasPerformed() && HasInput())
        ::Audio::SoundEventReferences::PlaySound("Back");
    GameInput::UnregisterPriorityController(this);
}

bool PriorityComponent::HasInput() const {
    const GameInput::Controller self = const_cast<PriorityComponent*>(this);
    return GameInput::IsCurrentPriorityController(self) && GameInput::GetCurrentPriorityController() == self;
}

}
