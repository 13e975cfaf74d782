/*
 * Fades a text in, keeps it up for a computed reading time, then fades it out and deactivates its
 * object. ShowLabel sets the deadline; OnFrame checks it along with taps, cancelling, scrolling
 * and the key action, and ends the display through Dismiss. _isLeaving marks the fade-out: it
 * gives up the input claim and stops OnFrame until ShowLabel or OnDisabled clears it.
 */
#include "game/ui/framework/TimedLabel.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/text/Culture.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/input/GameInput.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

REFLECT(UI::TimedLabel, ControllerSupport::PriorityComponent)
    FIELD(_label)
    FIELD(_canvasGroup)
    FIELD(_fadeInTime)
    FIELD(_stayTime)
    FIELD(_fadeOutTime)
    FIELD(_scrollRect)
    FIELD(_scrollSpeed)
END

namespace UI {

using ControllerSupport::GameInput;

void TimedLabel::Hide() { _canvasGroup->Owner().SetActive(false); }

void TimedLabel::ShowLabel(const std::string& text) {
    _label->SetText(text);
    // Old fades must end first: a fade-out that ran to its end would call Hide on the new text.
    Engine::Tween::KillAll(_canvasGroup.Get());
    _canvasGroup->Owner().SetActive(true);
    // A text shown during the fade-out takes back the claim that Dismiss gave up.
    if (std::exchange(_isLeaving, false)) UpdateClaim();
    Engine::FadeTo(*_canvasGroup, 1, _fadeInTime).SetLink(&_canvasGroup->Owner()).SetIdentity(_canvasGroup.Get());
    // With the default times, 60 letters need 5 seconds and stay until 5.2 seconds from now; 24
    // letters need only 2, so the minimum of 4 applies and gives 4.2.
    _isReadAt = Engine::Time::Now() + _fadeInTime + std::max(_stayTime, SecondsToRead());
    if (_scrollRect) _scrollRect->SetVerticalPosition(1);
}

float TimedLabel::SecondsToRead() const {
    constexpr float LettersASecond = 12, SignsASecond = 5;  // a sign of Japanese or Chinese says more than a letter
    // For 24 letters and 10 signs the count is 34, and the result (34 - 10) / 12 + 10 / 5 = 4
    // seconds.
    const auto signs = static_cast<float>(std::ranges::count_if(Engine::ToUtf16(_label->Text()), [](char16_t c) { return c >= 0x2E80; }));
    return (static_cast<float>(_label->LetterCount()) - signs) / LettersASecond + signs / SignsASecond;
}

// From now on keys and pad are for what lies below.
void TimedLabel::Dismiss() {
    _isLeaving = true;
    UpdateClaim();
    Engine::Tween::KillAll(_canvasGroup.Get());
    Engine::FadeTo(*_canvasGroup, 0, _fadeOutTime).OnComplete({this, &TimedLabel::Hide});
}

void TimedLabel::OnCreated() {
    PriorityComponent::OnCreated();
    _anyKey = GameInput::FindAction("Explanation/Close");
}

void TimedLabel::OnEnabled() {
    PriorityComponent::OnEnabled();
    if (_anyKey) _anyKey->Enable();
}

void TimedLabel::OnDisabled() {
    if (_anyKey) _anyKey->Disable();
    // Disabling in mid-fade must leave nothing behind, so that the next text starts transparent
    // and with its claim.
    _isLeaving = false;
    _canvasGroup->SetAlpha(0);
    Hide();
    PriorityComponent::OnDisabled();
}

void TimedLabel::OnFrame() {
    if (_isLeaving) return;
    const auto* const rectangle = Engine::RectTransform::Of(Owner());
    if (GameInput::GetTapOrClickDown() && rectangle && !rectangle->ContainsScreenPoint(GameInput::MousePosition())) return Dismiss();
    // A held finger or button keeps the text up past its time; it leaves once released.
    if (Engine::Time::Now() > _isReadAt && !GameInput::OnTapOrClickHeld()) return Dismiss();
    // Taps and the deadline work without the claim on input; everything below needs it.
    if (!HasInput()) return;
    if (GameInput::WasCancelled()) return Dismiss();
    const Engine::Vector2 scroll = _scrollRect ? GameInput::Instance->ScrollInput() : Engine::Vector2();
    // Scrolling returns before the key test, so the same input can't also dismiss the text.
    if (std::abs(scroll.Y) > 0.01f)
        return ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(_scrollRect, scroll * _scrollSpeed * Engine::Time::UnscaledDelta());
    if (_anyKey && _anyKey->WasPressed()) Dismiss();
}

}
