#include "game/ui/framework/TimedLabel.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/input/GameInput.h"
#include "game/util/UiExtensions.h"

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
    Engine::Tween::KillAll(_canvasGroup.Get());
    _canvasGroup->Owner().SetActive(true);
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*_canvasGroup, 1, _fadeInTime));
    sequence.AppendInterval(_stayTime);
    sequence.Append(Engine::FadeTo(*_canvasGroup, 0, _fadeOutTime));
    sequence.AppendCallback({this, &TimedLabel::Hide});
    sequence.SetLink(&_canvasGroup->Owner()).SetIdentity(_canvasGroup.Get());
    if (_scrollRect) _scrollRect->SetVerticalPosition(1);
}

void TimedLabel::Dismiss() {
    Engine::Tween::KillAll(_canvasGroup.Get());
    Engine::FadeTo(*_canvasGroup, 0, _fadeOutTime).OnComplete({this, &TimedLabel::Hide});
}

void TimedLabel::OnDisabled() {
    _canvasGroup->SetAlpha(0);
    Hide();
    PriorityComponent::OnDisabled();
}

void TimedLabel::OnFrame() {
    const auto* const rectangle = Engine::RectTransform::Of(Owner());
    if (GameInput::GetTapOrClickDown() && rectangle && !rectangle->ContainsScreenPoint(GameInput::MousePosition())) return Dismiss();
    if (!HasInput()) return;
    if (GameInput::WasCancelled()) return Dismiss();
    if (!GameInput::Instance || !_scrollRect) return;
    const Engine::Vector2 scroll = GameInput::Instance->ScrollInput();
    if (std::abs(scroll.Y) > 0.01f)
        ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(_scrollRect, scroll * _scrollSpeed * Engine::Time::UnscaledDelta());
}

}
