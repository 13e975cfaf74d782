/*
 * Shows who is signed in and lets a guest become an account holder, in one popup with two panels:
 * the status panel and a form for address and password. Enabling it brings up the status panel,
 * Authenticate opens the form, and SubmitEmailAndPasswordLink first tries to link the guest, then
 * to sign in. Either success goes through OnSignedIn, which synchronises the saves and closes the
 * popup. The user is asked for anew at each step instead of being kept. Gamepad selection works on
 * _activeSelectables and _selectedIndex, which ResetSelection must rebuild after panels or buttons
 * change.
 */
#include "game/title/FirebaseAuthenticationPopup.h"

#include "engine/cloud/Cloud.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/text/Culture.h"
#include "engine/ui/Button.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/TextField.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/core/Analytics.h"
#include "game/core/save/SaveManager.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/LoadingWindowScope.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

REFLECT(UI::FirebaseAuthenticationPopup, ControllerSupport::PriorityComponent)
    FIELD(_statusPanel)
    FIELD(_emailAndPasswordPanel)
    FIELD(_statusLabelLocalization)
    FIELD(_connectButton)
    FIELD(_authenticateButton)
    FIELD(_forgotPasswordButton)
    FIELD(_signOutButton)
    FIELD(_emailInputField)
    FIELD(_passwordInputField)
    FIELD(_passwordHeaderLocalization)
    FIELD(_submitEmailButton)
    FIELD(_cancelEmailButton)
    FIELD(_statusPanelSelectables)
    FIELD(_emailPanelSelectables)
    FIELD(_connectingLocalizedString)
    FIELD(_linkingLocalizedString)
    FIELD(_signingInLocalizedString)
    FIELD(_sendingLocalizedString)
    FIELD(_signingOutLocalizedString)
    FIELD(_syncWithCloudLocalizedString)
    FIELD(_emailProviderLocalizedString)
    FIELD(_invalidEmailFormatLocalizedString)
    FIELD(_passwordTooShortLocalizedString)
    FIELD(_failedSignInWithEmailAndPasswordLocalizedString)
    FIELD(_sentPasswordResetLocalizedString)
    FIELD(_failedSendResetPasswordLocalizedString)
    FIELD(_emailPlaceholderLocalizedString)
    FIELD(_enterEmailDescriptionLocalizedString)
    FIELD(_confirmSignOutLocalizedString)
    FIELD(_signOutLocalizedString)
    PROPERTY(AuthenticationStatus)
    PROPERTY(Provider)
    PROPERTY(PasswordHeaderFontColor)
    type.AddProperty("MinPasswordLength", [](const Self&) { return Self::MinPasswordLength; }, nullptr);
    OPERATION(Open)
    OPERATION(Close)
    OPERATION(Connect)
    OPERATION(Authenticate)
    OPERATION(ForgotPassword)
    OPERATION(SignOut)
    OPERATION(SubmitEmailAndPasswordLink)
    OPERATION(CancelEmailAndPassword)
END

namespace UI {

using ::Backend::FirebaseWrapper;
using ::ControllerSupport::GameInput;
using Engine::CloudUser;
using Engine::Time;

static constexpr float SelectedScale = 1.1f;
// In seconds. A stick that is held over moves the selection five times a second at most.
static constexpr double NavigationPause = 0.2;

static bool IsInitialized() { return FirebaseWrapper::Instance && FirebaseWrapper::Instance->Initialized(); }
// Null means either that the backend isn't ready or that nobody is signed in. Whoever must tell
// the two apart asks IsInitialized as well.
static Engine::Shared<CloudUser> CurrentUser() { return IsInitialized() ? FirebaseWrapper::Instance->Auth()->CurrentUser() : nullptr; }

// Something before one @ and something after it, without blanks.
static bool IsEmailAddress(const std::string& text) {
    // "a@b" passes, as no dot is asked for. "@b" fails because the sign stands at 0, "a@" because
    // nothing follows (1 + 1 is the size, 2), and "a@b@c" because the second search finds another
    // sign.
    const auto at = text.find('@');
    return at != text.npos && at > 0 && at + 1 < text.size() && text.find('@', at + 1) == text.npos &&
        text.find_first_of(" \t\r\n") == text.npos;
}
static bool IsLongEnough(const std::string& password) {
    // Counted in UTF-16 units and not in the bytes of the string, so an accented letter doesn't
    // count double just because it takes two bytes.
    return Engine::Utf16Length(password) >= FirebaseAuthenticationPopup::MinPasswordLength;
}

void FirebaseAuthenticationPopup::ShowMessage(const Engine::LocalizedString& message) {
    ConfirmPopup::ShowNotice(message.Get(), ConfirmPopupTextStyle::Merriweather);
}

// --- who is signed in ---

std::string FirebaseAuthenticationPopup::Provider() const {
    const auto user = CurrentUser();
    if (!user) return "";
    // The first provider with a known Id decides, in the order of the user's list, and others are
    // passed over. If none is known the result is empty, which AuthenticationStatus turns into
    // SignedInElsewhere.
    for (const CloudUser::Provider& provider : user->Providers()) {
        if (provider.Id == "password") return _emailProviderLocalizedString.Get(provider.Email);
        if (provider.Id == "playgames") return "Google Play Games";
        if (provider.Id == "apple") return "Apple";
    }
    return "";
}

int FirebaseAuthenticationPopup::AuthenticationStatus() const {
    const auto user = CurrentUser();
    // The order of the tests matters. CurrentUser is also null before the backend is ready, so
    // that case must be ruled out before a missing user can mean SignedOut. A guest is recognised
    // before the providers are looked at. An account with none but unknown providers ends as
    // SignedInElsewhere, which is 4.
    const Status status = !IsInitialized() ? Status::NotInitialized
        : !user                            ? Status::SignedOut
        : user->IsAnonymous()              ? Status::Anonymous
        : Provider().empty()               ? Status::SignedInElsewhere
                                           : Status::SignedIn;
    return static_cast<int>(status);
}

void FirebaseAuthenticationPopup::UpdateStatusPanel() {
    const auto user = CurrentUser();
    _statusLabelLocalization->Refresh();
    // A missing user alone isn't enough here, since there is none before initialisation either.
    // Until then all four buttons stay hidden; afterwards nobody gets Connect, a guest gets the
    // two buttons below it, and an account holder gets the sign-out.
    _connectButton->SetActive(IsInitialized() && !user);
    _authenticateButton->SetActive(user && user->IsAnonymous());
    _forgotPasswordButton->SetActive(user && user->IsAnonymous());
    _signOutButton->SetActive(user && !user->IsAnonymous());
    if (!IsInitialized()) StartRoutine(UpdateOnceInitialized());
    // Comes after the buttons are switched, because the selection is built from those that are
    // active.
    ResetSelection();
}

Engine::Routine FirebaseAuthenticationPopup::UpdateOnceInitialized() {
    co_await Engine::Until(&IsInitialized);
    // IsInitialized holds by now, so this call fills in the panel without starting another wait.
    UpdateStatusPanel();
}

void FirebaseAuthenticationPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    // The popup may have been closed with the form open, so each opening begins at the status
    // panel. The selection that ShowForm builds still rests on the old buttons; UpdateStatusPanel
    // builds it again once they are right.
    ShowForm(false);
    UpdateStatusPanel();
}

void FirebaseAuthenticationPopup::OnDisabled() {
    for (const auto& each : _activeSelectables)
        if (each) Highlight::ShowAtOnce(&each->Owner(), false);
    // A popup closed from within the form doesn't pass through ShowForm, so the password is wiped
    // here too.
    _passwordInputField->SetTextWithoutEvent("");
    PriorityComponent::OnDisabled();
}

// --- guests ---

void FirebaseAuthenticationPopup::SignInAnonymously(const Engine::LocalizedString& waitingText) {
    GlobalCanvas::Instance->ShowLoadingWindow(waitingText.Get());
    // The callback brings no result. The panel is drawn again from whatever CurrentUser says then,
    // so after a failure it simply shows the state that remained.
    FirebaseWrapper::Instance->SignInAnonymously({this, [this] {
                                                      GlobalCanvas::Instance->HideLoadingWindow();
                                                      UpdateStatusPanel();
                                                  }});
}

void FirebaseAuthenticationPopup::Connect() {
    // A press can come when the panel is out of date. Then nothing is started and the panel is
    // brought up to date instead.
    if (!IsInitialized() || CurrentUser()) return UpdateStatusPanel();
    SignInAnonymously(_connectingLocalizedString);
}

// A new guest takes the account holder's place.
void FirebaseAuthenticationPopup::SignOut() {
    const auto user = CurrentUser();
    // A guest has no address to come back with, so he isn't signed out; the panel is merely
    // refreshed.
    if (!user || user->IsAnonymous()) return UpdateStatusPanel();
    GlobalCanvas::Instance->ConfirmPopup()->QueryInput(_confirmSignOutLocalizedString.Get(),
        {this,
            [this](bool yes) {
                // There is no separate sign-out call: signing in anonymously is the whole step,
                // and a "no" leaves the account as it is.
                if (yes) SignInAnonymously(_signingOutLocalizedString);
            }},
        _signOutLocalizedString.Get(), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Red, 0,
        ConfirmPopupTextStyle::Merriweather);
}

// --- address and password ---

void FirebaseAuthenticationPopup::ShowForm(bool isShown) {
    // Nobody finds a password here later.
    _passwordInputField->SetTextWithoutEvent("");
    _statusPanel->SetActive(!isShown);
    _emailAndPasswordPanel->SetActive(isShown);
    ResetSelection();
}

void FirebaseAuthenticationPopup::Authenticate() {
    const auto user = CurrentUser();
    if (!user || !user->IsAnonymous()) return UpdateStatusPanel();
    _passwordInputField->Changed.AddOnce(Engine::Bind<&FirebaseAuthenticationPopup::RefreshPasswordHeader>(this));
    _emailInputField->SetTextWithoutEvent("");
    ShowForm(true);
    // The field was emptied without an event, so nothing else would tell the header that its
    // colour may have changed.
    RefreshPasswordHeader("");
}

void FirebaseAuthenticationPopup::CancelEmailAndPassword() { ShowForm(false); }

std::string FirebaseAuthenticationPopup::PasswordHeaderFontColor() const {
    // Read from the field each time: five characters give the reddish colour, the sixth turns it
    // greenish. It shares its test with SubmitEmailAndPasswordLink, so the colour and the check on
    // submitting can't disagree.
    return IsLongEnough(_passwordInputField->Text()) ? "#C6FFC5" : "#FFC5C5";
}
// The argument is there to fit the field's event and goes unused, which is why Authenticate can
// pass an empty text.
void FirebaseAuthenticationPopup::RefreshPasswordHeader(std::string) { _passwordHeaderLocalization->Refresh(); }

void FirebaseAuthenticationPopup::SubmitEmailAndPasswordLink() {
    const std::string email = _emailInputField->Text(), password = _passwordInputField->Text();
    // Both entries are checked on the device before a request goes out, and a failed check leaves
    // the form open with its text.
    if (!IsEmailAddress(email)) return ShowMessage(_invalidEmailFormatLocalizedString);
    if (!IsLongEnough(password)) return ShowMessage(_passwordTooShortLocalizedString);
    const auto user = CurrentUser();
    // Without a user there is nothing to link the address to, so the sign-in is tried directly.
    if (!user) return SignInToExistingAccount(email, password);
    GlobalCanvas::Instance->ShowLoadingWindow(_linkingLocalizedString.Get());
    // Any failure to link leads on to a sign-in with the same address and password, which covers
    // the player whose address already has an account. The loading window stays up in between and
    // gets a new text. Both strings are captured by copy because the locals are gone when the
    // answer comes.
    user->Link(email, password, {this, [this, email, password](const Engine::CloudResult<Engine::Shared<CloudUser>>& result) {
                                     if (result.IsDone()) OnSignedIn();
                                     else SignInToExistingAccount(email, password);
                                 }});
}

void FirebaseAuthenticationPopup::SignInToExistingAccount(const std::string& email, const std::string& password) {
    GlobalCanvas::Instance->ShowLoadingWindow(_signingInLocalizedString.Get());
    FirebaseWrapper::Instance->SignInWithEmailAndPassword(email, password, {this, [this](bool hasSucceeded) {
                                                                                GlobalCanvas::Instance->HideLoadingWindow();
                                                                                // After a failure the form stays open with what was
                                                                                // typed, so the player can correct it and submit
                                                                                // again.
                                                                                if (hasSucceeded) OnSignedIn();
                                                                                else
                                                                                    ShowMessage(
                                                                                        _failedSignInWithEmailAndPasswordLocalizedString);
                                                                            }});
}

void FirebaseAuthenticationPopup::OnSignedIn() {
    // Needed for the way through Link, whose callback comes here with the loading window still up.
    GlobalCanvas::Instance->HideLoadingWindow();
    ShowForm(false);
    UpdateStatusPanel();
    StartRoutine(SynchronizeRoutine());
}

Engine::Routine FirebaseAuthenticationPopup::SynchronizeRoutine() {
    try {
        // The scope ends with the try block, so the window object is gone before Close runs,
        // whether the synchronising finished or threw.
        const LoadingWindowScope window(_syncWithCloudLocalizedString.Get());
        co_await ::Core::SaveManager::Instance->SynchronizeCloudSaves();
    } catch (...) {
        ::Util::Analytics::LogCurrentExceptionToCrashlytics();
    }
    // Stands outside the try block: a failed synchronisation is logged, but the popup closes all
    // the same and the player stays signed in.
    Close();
}

// --- a forgotten password ---

void FirebaseAuthenticationPopup::ForgotPassword() {
    // The popup is given a rule for the characters that may be typed. Whether they make up an
    // address is tested in OnResetAddressEntered.
    GlobalCanvas::Instance->InputPopup()->QueryInput({this, &FirebaseAuthenticationPopup::OnResetAddressEntered},
        InputPopup::SubmitLocalizedString().Get(), ConfirmPopup::CancelLocalizedString().Get(), Engine::CharacterValidation::EmailAddress,
        0, _emailPlaceholderLocalizedString.Get(), _enterEmailDescriptionLocalizedString.Get(), ConfirmButtonStyle::Green);
}

void FirebaseAuthenticationPopup::OnResetAddressEntered(InputPopupResponse response) {
    if (!response.wasSubmitted) return;
    if (!IsEmailAddress(response.text)) return ShowMessage(_invalidEmailFormatLocalizedString);
    // Auth is reached only past this test. To the player, a backend that isn't ready looks the
    // same as a mail that couldn't be sent.
    if (!IsInitialized()) return ShowMessage(_failedSendResetPasswordLocalizedString);
    GlobalCanvas::Instance->ShowLoadingWindow(_sendingLocalizedString.Get());
    FirebaseWrapper::Instance->Auth()->SendPasswordReset(
        response.text, {this, [this](const Engine::CloudResult<bool>& result) {
                            GlobalCanvas::Instance->HideLoadingWindow();
                            ShowMessage(result.IsDone() ? _sentPasswordResetLocalizedString : _failedSendResetPasswordLocalizedString);
                        }});
}

// --- keys and gamepad ---

void FirebaseAuthenticationPopup::OnFrame() {
    if (!HasInput()) return;
    // Cancelling goes back one level: from the form to the status panel, from there out of the
    // popup. It stands before the gamepad test, so it works without a pad too.
    if (GameInput::WasCancelled()) return _emailAndPasswordPanel->IsActive() ? CancelEmailAndPassword() : Close();
    // An empty list has to stop here. MoveSelection would clamp between 0 and -1, which std::clamp
    // doesn't allow, and ActivateSelected would read an element that isn't there.
    if (!GameInput::IsUsingGamepad() || _activeSelectables.empty()) return;
    Engine::Vector2 direction;
    // Unscaled time keeps the pause the same length when the game's time is slowed or stopped.
    if (Time::UnscaledNow() >= _navigationCooldown && GameInput::Instance->TryGetNavigationDirection(direction)) MoveSelection(direction);
    if (GameInput::WasSubmitted()) ActivateSelected();
}

// The buttons of the status panel stand from right to left. In the form two fields stand above two buttons.
void FirebaseAuthenticationPopup::MoveSelection(Engine::Vector2 direction) {
    int step = 0;
    // Left raises the index here: from 0, the rightmost button, a direction of X = -1 leads to 1.
    // In the form, up and down are looked at before left and right.
    if (!_emailAndPasswordPanel->IsActive()) step = direction.X < -0.5f ? 1 : direction.X > 0.5f ? -1 : 0;
    else if (std::abs(direction.Y) > 0.5f) step = direction.Y > 0 ? -1 : 1;
    else if (_selectedIndex >= 2 && direction.X != 0) step = direction.X > 0.5f ? 1 : -1;
    const int index = std::clamp(_selectedIndex + step, 0, static_cast<int>(_activeSelectables.size()) - 1);
    // At either end the clamp gives the old index back. With two entries, a step from 1 to 2
    // becomes 1 again, and neither the pause nor the highlight is touched.
    if (index == _selectedIndex) return;
    _selectedIndex = index;
    _navigationCooldown = Time::UnscaledNow() + NavigationPause;
    ShowSelection();
}

void FirebaseAuthenticationPopup::ActivateSelected() {
    // A copy of the reference, not a reference into the list: a click can replace
    // _activeSelectables on its way, as Authenticate does through ShowForm.
    const auto selected = _activeSelectables[static_cast<std::size_t>(_selectedIndex)];
    if (const auto button = Engine::RefCast<Engine::Button>(selected))
        ::Util::ExtensionMethods::InteractableExtensionMethods::Click(button);
    else if (const auto field = Engine::RefCast<Engine::TextField>(selected)) field->StartTyping();
}

void FirebaseAuthenticationPopup::ResetSelection() {
    _selectedIndex = 0;
    // The form's list is taken as it is. The status panel's list is reduced to what is shown, so
    // the index counts visible buttons: if just the second and third of four are active, they
    // become 0 and 1.
    if (_emailAndPasswordPanel->IsActive()) _activeSelectables = _emailPanelSelectables;
    else {
        _activeSelectables.clear();
        for (const auto& each : _statusPanelSelectables)
            if (each && each->Owner().IsActive()) _activeSelectables.push_back(each);
    }
    // Without a gamepad the selection is reset but not shown.
    if (GameInput::IsUsingGamepad()) ShowSelection();
}

void FirebaseAuthenticationPopup::ShowSelection() {
    // Goes through the whole list and not just the chosen entry, so the one that was left loses
    // its highlight in the same pass.
    for (int i = 0; const auto& each : _activeSelectables) Highlight::Show(&each->Owner(), i++ == _selectedIndex, SelectedScale);
}

}
