#pragma once
#include "engine/text/Localization.h"
#include "engine/ui/TextField.h"
#include "game/ui/framework/ButtonedPopup.h"

namespace UI {

struct InputPopupResponse {
    bool wasSubmitted = false;
    std::string text;  // empty when cancelled
};

// Asks the player for a line of text: a name, a code, an address. A new question takes the place of the one before.
class InputPopup : public ButtonedPopup {
public:
    using OnAnswer = Engine::Callback<void(InputPopupResponse)>;

    // With the usual captions. No limit: 0. No placeholder: the usual one.
    void QueryInput(OnAnswer callback, Engine::CharacterValidation characterValidation, int characterLimit = 0,
        const std::string& placeholderText = "", const std::string& descriptionText = "");
    void QueryInput(OnAnswer callback, const std::string& confirmText, const std::string& cancelText,
        Engine::CharacterValidation characterValidation, int characterLimit = 0, const std::string& placeholderText = "",
        const std::string& descriptionText = "", ConfirmButtonStyle confirmButtonStyle = ConfirmButtonStyle::Green);
    void Submit();
    void Cancel() { FinishInput(false, ""); }
    void FinishInput(bool wasSubmitted, const std::string& text);

    // The stock caption of the global canvas's popup.
    static Engine::LocalizedString SubmitLocalizedString();

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    enum Selection { Field, Confirm, CancelButton };
    void Ask(OnAnswer callback, Engine::CharacterValidation characterValidation, int characterLimit, const std::string& placeholderText,
        const std::string& descriptionText);
    int SelectionAfter(Engine::Vector2 navigation) const;
    void RefreshHighlight();
    void ResetHighlights();

    Engine::Ref<Engine::UiText> _text;
    Engine::Ref<Engine::TextField> _inputField;
    Engine::Ref<Engine::UiText> _placeholderText;
    Engine::LocalizedString _placeholderLocalizedString, _submitLocalizedString;

    OnAnswer _callback;
    int _selectedIndex = Field;
    double _navigationCooldown = 0;

    REFLECTED
};

}
