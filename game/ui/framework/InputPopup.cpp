/*
 * Runs one question at a time in a popup with a text field and up to two buttons. QueryInput fills
 * the texts and keeps the callback, then sets up the buttons and activates the popup; Submit and
 * Cancel both end in FinishInput, which hides it and answers. While it has input, each frame
 * checks for cancelling first, then moves the gamepad's selection and acts on a submit press.
 * _selectedIndex is what the highlights and the submit press both go by.
 */
#include "game/ui/framework/InputPopup.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/Highlight.h"

REFLECT(UI::InputPopup, UI::ButtonedPopup)
    FIELD(_text)
    FIELD(_inputField)
    FIELD(_placeholderText)
    FIELD(_placeholderLocalizedString)
    FIELD(_submitLocalizedString)
    OPERATION(Submit)
    OPERATION(Cancel)
END

namespace UI {

using ControllerSupport::GameInput;

void InputPopup::Ask(OnAnswer callback, Engine::CharacterValidation characterValidation, int characterLimit,
    const std::string& placeholderText, const std::string& descriptionText) {
    _text->SetText(descriptionText);
    // A description that is empty or only spaces hides its whole object, not just the letters.
    _text->Owner().SetActive(descriptionText.find_first_not_of(' ') != descriptionText.npos);
    _inputField->SetText("");
    _inputField->SetValidation(characterValidation);
    _inputField->SetCharacterLimit(characterLimit);
    _placeholderText->SetText(placeholderText.empty() ? _placeholderLocalizedString.Get() : placeholderText);
    _callback = std::move(callback);
}

void InputPopup::QueryInput(OnAnswer callback, Engine::CharacterValidation characterValidation, int characterLimit,
    const std::string& placeholderText, const std::string& descriptionText) {
    Ask(std::move(callback), characterValidation, characterLimit, placeholderText, descriptionText);
    ShowDefaultButtons();
    Owner().SetActive(true);
}

void InputPopup::QueryInput(OnAnswer callback, const std::string& confirmText, const std::string& cancelText,
    Engine::CharacterValidation characterValidation, int characterLimit, const std::string& placeholderText,
    const std::string& descriptionText, ConfirmButtonStyle confirmButtonStyle) {
    Ask(std::move(callback), characterValidation, characterLimit, placeholderText, descriptionText);
    ShowButtons(confirmText, cancelText, confirmButtonStyle);
    Owner().SetActive(true);
}

void InputPopup::Submit() { FinishInput(true, _inputField->Text()); }

void InputPopup::FinishInput(bool wasSubmitted, const std::string& text) {
    ClearSelection();
    // The callback is taken out and the popup hidden before the call, because the callback may ask
    // the next question at once. Clearing or hiding afterwards would wipe out that new question.
    const OnAnswer callback = std::exchange(_callback, {});
    Owner().SetActive(false);
    callback({wasSubmitted, text});
}

void InputPopup::OnEnabled() {
    ButtonedPopup::OnEnabled();
    _inputField->Select();
    _selectedIndex = Field;
    RefreshHighlight();
}

void InputPopup::RefreshHighlight() {
    Highlight::Show(&_inputField->Owner(), _selectedIndex == Field);
    Highlight::Show(_confirmButton, _selectedIndex == Confirm);
    Highlight::Show(_cancelButton, _selectedIndex == CancelButton);
}

void InputPopup::ResetHighlights() {
    // This runs on every frame without input or gamepad, so it sets the scale directly; a tween
    // would be killed and begun anew each time.
    for (const auto& choice : {Engine::Ref<Engine::Object>(&_inputField->Owner()), _confirmButton, _cancelButton})
        Highlight::ShowAtOnce(choice, false);
}

// The field stands above the two buttons.
int InputPopup::SelectionAfter(Engine::Vector2 navigation) const {
    // Up and down are tested before sideways, so a diagonal such as (0.8, 0.6) goes to the field.
    // From Confirm, (0.8, 0) leads to the cancel button if there is one, and from the field
    // sideways does nothing.
    if (navigation.Y > 0.5f) return Field;
    if (navigation.Y < -0.5f) return _selectedIndex == Field ? Confirm : _selectedIndex;
    if (_selectedIndex == Field || std::abs(navigation.X) <= 0.5f) return _selectedIndex;
    if (navigation.X < 0) return Confirm;
    return HasCancelButton() ? CancelButton : HasConfirmButton() ? Confirm : Field;
}

void InputPopup::OnFrame() {
    if (!HasInput()) return ResetHighlights();
    // Its callback may have opened the next question, which this press is not meant for.
    if (HasCancelButton() && GameInput::WasCancelled()) return Cancel();
    if (!GameInput::IsUsingGamepad() || !GameInput::Instance) return ResetHighlights();
    if (const auto selected = Engine::UiEvents::Selected(); selected && selected != &_inputField->Owner()) ClearSelection();
    // Only a change of selection starts the pause of 0.2 seconds, so a stick held over moves on
    // step by step instead of every frame. Unscaled time keeps this working when the game's time
    // is slowed or stopped.
    if (Engine::Time::UnscaledNow() >= _navigationCooldown) {
        const int selection = SelectionAfter(GameInput::Instance->NavigateInput());
        if (selection != _selectedIndex) {
            _selectedIndex = selection;
            _navigationCooldown = Engine::Time::UnscaledNow() + 0.2;
            RefreshHighlight();
        }
    }
    if (!GameInput::WasSubmitted()) return;
    if (_selectedIndex == CancelButton && HasCancelButton()) Cancel();
    else if (_selectedIndex == Confirm && HasConfirmButton()) Submit();
    else if (_selectedIndex == Field) {
        // On a gamepad the field is merely highlighted until this press; only then does typing
        // start.
        _inputField->Select();
        _inputField->StartTyping();
    }
}

Engine::LocalizedString InputPopup::SubmitLocalizedString() {
    const auto canvas = GlobalCanvas::Instance;
    // Without a canvas or its popup the caption is an empty LocalizedString, so callers needn't
    // check first.
    return canvas && canvas->InputPopup() ? canvas->InputPopup()->_submitLocalizedString : Engine::LocalizedString();
}

}
