/*
 * Declares a popup that asks for a number and answers through a callback, for submitting as well
 * as for cancelling. Captions and styles of its buttons come from the base class.
 */
#pragma once
#include "game/ui/framework/ButtonedPopup.h"

namespace Engine {
class Slider;
}

namespace UI {

// Look at wasSubmitted before using value: 0 can also be a real answer if the slider's range
// includes it.
struct SliderPopupResponse {
    bool wasSubmitted = false;
    float value = 0;  // 0 when cancelled
};

// Asks the player for a number on a slider: how many to take, how tall to be.
class SliderPopup : public ButtonedPopup {
public:
    using OnAnswer = Engine::Callback<void(SliderPopupResponse)>;

    // With the usual captions.
    void QueryInput(
        OnAnswer callback, float minValue, float maxValue, float startValue, bool wholeNumbers, const std::string& descriptionText = "");
    void QueryInput(OnAnswer callback, float minValue, float maxValue, float startValue, bool wholeNumbers, const std::string& confirmText,
        const std::string& cancelText, const std::string& descriptionText,
        ConfirmButtonStyle confirmButtonStyle = ConfirmButtonStyle::Green);
    void OnSliderValueChanged(float value);
    void Submit();
    void Cancel() { FinishInput(false, 0); }
    void FinishInput(bool wasSubmitted, float value);

protected:
    void OnFrame() override;

private:
    void Ask(OnAnswer callback, float minValue, float maxValue, float startValue, bool wholeNumbers, const std::string& descriptionText);
    std::string Text(float value) const;

    Engine::Ref<Engine::UiText> _text;
    Engine::Ref<Engine::Slider> _slider;
    Engine::Ref<Engine::UiText> _minValueText, _maxValueText, _currentValueText;
    // Filled by Ask and emptied by FinishInput just before the answer goes out, so one question
    // gets one answer.
    OnAnswer _callback;

    REFLECTED
};

}
