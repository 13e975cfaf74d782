#include "game/ui/framework/ConfirmPopup.h"

#include "engine/object/Log.h"
#include "engine/object/Reflect.h"
#include "game/ui/framework/GlobalCanvas.h"

REFLECT(UI::ConfirmPopup, Engine::Component)
    OPERATION(Confirm)
    OPERATION(Cancel)
END

namespace UI {

std::string ConfirmPopup::LastQuestion;

void ConfirmPopup::QueryInput(const std::string& text, OnAnswer callback, int priority, ConfirmPopupTextStyle textStyle) {
    QueryInput(text, std::move(callback), "Confirm", "Cancel", ConfirmButtonStyle::Green, priority, textStyle);
}

void ConfirmPopup::QueryInput(const std::string& text, OnAnswer callback, const std::string&, const std::string&, ConfirmButtonStyle, int priority,
                              ConfirmPopupTextStyle, Engine::Callback<void(std::string)>) {
    if (priority < _currentPriority) return;
    _currentPriority = priority;
    _text = LastQuestion = text;
    _callback = std::move(callback);
    _isShown = true;
    Engine::Log::Info("Question: {0}", text);
}

void ConfirmPopup::FinishInput(bool confirmed) {
    const OnAnswer callback = std::exchange(_callback, {});
    ResetAndHide();
    callback(confirmed);
}

void ConfirmPopup::ResetAndHide() {
    _callback = {};
    _currentPriority = 0;
    _isShown = false;
}

void ConfirmPopup::ShowNotice(const std::string& text, ConfirmPopupTextStyle textStyle, OnAnswer callback) {
    const auto canvas = GlobalCanvas::Instance;
    if (canvas && canvas->ConfirmPopup()) {
        canvas->ConfirmPopup()->QueryInput(text, std::move(callback), "", OkLocalizedString().Get(), ConfirmButtonStyle::Green, 0, textStyle);
        return;
    }
    LastQuestion = text;
    Engine::Log::Info("Notice: {0}", text);
}

}
