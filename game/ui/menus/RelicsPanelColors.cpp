/*
 * Applies the colours of hair, beard and tattoo and runs the three swatch panels. A chosen swatch
 * passes its own graphic's colour to SetColor, which writes it to the save data, shows it on the
 * player's figures and marks the matching swatch. The three kinds share this code through a table
 * indexed by Picker, which pairs the saved field with the method that displays it.
 */
#include "engine/object/Object.h"
#include "engine/ui/Button.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Toggle.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/menus/RelicsPanel.h"

#include <cmath>

// The colours of hair, beard and tattoo in the wardrobe.
namespace UI {

using ::Character::CharacterAppearanceData;
using ::Character::HumanoidPuppetController;

// Holds pointers to members, so that one SetColor can serve all kinds: Saved is applied to the
// appearance data, Show to a figure.
struct Colored {
    Engine::Color CharacterAppearanceData::* Saved;
    void (HumanoidPuppetController::*Show)(const Engine::Color&);
};
// Indexed by Picker, so the rows must stand in the order Hair, Beard, Tattoo.
static constexpr Colored What[] = {
    {&CharacterAppearanceData::_hairColor, &HumanoidPuppetController::SetHairColor},
    {&CharacterAppearanceData::_beardColor, &HumanoidPuppetController::SetBeardColor},
    {&CharacterAppearanceData::_tattooColor, &HumanoidPuppetController::SetTattooColor},
};

static CharacterAppearanceData& Look() { return ::Core::SaveManager::Instance->SaveDataDTO->characterAppearanceData; }

// To the eye: a swatch that was mixed a little differently since is still his.
static bool AreEqual(const Engine::Color& a, const Engine::Color& b) {
    // Each channel may differ by less than 4/255: a swatch that is 3/255 off still matches, while
    // one that is 5/255 off in a single channel doesn't.
    constexpr float Visible = 4 / 255.0f;
    return std::abs(a.R - b.R) < Visible && std::abs(a.G - b.G) < Visible && std::abs(a.B - b.B) < Visible && std::abs(a.A - b.A) < Visible;
}

const std::vector<Engine::Ref<Engine::Button>>& RelicsPanel::ColorsOf(Picker picker) const {
    return picker == Hair ? _hairColors : picker == Beard ? _beardColors : _tattooColors;
}
const Engine::Ref<Engine::Object>& RelicsPanel::PanelOf(Picker picker) const {
    return picker == Hair ? _hairColorDropdown : picker == Beard ? _beardColorDropdown : _tattooColorDropdown;
}

// Gives the first active panel in the order of the enum, or -1. A panel that isn't assigned counts
// as closed.
int RelicsPanel::OpenPicker() const {
    for (const Picker picker : {Hair, Beard, Tattoo})
        if (PanelOf(picker) && PanelOf(picker)->IsActive()) return picker;
    return -1;
}
bool RelicsPanel::HasColorPickerOpen() const { return OpenPicker() >= 0; }

void RelicsPanel::TogglePicker(Picker picker) {
    // Must be read before ClosePickers, which closes this panel as well; read afterwards it would
    // always be true, and a second press could never close the picker.
    const bool opens = !PanelOf(picker)->IsActive();
    ClosePickers();
    PanelOf(picker)->SetActive(opens);
}

void RelicsPanel::ClosePickers() {
    for (const Picker picker : {Hair, Beard, Tattoo}) {
        // Clears the highlight on the swatches too, or the one last selected would still be lit
        // when the panel opens again.
        for (const auto& button : ColorsOf(picker)) Highlight::ShowAtOnce(&button->Owner(), false);
        if (PanelOf(picker)) PanelOf(picker)->SetActive(false);
    }
}

void RelicsPanel::SetColor(Picker picker, const Engine::Color& color) {
    // Saved before RefreshColors runs, because that compares the swatches with the saved colour,
    // not with the argument.
    Look().*What[picker].Saved = color;
    // Below the gate he has a body of his own, and that of the world is the one that is kept.
    for (const auto& figure : {::Character::Player::Current()->HumanoidPuppetController(),
             ::Services::Instance->Player->HumanoidPuppetController(), ::UIManager::Current()->UiPlayerPuppet})
        if (figure) (figure.Get()->*What[picker].Show)(color);
    // Only this kind's swatches are marked anew. A synchronized change therefore calls SetColor
    // once for each kind.
    RefreshColors(picker);
}

// The one that he has can't be chosen, which marks it.
void RelicsPanel::RefreshColors(Picker picker) {
    for (const auto& button : ColorsOf(picker)) {
        // If the saved colour matches no swatch, none is marked and all can be chosen.
        const bool isChosen = AreEqual(button->Get<Engine::Graphic>()->Color(), Look().*What[picker].Saved);
        button->SetInteractable(!isChosen);
        if (const auto frame = button->Owner().ChildByName("Chosen")) frame->SetActive(isChosen);
    }
}

void RelicsPanel::SetHairColor(Engine::Ref<Engine::Button> button) {
    const Engine::Color color = button->Get<Engine::Graphic>()->Color();
    SetColor(Hair, color);
    // Calls SetColor and not SetBeardColor, which would in turn set the hair and so go round in a
    // circle.
    if (_synchronizeHairAndBeardColorToggle->IsOn()) SetColor(Beard, color);
}
void RelicsPanel::SetBeardColor(Engine::Ref<Engine::Button> button) {
    const Engine::Color color = button->Get<Engine::Graphic>()->Color();
    SetColor(Beard, color);
    if (_synchronizeHairAndBeardColorToggle->IsOn()) SetColor(Hair, color);
}
void RelicsPanel::SetTattooColor(Engine::Ref<Engine::Button> button) { SetColor(Tattoo, button->Get<Engine::Graphic>()->Color()); }

void RelicsPanel::OnSynchronizeHairAndBeardColorToggleChanged(bool isOn) {
    // Hair leads: switching the toggle on overwrites the beard's colour with that of the hair.
    // Switching it off changes no colour and just lets the two part from then on.
    if (isOn) SetColor(Beard, Look()._hairColor);
}
void RelicsPanel::OnHideHelmetToggleChanged(bool isOn) { ::Character::Player::Current()->SetHideHelmet(isOn); }

}
