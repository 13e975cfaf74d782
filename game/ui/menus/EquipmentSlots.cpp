#include "game/ui/menus/EquipmentSlots.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RawImage.h"
#include "game/core/Services.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/util/RuntimeRenderTexture.h"

REFLECT(UI::EquipmentSlots, Engine::Component)
    FIELD(_rawImage)
    OPERATION(TurnPuppetClockwise)
    OPERATION(TurnPuppetCounterClockwise)
END

namespace UI {

static Engine::Ref<::Character::HumanoidPuppetController> Figure() { return Services::Instance->UIManager()->UiPlayerPuppet; }

void EquipmentSlots::TurnPuppetClockwise() {
    if (Figure()) Figure()->TurnClockwise();
}
void EquipmentSlots::TurnPuppetCounterClockwise() {
    if (Figure()) Figure()->TurnCounterClockwise();
}

void EquipmentSlots::OnEnabled() {
    Component::OnEnabled();
    const auto source = Figure() ? Figure()->Owner().FindBelow<::Util::RuntimeRenderTexture>(true) : Engine::Ref<::Util::RuntimeRenderTexture>();
    _rawImage->Owner().SetActive(static_cast<bool>(source));
    if (source) ::Util::RuntimeRenderTexture::ApplyTo(*_rawImage, source->RenderTexture());
}

}
