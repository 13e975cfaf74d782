#pragma once
#include "engine/object/Component.h"
#include "engine/text/Localization.h"

#include <string>

namespace UI {

enum class ConfirmButtonStyle { Green = 0, Gray, Red };
enum class ConfirmPopupTextStyle { Exocet = 0, Merriweather };

// The game's one yes/no/OK question. A question of equal or higher priority takes the place of the one that is shown, whose
// callback is then never called. It hides before it calls back, so the answer may ask the next question.
class ConfirmPopup : public Engine::Component {
public:
    using OnAnswer = Engine::Callback<void(bool)>;

    // With the usual captions.
    void QueryInput(const std::string& text, OnAnswer callback, int priority = 0, ConfirmPopupTextStyle textStyle = ConfirmPopupTextStyle::Exocet);
    // A blank caption hides its button: a notice passes its OK as cancel text.
    void QueryInput(const std::string& text, OnAnswer callback, const std::string& confirmText, const std::string& cancelText,
                    ConfirmButtonStyle confirmButtonStyle = ConfirmButtonStyle::Green, int priority = 0,
                    ConfirmPopupTextStyle textStyle = ConfirmPopupTextStyle::Exocet, Engine::Callback<void(std::string)> linkCallback = {});
    void Confirm() { FinishInput(true); }
    void Cancel() { FinishInput(false); }
    void FinishInput(bool confirmed);
    // Withdraws the question without an answer.
    void ResetAndHide();

    const std::string& Text() const { return _text; }
    bool IsShown() const { return _isShown; }

    // On the global canvas, for callers that only have something to say.
    static void ShowNotice(const std::string& text, ConfirmPopupTextStyle textStyle, OnAnswer callback = {});
    // The last question that any popup was asked.
    static std::string LastQuestion;

    static Engine::LocalizedString OkLocalizedString() { return {"Game", "OK"}; }

private:
    std::string _text;
    OnAnswer _callback;
    int _currentPriority = 0;
    bool _isShown = false;

    REFLECTED
};

}
