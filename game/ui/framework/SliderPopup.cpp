/*
 * Fills a popup with a slider and sends the chosen number to a callback. Both forms of QueryInput
 * prepare the slider through Ask, then set the buttons and show the popup. Submit and Cancel meet
 * in FinishInput, which closes it and answers. While it has input, OnFrame lets a gamepad or keys
 * do the same work.
 */
#include "game/ui/framework/SliderPopup.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/util/FloatExtensions.h"
#include "game/util/UiExtensions.h"

REFLECT(UI::SliderPopup, UI::ButtonedPopup)
    FIELD(_text)
    FIELD(_slider)
    FIELD(_minValueText)
    FIELD(_maxValueText)
    FIELD(_currentValueText)
    OPERATION(OnSliderValueChanged)
    OPERATION(Submit)
    OPERATION(Cancel)
END

namespace UI {

using ControllerSupport::GameInput;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;

std::string SliderPopup::Text(float value) const {
    return _slider->HasWholeNumbers() ? Engine::ToText(static_cast<std::int64_t>(FloatExtensions::RoundToInt(value)))
                                      : Engine::ToText(value);
}

void SliderPopup::Ask(
    OnAnswer callback, float minValue, float maxValue, float startValue, bool wholeNumbers, const std::string& descriptionText) {
    _text->SetText(descriptionText);
    // A description that is empty or made only of spaces hides its object.
    _text->Owner().SetActive(descriptionText.find_first_not_of(' ') != descriptionText.npos);
    // Comes before the captions below, because Text asks the slider whether to round.
    _slider->SetWholeNumbers(wholeNumbers);
    _slider->SetMinimum(minValue);
    _slider->SetMaximum(maxValue);
    _slider->SetValueWithoutEvent(startValue);
    _minValueText->SetText(Text(minValue));
    _maxValueText->SetText(Text(maxValue));
    // The value was set without an event, so the caption is refreshed by hand, from what the
    // slider holds and not from startValue.
    OnSliderValueChanged(_slider->Value());
    _callback = std::move(callback);
}

void SliderPopup::QueryInput(
    OnAnswer callback, float minValue, float maxValue, float startValue, bool wholeNumbers, const std::string& descriptionText) {
    Ask(std::move(callback), minValue, maxValue, startValue, wholeNumbers, descriptionText);
    ShowDefaultButtons();
    Owner().SetActive(true);
}

void SliderPopup::QueryInput(OnAnswer callback, float minValue, float maxValue, float startValue, bool wholeNumbers,
    const std::string& confirmText, const std::string& cancelText, const std::string& descriptionText,
    ConfirmButtonStyle confirmButtonStyle) {
    Ask(std::move(callback), minValue, maxValue, startValue, wholeNumbers, descriptionText);
    ShowButtons(confirmText, cancelText, confirmButtonStyle);
    Owner().SetActive(true);
}

void SliderPopup::OnSliderValueChanged(float value) { _currentValueText->SetText(Text(value)); }

void SliderPopup::Submit() { FinishInput(true, _slider->Value()); }

void SliderPopup::FinishInput(bool wasSubmitted, float value) {
    // The callback is taken out and the popup hidden before the call, so a callback that asks the
    // next question at once keeps its own callback and an open popup. In the other order, this
    // closing would undo the new question.
    const OnAnswer callback = std::exchange(_callback, {});
    Owner().SetActive(false);
    callback({wasSubmitted, value});
}

void SliderPopup::OnFrame() {
    if (!HasInput()) return;
    // Cancelling wins if both are pressed in one frame, and each branch returns, so a frame gives
    // one answer at most.
    if (GameInput::WasCancelled()) return Cancel();
    if (GameInput::WasSubmitted()) return Submit();
    Engine::Vector2 direction;
    // Only a clear sideways push counts: exactly 0.5 is still ignored. The instance is tested
    // first, as it can be null.
    if (!GameInput::Instance || !GameInput::Instance->TryGetNavigationDirection(direction) || std::abs(direction.X) <= 0.5f) return;
    // Whole numbers move by 1, others by a tenth of the range: from 0 to 5 that is 0.5. A push
    // right at 4.8 aims for 5.3 and is held at 5.
    const float step = _slider->HasWholeNumbers() ? 1 : (_slider->Maximum() - _slider->Minimum()) * 0.1f;
    const float value =
        direction.X < 0 ? std::max(_slider->Minimum(), _slider->Value() - step) : std::min(_slider->Maximum(), _slider->Value() + step);
    ::Util::ExtensionMethods::InteractableExtensionMethods::SetValue(_slider, value);
}

}
