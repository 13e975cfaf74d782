/*
 * Sets up the confirm and cancel buttons of a popup, either with their usual texts or with
 * captions from the caller. Both ways set the visibility of every part they use, so a popup can be
 * shown again without traces of its last use. Whether a button is there is read from its object,
 * not stored.
 */
#include "game/ui/framework/ButtonedPopup.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"

REFLECT_ENUM(UI::ConfirmButtonStyle, Green, Gray, Red)
REFLECT(UI::ConfirmButtonStyleData)
    FIELD(Style)
    FIELD(Image)
END
REFLECT(UI::ButtonedPopup, ControllerSupport::PriorityComponent)
    FIELD(_confirmButton)
    FIELD(_cancelButton)
    FIELD(_confirmIcon)
    FIELD(_confirmButtonImage)
    FIELD(_confirmButtonStyles)
    FIELD(_defaultConfirmButtonText)
    FIELD(_defaultCancelButtonText)
    FIELD(_customConfirmButtonText)
    FIELD(_customCancelButtonText)
END

namespace UI {

// Accepts an empty reference, so a popup may do without any of these parts.
static void Show(const Engine::Ref<Engine::Object>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

static void ShowButton(const Engine::Ref<Engine::Object>& button, const Engine::Ref<Engine::UiText>& usual,
    const Engine::Ref<Engine::UiText>& custom, const std::string& caption) {
    // A caption of blanks alone counts as none and hides the button: "OK" shows it, " " does not.
    const bool hasCaption = caption.find_first_not_of(" \t\r\n") != caption.npos;
    Show(button, hasCaption);
    Show(usual ? &usual->Owner() : nullptr, !hasCaption);
    if (!custom) return;
    custom->Owner().SetActive(hasCaption);
    if (hasCaption) custom->SetText(caption);
}

void ButtonedPopup::ShowDefaultButtons() {
    for (const auto& text : {_defaultConfirmButtonText, _defaultCancelButtonText}) Show(text ? &text->Owner() : nullptr, true);
    for (const auto& text : {_customConfirmButtonText, _customCancelButtonText}) Show(text ? &text->Owner() : nullptr, false);
    Show(_confirmIcon, true);
    ShowStyle(ConfirmButtonStyle::Green);
    Show(_confirmButton, true);
    Show(_cancelButton, true);
}

void ButtonedPopup::ShowButtons(const std::string& confirmText, const std::string& cancelText, ConfirmButtonStyle confirmButtonStyle) {
    ShowButton(_confirmButton, _defaultConfirmButtonText, _customConfirmButtonText, confirmText);
    // Must follow the call above, since HasConfirmButton reads the state that ShowButton has just
    // set.
    Show(_confirmIcon, !HasConfirmButton());
    ShowStyle(confirmButtonStyle);
    ShowButton(_cancelButton, _defaultCancelButtonText, _customCancelButtonText, cancelText);
}

void ButtonedPopup::ShowStyle(ConfirmButtonStyle style) {
    // The first entry with the style wins. If there is none, the button keeps the picture it has,
    // which may be that of an earlier call.
    for (const ConfirmButtonStyleData& data : _confirmButtonStyles)
        if (data.Style == style && _confirmButtonImage) return _confirmButtonImage->SetPicture(data.Image);
}

bool ButtonedPopup::HasConfirmButton() const { return _confirmButton && _confirmButton->IsActive(); }
bool ButtonedPopup::HasCancelButton() const { return _cancelButton && _cancelButton->IsActive(); }

void ButtonedPopup::ClearSelection() { Engine::UiEvents::Select(nullptr); }

}
