#include "game/input/PriorityComponent.h"

#include "engine/input/InputAction.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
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

// A button tells by itself that it closes a page; Escape and a pad's B have none. The page has often used up the press already, and may
// close others with it.
static void TellOfCancel() {
    static int toldIn = -1;
    const auto cancel = GameInput::Instance ? GameInput::Instance->UICancelAction() : nullptr;
    const int frame = Engine::Time::FrameNumber();
    if (cancel && cancel->WasPressed() && std::exchange(toldIn, frame) != frame) ::Audio::SoundEventReferences::PlaySound("Back");
}

void PriorityComponent::OnDisabled() {
    if (HasInput()) TellOfCancel();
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
