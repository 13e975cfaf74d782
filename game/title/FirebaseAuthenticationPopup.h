#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class LocalizedText;
class Selectable;
class TextField;
}

namespace UI {

struct InputPopupResponse;

// Where the player's characters get a home beyond this device. Shows who is signed in; a guest gives an address and a password, which
// makes an account of him, or signs him in to the one that he has. Then the characters are synchronised, and the popup goes away.
class FirebaseAuthenticationPopup : public ControllerSupport::PriorityComponent {
public:
    static constexpr int MinPasswordLength = 6;  // characters

    // --- buttons ---
    void Open() { Owner().SetActive(true); }
    void Close() { Owner().SetActive(false); }
    void Connect();
    void Authenticate();
    void ForgotPassword();
    void SignOut();
    void SubmitEmailAndPasswordLink();
    void CancelEmailAndPassword();

    // --- for its texts, which choose their wording by number ---
    enum class Status { NotInitialized = 0, SignedOut, Anonymous, SignedIn, SignedInElsewhere };
    int AuthenticationStatus() const;
    std::string Provider() const;
    std::string PasswordHeaderFontColor() const;

protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void UpdateStatusPanel();
    Engine::Routine UpdateOnceInitialized();
    void ShowForm(bool isShown);
    void RefreshPasswordHeader(std::string);
    void SignInToExistingAccount(const std::string& email, const std::string& password);
    void OnSignedIn();
    Engine::Routine SynchronizeRoutine();
    void SignInAnonymously(const Engine::LocalizedString& waitingText);
    void OnResetAddressEntered(InputPopupResponse response);
    static void ShowMessage(const Engine::LocalizedString& message);

    void ResetSelection();
    void MoveSelection(Engine::Vector2 direction);
    void ShowSelection();
    void ActivateSelected();

    Engine::Ref<Engine::Object> _statusPanel, _emailAndPasswordPanel;
    Engine::Ref<Engine::LocalizedText> _statusLabelLocalization;
    Engine::Ref<Engine::Object> _connectButton, _authenticateButton, _forgotPasswordButton, _signOutButton;
    Engine::Ref<Engine::TextField> _emailInputField, _passwordInputField;
    Engine::Ref<Engine::LocalizedText> _passwordHeaderLocalization;
    Engine::Ref<Engine::Button> _submitEmailButton, _cancelEmailButton;
    std::vector<Engine::Ref<Engine::Selectable>> _statusPanelSelectables, _emailPanelSelectables;
    Engine::LocalizedString _connectingLocalizedString, _linkingLocalizedString, _signingInLocalizedString, _sendingLocalizedString,
        _signingOutLocalizedString, _syncWithCloudLocalizedString, _emailProviderLocalizedString, _invalidEmailFormatLocalizedString,
        _passwordTooShortLocalizedString, _failedSignInWithEmailAndPasswordLocalizedString, _sentPasswordResetLocalizedString,
        _failedSendResetPasswordLocalizedString, _emailPlaceholderLocalizedString, _enterEmailDescriptionLocalizedString,
        _confirmSignOutLocalizedString, _signOutLocalizedString;

    std::vector<Engine::Ref<Engine::Selectable>> _activeSelectables;
    int _selectedIndex = 0;
    double _navigationCooldown = 0;

    REFLECTED
};

}
