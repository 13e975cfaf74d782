#pragma once
#include "engine/text/Localization.h"
#include "engine/ui/PointerEvent.h"
#include "game/ui/framework/ButtonedPopup.h"

#include <optional>

namespace UI {

enum class ConfirmPopupTextStyle { Exocet = 0, Merriweather };

// The game's one yes/no/OK question. A question of equal or higher priority takes the place of the one that is shown, whose
// callback is then never called. It hides before it calls back, so the answer may ask the next question. The player's yes counts once he
// could read what is asked; Confirm is for code, and counts at once.
class ConfirmPopup : public ButtonedPopup, public Engine::PointerClickHandler {
public:
    using OnAnswer = Engine::Callback<void(bool)>;

    // With the usual captions.
    void QueryInput(
        const std::string& text, OnAnswer callback, int priority = 0, ConfirmPopupTextStyle textStyle = ConfirmPopupTextStyle::Exocet);
    // A blank caption hides its button: a notice passes its OK as cancel text. `linkCallback` gets the id of a link in the text
    // that was tapped.
    void QueryInput(const std::string& text, OnAnswer callback, const std::string& confirmText, const std::string& cancelText,
        ConfirmButtonStyle confirmButtonStyle = ConfirmButtonStyle::Green, int priority = 0,
        ConfirmPopupTextStyle textStyle = ConfirmPopupTextStyle::Exocet, Engine::Callback<void(std::string)> linkCallback = {});
    // Something to know, with an OK.
    void Tell(const std::string& text, ConfirmPopupTextStyle textStyle = ConfirmPopupTextStyle::Exocet, OnAnswer callback = {});
    void Confirm() { FinishInput(true); }
    void Cancel() { FinishInput(false); }
    void FinishInput(bool confirmed);
    // For a question whose no gives something away, too: the player's answer counts only after so long, whatever it is.
    void AwaitReader(float seconds);
    // Withdraws the question without an answer.
    void ResetAndHide();
    // Puts the question that is shown before everything else, covers too: it is seen and heard first until it is gone.
    void BringToFront();
    int InputPriority() const override;

    // Each question has its own number, so that whoever asked can see whether his still stands.
    int CurrentQuery() const { return IsShown() ? _query : 0; }
    bool IsShown() const { return Owner().IsActive(); }
    const std::string& Text() const { return _text; }

    // Tells it on the global canvas, which is there in every scene and over whatever the scene's own popup shows.
    static void ShowNotice(const std::string& text, ConfirmPopupTextStyle textStyle, OnAnswer callback = {});

    // Stock captions: those of the global canvas's popup.
    static Engine::LocalizedString ConfirmLocalizedString();
    static Engine::LocalizedString CancelLocalizedString();
    static Engine::LocalizedString OkLocalizedString();
    static Engine::LocalizedString CloseLocalizedString();
    static Engine::LocalizedString YesLocalizedString();
    static Engine::LocalizedString NoLocalizedString();

    void OnPointerClick(const Engine::PointerEvent& event) override;

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    bool Accept(const std::string& text, int priority, ConfirmPopupTextStyle textStyle);
    void PressConfirm();
    void PressCancel();
    void RefreshHighlight();
    Engine::Ref<Engine::UiText> CurrentText() const;

    std::vector<Engine::Ref<Engine::UiText>> _texts;  // one for each ConfirmPopupTextStyle
    Engine::LocalizedString _confirmLocalizedString, _cancelLocalizedString, _okLocalizedString, _closeLocalizedString, _yesLocalizedString,
        _noLocalizedString;

    std::string _text;
    OnAnswer _callback;
    Engine::Callback<void(std::string)> _linkCallback;
    int _currentPriority = 0, _query = 0;
    std::optional<int> _usualPlace;  // among its siblings, while it is before them
    ConfirmPopupTextStyle _currentTextStyle = ConfirmPopupTextStyle::Exocet;
    bool _confirmSelected = true;
    double _navigationCooldown = 0;

    REFLECTED
};

}
