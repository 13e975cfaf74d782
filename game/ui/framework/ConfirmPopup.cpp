/*
 * Puts one question at a time to the player and hands the answer to whoever asked. Both forms of
 * QueryInput go through Accept, which refuses a lower priority and otherwise replaces text, style
 * and query number; then the buttons and callbacks are set and the object is activated. OnFrame
 * turns gamepad and keyboard input into presses of the buttons, while Confirm and Cancel go
 * straight to FinishInput. That one resets everything before it calls back. Notices and stock
 * captions are taken from the popup on the global canvas.
 */
#include "game/ui/framework/ConfirmPopup.h"

#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/Highlight.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

#include <limits>

REFLECT_ENUM(UI::ConfirmPopupTextStyle, Exocet, Merriweather)
REFLECT(UI::ConfirmPopup, UI::ButtonedPopup)
    FIELD(_texts)
    FIELD(_confirmLocalizedString)
    FIELD(_cancelLocalizedString)
    FIELD(_okLocalizedString)
    FIELD(_closeLocalizedString)
    FIELD(_yesLocalizedString)
    FIELD(_noLocalizedString)
    OPERATION(Confirm)
    OPERATION(Cancel)
    OPERATION(ResetAndHide)
END

namespace UI {

using ControllerSupport::GameInput;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

static constexpr float SecondsToRead = 0.4f;

static void AwaitReaderOf(const Engine::Ref<Engine::Object>& button, float seconds) {
    if (button) button->Get<Engine::Button>()->AwaitReader(seconds);
}

bool ConfirmPopup::Accept(const std::string& text, int priority, ConfirmPopupTextStyle textStyle) {
    // With 5 shown, a 5 or a 7 replaces the question, and a 4 is dropped without a call to its
    // callback. A reset puts the bar back to 0, so a negative priority is refused even while
    // nothing is shown.
    if (priority < _currentPriority) return false;
    _currentPriority = priority;
    _currentTextStyle = textStyle;
    _text = text;
    // Counts up even if the same text is asked again, so the number an earlier asker has kept no
    // longer matches CurrentQuery.
    ++_query;
    AwaitReaderOf(_confirmButton, SecondsToRead);
    // Back to 0, because AwaitReader may have raised it for an earlier question. Whoever wants a
    // longer wait must call AwaitReader after QueryInput, not before.
    AwaitReaderOf(_cancelButton, 0);
    // The place in the list is the style's number, so the texts must be listed in the order of the
    // enum.
    for (std::size_t i = 0; i < _texts.size(); ++i) _texts[i]->Owner().SetActive(static_cast<int>(i) == static_cast<int>(textStyle));
    if (const auto shown = CurrentText()) shown->SetText(text);
    return true;
}

void ConfirmPopup::QueryInput(const std::string& text, OnAnswer callback, int priority, ConfirmPopupTextStyle textStyle) {
    if (!Accept(text, priority, textStyle)) return;
    _callback = std::move(callback);
    // This form takes no link callback; the one of a replaced question must not answer taps on the
    // new text.
    _linkCallback = {};
    ShowDefaultButtons();
    Owner().SetActive(true);
}

void ConfirmPopup::QueryInput(const std::string& text, OnAnswer callback, const std::string& confirmText, const std::string& cancelText,
    ConfirmButtonStyle confirmButtonStyle, int priority, ConfirmPopupTextStyle textStyle,
    Engine::Callback<void(std::string)> linkCallback) {
    if (!Accept(text, priority, textStyle)) return;
    ShowButtons(confirmText, cancelText, confirmButtonStyle);
    _callback = std::move(callback);
    _linkCallback = std::move(linkCallback);
    Owner().SetActive(true);
}

void ConfirmPopup::AwaitReader(float seconds) {
    AwaitReaderOf(_confirmButton, seconds);
    AwaitReaderOf(_cancelButton, seconds);
}

void ConfirmPopup::FinishInput(bool confirmed) {
    ClearSelection();
    // Copied first, because ResetAndHide empties the member. Resetting after the call instead
    // would wipe out a question that the callback has just asked.
    const OnAnswer callback = _callback;
    ResetAndHide();
    callback(confirmed);
}

void ConfirmPopup::ResetAndHide() {
    _currentPriority = 0;
    _callback = {};
    _linkCallback = {};
    Owner().SetActive(false);
    // Puts the popup back among its siblings and empties _usualPlace in one go, so that
    // InputPriority is the usual one again and BringToFront works for the next question.
    if (const auto place = std::exchange(_usualPlace, {})) Owner().SetSiblingIndex(*place);
}

void ConfirmPopup::BringToFront() {
    // A second call would remember the last place as the usual one, and the popup would stay there
    // after it is hidden.
    if (_usualPlace) return;
    _usualPlace = Owner().SiblingIndex();
    Owner().SetLastSibling();
    // The claim made under the old priority is given up first: with _usualPlace set, InputPriority
    // now returns the largest int.
    GameInput::UnregisterPriorityController(this);
    UpdateClaim();
}

int ConfirmPopup::InputPriority() const { return _usualPlace ? std::numeric_limits<int>::max() : ButtonedPopup::InputPriority(); }

Engine::Ref<Engine::UiText> ConfirmPopup::CurrentText() const {
    const auto index = static_cast<std::size_t>(_currentTextStyle);
    // Null if the list has no text for the style; Accept and OnPointerClick both check for that.
    return index < _texts.size() ? _texts[index] : Engine::Ref<Engine::UiText>();
}

void ConfirmPopup::OnPointerClick(const Engine::PointerEvent& event) {
    const auto text = CurrentText();
    const auto link = text ? text->LinkAtScreenPoint(event.Position) : std::nullopt;
    // An id that is empty or made of blanks counts as no link: the search finds no other character
    // in it and gives npos.
    if (link && link->find_first_not_of(' ') != link->npos) _linkCallback(*link);
}

void ConfirmPopup::OnEnabled() {
    ButtonedPopup::OnEnabled();
    _confirmSelected = true;
    RefreshHighlight();
}

void ConfirmPopup::RefreshHighlight() {
    Highlight::ShowAtOnce(_confirmButton, _confirmSelected);
    Highlight::ShowAtOnce(_cancelButton, !_confirmSelected);
}

void ConfirmPopup::OnFrame() {
    if (!HasInput()) return;
    // A notice that only tells something is gone, too; an answer that somebody waits for must be given.
    const bool mayBeLeft = HasCancelButton() || (HasConfirmButton() && !_callback);
    // Comes before the question of which device is in use, so leaving works with each of them.
    if (mayBeLeft && GameInput::WasCancelled()) return PressCancel();
    if (!GameInput::Instance) return;
    if (!GameInput::IsUsingGamepad()) {
        if (HasConfirmButton() && ::Util::ExtensionMethods::InputExtensions::Triggered(GameInput::FindAction("Generic UI/Agree")))
            PressConfirm();
        return;
    }
    ClearSelection();
    const bool hasBoth = HasConfirmButton() && HasCancelButton();
    if (hasBoth && Engine::Time::UnscaledNow() >= _navigationCooldown) {
        const float x = GameInput::Instance->NavigateInput().X;
        if (std::abs(x) > 0.5f) {
            _confirmSelected = x < 0;
            // A stick that is held over changes the choice at most once in 0.2 seconds. Unscaled
            // time keeps this going while the game's time stands still.
            _navigationCooldown = Engine::Time::UnscaledNow() + 0.2;
            RefreshHighlight();
        }
    }
    if (!GameInput::WasSubmitted()) return;
    // With a single button the selection doesn't matter. A notice that has only a cancel button is
    // closed by submitting, though _confirmSelected is still true.
    if (HasConfirmButton() && (_confirmSelected || !hasBoth)) PressConfirm();
    else if (HasCancelButton()) PressCancel();
}

// As a finger does it.
void ConfirmPopup::PressConfirm() { InteractableExtensionMethods::Click(_confirmButton->Get<Engine::Button>()); }
void ConfirmPopup::PressCancel() {
    // Cancel answers at once, so the button's waiting time is checked here. Without a cancel
    // button there is nothing to wait for.
    if (!HasCancelButton() || _cancelButton->Get<Engine::Button>()->CouldBeRead()) Cancel();
}

void ConfirmPopup::Tell(const std::string& text, ConfirmPopupTextStyle textStyle, OnAnswer callback) {
    // The OK is passed as cancel text, so pressing it calls back with false. At priority 0 the
    // notice is dropped while a question of higher priority stands.
    QueryInput(text, std::move(callback), "", OkLocalizedString().Get(), ConfirmButtonStyle::Green, 0, textStyle);
}

void ConfirmPopup::ShowNotice(const std::string& text, ConfirmPopupTextStyle textStyle, OnAnswer callback) {
    const auto canvas = GlobalCanvas::Instance;
    // In this case the callback is not called; the warning is the only trace of the notice.
    if (!canvas || !canvas->ConfirmPopup()) return Engine::Log::Warning("nobody can show this notice: {0}", text);
    canvas->ConfirmPopup()->Tell(text, textStyle, std::move(callback));
}

// Looked up at each call, not kept, so the captions follow the current global canvas. Null while
// there is none, and the getters then return a default string.
static const ConfirmPopup* Stock() {
    const auto canvas = GlobalCanvas::Instance;
    return canvas ? canvas->ConfirmPopup().Get() : nullptr;
}
Engine::LocalizedString ConfirmPopup::ConfirmLocalizedString() {
    return Stock() ? Stock()->_confirmLocalizedString : Engine::LocalizedString();
}
Engine::LocalizedString ConfirmPopup::CancelLocalizedString() {
    return Stock() ? Stock()->_cancelLocalizedString : Engine::LocalizedString();
}
Engine::LocalizedString ConfirmPopup::OkLocalizedString() { return Stock() ? Stock()->_okLocalizedString : Engine::LocalizedString(); }
Engine::LocalizedString ConfirmPopup::CloseLocalizedString() {
    return Stock() ? Stock()->_closeLocalizedString : Engine::LocalizedString();
}
Engine::LocalizedString ConfirmPopup::YesLocalizedString() { return Stock() ? Stock()->_yesLocalizedString : Engine::LocalizedString(); }
Engine::LocalizedString ConfirmPopup::NoLocalizedString() { return Stock() ? Stock()->_noLocalizedString : Engine::LocalizedString(); }

}
