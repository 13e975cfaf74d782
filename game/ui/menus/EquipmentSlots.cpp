/*
 * Puts the rendered player figure into the equipment page and turns, shows or hides it for the
 * menu pages that share it. There is one figure, owned by the UI manager, so the static methods
 * act on the same object whichever page calls them.
 */
#include "game/ui/menus/EquipmentSlots.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RawImage.h"
#include "game/character/LookDirection.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/CharacterStatsView.h"
#include "game/ui/menus/InventoryView.h"
#include "game/ui/menus/RelicsPanel.h"
#include "game/util/RuntimeRenderTexture.h"

#include <cmath>

REFLECT(UI::EquipmentSlots, Engine::Component)
    FIELD(_rawImage)
    OPERATION(TurnPuppetClockwise)
    OPERATION(TurnPuppetCounterClockwise)
END

namespace UI {

// May be empty, so callers test it; Services::Instance and its UI manager must exist.
static Engine::Ref<::Character::HumanoidPuppetController> Figure() { return Services::Instance->UIManager()->UiPlayerPuppet; }

void EquipmentSlots::TurnPuppetClockwise() {
    if (Figure()) Figure()->TurnClockwise();
}
void EquipmentSlots::TurnPuppetCounterClockwise() {
    if (Figure()) Figure()->TurnCounterClockwise();
}

void EquipmentSlots::ShowFigure() {
    const auto figure = Figure();
    if (!figure) return;
    figure->LeftWeaponSheathed = figure->RightWeaponSheathed = false;
    figure->SetLookDirection(::Character::LookDirection::SouthEast);
    figure->Owner().SetActive(true);
}

void EquipmentSlots::HideFigure() {
    const auto interface = Services::Instance->UIManager();
    if (!interface || !interface->UiPlayerPuppet) return;
    const auto menu = interface->AccessView<::CharacterView>();
    const auto next = menu ? menu->IsMovingToView : Engine::Ref<Engine::Object>();
    // The figure is shared, so a page that closes must not switch it off when the view the menu is
    // moving to shows it as well.
    const bool staysSeen = next && (next->Get<InventoryView>() || next->Get<CharacterStatsView>() || next->Get<RelicsPanel>());
    if (!staysSeen) interface->UiPlayerPuppet->Owner().SetActive(false);
}

void EquipmentSlots::TurnFigureByStick(bool& hasTurned) {
    const auto action = ControllerSupport::GameInput::FindAction("Relics/Rotate");
    if (!action || !Figure()) return;
    const float push = action->Value();
    // Two thresholds keep a trembling stick from turning the figure repeatedly. A push of 0.6
    // turns it once, 0.4 changes nothing, 0.2 rearms it, and the next 0.6 turns it again.
    if (std::abs(push) < 0.3f) hasTurned = false;
    if (hasTurned || std::abs(push) <= 0.5f) return;
    hasTurned = true;
    if (push > 0) Figure()->TurnClockwise();
    else Figure()->TurnCounterClockwise();
}

void EquipmentSlots::OnEnabled() {
    Component::OnEnabled();
    const auto source =
        Figure() ? Figure()->Owner().FindBelow<::Util::RuntimeRenderTexture>(true) : Engine::Ref<::Util::RuntimeRenderTexture>();
    // Without a texture to show, the image is switched off.
    _rawImage->Owner().SetActive(static_cast<bool>(source));
    if (source) ::Util::RuntimeRenderTexture::ApplyTo(*_rawImage, source->RenderTexture());
}

}
