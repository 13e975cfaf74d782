/*
 * Runs the online hub's life: start-up with the backend, its tabs, the player's name and the chat
 * rules. OnEnabled starts InitializeRoutine while isInitialized is false; the routine fetches the
 * online name, sends it with the character to get the start-up data, and ends in an error or in
 * fetching the messages of the current channel. ShowLoading, ShowError and ShowConversation share
 * three panels, each showing one and hiding the other two. User data, whether from start-up or a
 * later refresh, enters through ApplyStartupData, which also updates what depends on it.
 */
#include "game/ui/online/ChatView.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/backend/StartupData.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/input/GameInput.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/ui/online/BackendTasks.h"
#include "game/ui/online/ChatChannel.h"
#include "game/ui/online/PvpPanel.h"
#include "game/ui/online/SupporterBadge.h"
#include "game/ui/online/TitleManager.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

REFLECT(UI::Chat::ChatView, UI::Views::View)
    FIELD(tabs)
    FIELD(_pvpPanel)
    FIELD(_titleManager)
    FIELD(nameLabel)
    FIELD(editNameButton)
    FIELD(loadingLabel)
    FIELD(authError)
    FIELD(authErrorLabel)
    FIELD(authOK)
    FIELD(authOKText)
    FIELD(_initializingLocalizedString)
    FIELD(_initializingChatAndPvpLocalizedString)
    FIELD(_fetchingMessagesLocalizedString)
    FIELD(_chatDisabledLocalizedString)
    FIELD(_authFailedLocalizedString)
    FIELD(_chatRulesLocalizedString)
    FIELD(_nameLengthNotificationLocalizedString)
    FIELD(_updatingNameLocalizedString)
    FIELD(_failedUpdateNameSoftLocalizedString)
    FIELD(_failedUpdateNameHardLocalizedString)
    FIELD(_updateNameInputPlaceholderLocalizedString)
    FIELD(_updateNameInputMessageLocalizedString)
    FIELD(_globalChannelLocalizedString)
    FIELD(_noMessagesYetLocalizedString)
    FIELD(_couldNotReadMessagesLocalizedString)
    FIELD(_failedSendMessageLocalizedString)
    FIELD(channels)
    FIELD(channelDropdown)
    FIELD(inputField)
    FIELD(sendButton)
    FIELD(minimumTargetViewportWidth)
    FIELD(maximumTargetViewportWidth)
    FIELD(targetViewportWidth)
    FIELD(chatCanvas)
    FIELD(fullscreenSortingOrder)
    FIELD(normalSortingOrder)
    FIELD(previewRectTransform)
    FIELD(fullscreenButton)
    FIELD(fullscreenButtonImage)
    FIELD(maximizeSprite)
    FIELD(minimizeSprite)
    FIELD(closeButton)
    FIELD(dragEdge)
    FIELD(_page)
    OPERATION(Toggle)
    OPERATION(Close)
    OPERATION(ButtonForSubMenuPressed)
    OPERATION(EditNameButtonPressed)
    OPERATION(ChatRulesButtonPressed)
    OPERATION(OnRetryButtonClicked)
    OPERATION(InspectPlayer)
    OPERATION(SwapChannel)
    OPERATION(SendMessageInField)
    OPERATION(ToggleFullscreen)
    OPERATION(OnStartAdjustingTargetChatWidth)
    OPERATION(OnStopAdjustingTargetChatWidth)
END

namespace UI::Chat {

using ::Backend::FirebaseWrapper;
using ::Backend::StartupData;
using ::ControllerSupport::GameInput;
using ::Core::SaveManager;
using ::Core::Signals::Signals;
using ::UI::Tutorials::TutorialBase;
using ::UI::Tutorials::TutorialID;

static constexpr const char* ChatRulesShownKey = "$chatRulesShown";

// GlobalCanvas::Instance must exist by then, as it is used unchecked.
static ConfirmPopup& Popup() { return *GlobalCanvas::Instance->ConfirmPopup(); }
static void Notice(const std::string& text) { ConfirmPopup::ShowNotice(text, ConfirmPopupTextStyle::Merriweather); }

// --- its life ---

void ChatView::OnCreated() {
    View::OnCreated();
    _toggleFullscreenAction = GameInput::FindAction("Chat/Toggle Fullscreen");
    _rectTransform = Get<Engine::RectTransform>();
    targetViewportWidth = minimumTargetViewportWidth.GetValueUnclamped();
}

void ChatView::OnStarted() {
    View::OnStarted();
    // Filled once here and again after each change of area or language, so the list isn't left
    // with channels or names of the previous one.
    RefreshChatChannels();
    Signals::Get<::Core::Signals::OnPlayerAreaChanged>().AddListener(Engine::Bind<&ChatView::RefreshChatChannels>(this));
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&ChatView::OnLocaleChanged>(this));
}

void ChatView::OnLocaleChanged() {
    RefreshChatChannels();
    ShowWhetherItIsQuiet();
    // _state keeps the localized string and not its finished text, so it can be read again in the
    // new language. Both labels get it, whichever of them is showing.
    for (const auto& label : {loadingLabel, authErrorLabel}) label->SetText(_state.Get());
}

void ChatView::OnEnabled() {
    View::OnEnabled();
    _chatNavElement = ChatNavElement::NameLabel;
    _isDropdownOpen = false;
    // Clears at once what was highlighted before the hub was disabled; the call after it then
    // highlights the name if a gamepad is in use.
    ResetChatNavHighlights();
    UpdateChatNavHighlights();
    GameInput::OnDeviceChanged.Add(Engine::Bind<&ChatView::OnDeviceChanged>(this));
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().AddListener(Engine::Bind<&ChatView::OnBattlePhaseChanged>(this));
    if (!isInitialized) StartRoutine(InitializeRoutine());
    else AskAgainForDuels();
}

void ChatView::OnDisabled() {
    // A drag cut off by closing never reaches OnStopAdjustingTargetChatWidth, and its preview
    // would still be there the next time.
    previewRectTransform->Owner().SetActive(false);
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().RemoveListener(Engine::Bind<&ChatView::OnBattlePhaseChanged>(this));
    GameInput::OnDeviceChanged.Remove(Engine::Bind<&ChatView::OnDeviceChanged>(this));
    View::OnDisabled();
}

void ChatView::OnDeviceChanged(::ControllerSupport::InputDeviceType device) {
    if (device == ::ControllerSupport::InputDeviceType::Gamepad) LeaveIdleField();  // it waits for a keyboard's next line
    // The same open hub blocks the world for a gamepad but not for mouse and keys, so a change of
    // device can set or lift the block.
    UpdateWorldBlock();
    UpdateChatNavHighlights();
}

void ChatView::OnDestroyed() {
    UnsubscribeFromAllChannels();
    View::OnDestroyed();
}

void ChatView::OnFrame() {
    if (inputField && inputField->IsTyping()) CheckAndShowFirstTimeRules();  // upright he may write without ever having opened it
    HandleControllerInput();
}

// --- opening, closing, tabs ---

static Engine::Routine PressInNextFrame(Engine::Ref<ChatView> chat, Engine::Ref<Engine::Button> button) {
    co_await Engine::NextFrame();
    // Runs on the CoroutineManager and can therefore outlive the hub, so the hub is checked again
    // after the wait.
    if (chat) chat->ButtonForSubMenuPressed(button);
}

void ChatView::OpenTab(int tab) {
    Open();
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(PressInNextFrame(this, tabs.at(static_cast<std::size_t>(tab)).button));
}

int ChatView::GetOpenTabIndex() const {
    const auto open = std::find_if(tabs.begin(), tabs.end(), [](const auto& tab) { return tab.view->Owner().IsActive(); });
    // With no tab active it answers 0, the chat, so callers don't have to deal with a missing tab.
    return open == tabs.end() ? 0 : static_cast<int>(open - tabs.begin());
}

void ChatView::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) {
    // The new index has to be in place before AskAgainForDuels, which acts only on tab 1.
    _currentTabIndex = ShowTab(tabs, button);
    AskAgainForDuels();
    Signals::Get<::Core::Signals::OnChatViewTabChanged>().Dispatch();
}

// --- start-up ---

void ChatView::ShowLoading(const Engine::LocalizedString& text) {
    authOK->SetActive(false);
    authError->SetActive(false);
    _state = text;
    loadingLabel->SetText(text.Get());
    loadingLabel->Owner().SetActive(true);
}

void ChatView::ShowError(const Engine::LocalizedString& text) {
    authOK->SetActive(false);
    loadingLabel->Owner().SetActive(false);
    _state = text;
    authErrorLabel->SetText(text.Get());
    authError->SetActive(true);
    UpdateChatNavHighlights();
}

void ChatView::ShowConversation() {
    authError->SetActive(false);
    loadingLabel->Owner().SetActive(false);
    authOK->SetActive(true);
    UpdateChatNavHighlights();
}

void ChatView::AskAgainForDuels() {
    // Opening the duels without an answer counts as pressing retry, so he needn't press it
    // himself. The other tabs start nothing.
    if (_currentTabIndex == 1 && HasNoAnswer()) OnRetryButtonClicked();
}

void ChatView::OnRetryButtonClicked() {
    // Cleared at once and not only when the routine begins: if the hub closes during the new try,
    // the next OnEnabled starts over.
    isInitialized = false;
    // Signed out for good, he comes back as a guest: else no try would ever help.
    const auto backend = FirebaseWrapper::Instance;
    if (!backend || backend->AuthOK()) {
        StartRoutine(InitializeRoutine());
        return;
    }
    ShowLoading(_initializingLocalizedString);
    backend->SignInAnonymously({this, [this] {
                                    // The sign-in may be answered after the hub was closed.
                                    // Nothing is started then, as OnEnabled will do it when the
                                    // hub opens again.
                                    if (IsActiveAndEnabled()) StartRoutine(InitializeRoutine());
                                }});
}

// Ends with the hub's object: closed too early, it begins anew the next time.
Engine::Routine ChatView::InitializeRoutine() {
    // Needs at least one channel, since front has no meaning for an empty list.
    MakeCurrent(channels.front());
    ShowCurrentChannelInList();
    ShowLoading(_initializingLocalizedString);
    // The duels start up in their first frame, so that challenges reach him whatever he looks at.
    const auto duels = _pvpPanel ? Engine::Ref<Engine::Object>(&_pvpPanel->Owner()) : Engine::Ref<Engine::Object>();
    if (duels) duels->SetActive(true);
    co_await Engine::NextFrame();
    // After that one frame the duels stay active only if he is looking at their tab, which he may
    // have changed during the wait.
    if (duels) duels->SetActive(_currentTabIndex == 1);
    // An error ends the start-up as well. With isInitialized set, opening the hub again leaves the
    // message standing and doesn't repeat the whole start-up; a retry clears the flag.
    const auto finish = [this](const Engine::LocalizedString& error) {
        ShowError(error);
        isInitialized = true;
    };
    const auto settings = ::Backend::RemoteConfigManager::Instance;
    if (settings && !settings->IsChatEnabled()) co_return finish(_chatDisabledLocalizedString);
    const auto backend = FirebaseWrapper::Instance;
    if (!backend || !backend->AuthOK()) co_return finish(_authFailedLocalizedString);

    ShowLoading(_initializingChatAndPvpLocalizedString);
    const auto name = AskBackend<std::string>([&](auto done, auto failed) { backend->FetchPlayerOnlineName(done, failed); });
    co_await name;
    // The result may be read only after this check. A failed call isn't reported here but falls
    // through to the check of _userData below.
    if (WasAnswered(name)) {
        // Dropped before asking, so that data from an earlier try can't pass for the answer to
        // this one.
        _userData = nullptr;
        const std::string character = CharacterJson(name.Result());
        const auto data = AskBackend<StartupData>([&](auto done, auto failed) { backend->ClientInitChatAndPVP(character, done, failed); });
        co_await data;
        if (WasAnswered(data)) ApplyStartupData(data.Result());
    }
    // Catches a failed start-up call as well as an answer that came without user data, since
    // ApplyStartupData stores that as empty.
    if (!_userData) co_return finish(_authFailedLocalizedString);

    ShowLoading(_fetchingMessagesLocalizedString);
    co_await SubscribeToChannelAndFetchMessages(currentChannel);
    // Set only after the wait for the messages. Closed before that, the hub starts over instead of
    // keeping a half-loaded conversation.
    isInitialized = true;
}

void ChatView::ApplyStartupData(const StartupData& data) {
    _userData = data.UserData;
    _pvpSeasonData = data.PVPSeasonData;
    // The empty value has been stored on purpose of the check in InitializeRoutine; the labels
    // keep what they showed before.
    if (!_userData) return;
    // NoParse keeps tags in a player's name from being read as markup. The badge is joined on
    // outside of it.
    nameLabel->SetText(
        SupporterBadge(_userData->supporterStatus) + ::Util::ExtensionMethods::StringExtensions::NoParse(_userData->displayName));
    // The name can be changed once, so the button goes away as soon as the user data say that this
    // has happened.
    editNameButton->Owner().SetActive(!_userData->hasChangedUsername);
    channelDropdown->Owner().SetActive(true);
    if (_titleManager) _titleManager->Setup();
}

// Sends the player's character under his online name, replacing whatever name the character object
// came with.
std::string ChatView::CharacterJson(const std::string& name) const {
    auto character = ::Services::Instance->Player->GetOnlineCharacterDTO();
    character.Name = name;
    return character.ToJson();
}

Engine::Task<StartupData> ChatView::FetchNewStartupData() {
    const Engine::Ref<ChatView> hub = this;  // gone when the player has left the world
    const auto data = co_await AskBackend<StartupData>(
        [](auto done, auto failed) { FirebaseWrapper::Instance->GetUserDataAndPVPSeasonData(done, failed); });
    // With the hub gone only the applying is skipped; whoever asked still gets the data.
    if (hub) ApplyStartupData(data);
    co_return data;
}

Engine::Task<bool> ChatView::SendCurrentCharacterDataAsync() {
    const std::string character = CharacterJson(_userData ? _userData->displayName : "");
    co_return co_await AskBackend<bool>([&](auto done, auto failed) {
        // The backend's success callback carries no value, so true is supplied for the task. A
        // failure goes to failed, which means that false is never the answer here.
        FirebaseWrapper::Instance->SendCurrentCharacterData(character, {this, [done] { done(true); }}, failed);
    });
}

void ChatView::InspectPlayer() {
    const auto inspection = ::Services::Instance->UIManager()->InspectOnlineCharacter;
    if (inspection) inspection->OpenUserId(FirebaseWrapper::Instance->UserID(), true, false);
}

// --- his name ---

void ChatView::EditNameButtonPressed() {
    static constexpr int LongestName = 20;
    GlobalCanvas::Instance->InputPopup()->QueryInput({this,
                                                         [this](const InputPopupResponse& answer) {
                                                             // Leaving the popup without submitting changes
                                                             // nothing.
                                                             if (answer.wasSubmitted) ChangeName(answer.text);
                                                         }},
        Engine::CharacterValidation::Alphanumeric, LongestName, _updateNameInputPlaceholderLocalizedString.Get(),
        _updateNameInputMessageLocalizedString.Get());
}

void ChatView::ChangeName(const std::string& name) {
    // Checked before anything is sent: "Al" is refused with a notice, "Ann" goes through. The
    // upper limit of 20 was already given to the input popup.
    if (name.size() < 3) return Notice(_nameLengthNotificationLocalizedString.Get());
    // Stands there while the backend is working and has no button texts. The success callback has
    // to take it away itself; a failure shows a notice.
    Popup().QueryInput(_updatingNameLocalizedString.Get(), {}, "", "", ConfirmButtonStyle::Green, 0, ConfirmPopupTextStyle::Merriweather);
    FirebaseWrapper::Instance->ChangeDisplayName(name,
        {this,
            [this] {
                // Hidden right away, so that he can't start a second change while the new user
                // data are still being fetched.
                editNameButton->Owner().SetActive(false);
                Popup().ResetAndHide();
                // Brings the changed name into the label and into _userData, from where later
                // character data take it.
                FetchNewStartupData();
            }},
        {this, [this](::Backend::FailureType type, const std::string& text) {
             // A soft failure passes the backend's text into the message, a hard one shows a fixed
             // message.
             Notice(type == ::Backend::FailureType::Soft ? _failedUpdateNameSoftLocalizedString.Get(text)
                                                         : _failedUpdateNameHardLocalizedString.Get());
         }});
}

// --- the rules ---

void ChatView::CheckAndShowFirstTimeRules() {
    const auto saves = SaveManager::Instance;
    // Without a save there is no telling whether the rules were shown, and no place to note it, so
    // nothing is shown.
    if (!saves || !saves->SaveDataDTO) return;
    const auto& shown = TutorialBase::ShownTutorials;
    const bool isTutorialsOpening = std::find(shown.begin(), shown.end(), TutorialID::OnlineStep1) != shown.end();
    // This only puts the rules off. OnFrame asks again while he types and OpenProperViewport
    // whenever it lays out the hub in use with the chat tab open.
    if ((!saves->SaveDataDTO->hasOpenedChatView && isTutorialsOpening) || !TutorialBase::ShowingTutorials.empty()) return;
    bool wereShown = false;
    // A missing key, or one holding another type, leaves wereShown false, and the rules are shown.
    if (saves->IsValueOfType<bool>(ChatRulesShownKey)) saves->TryGetValue(ChatRulesShownKey, wereShown);
    if (!wereShown) ShowChatRules(true);
}

void ChatView::ShowChatRules(bool isFirstTime) {
    Popup().QueryInput(_chatRulesLocalizedString.Get(), {}, ConfirmPopup::OkLocalizedString().Get(), "", ConfirmButtonStyle::Green, 0,
        ConfirmPopupTextStyle::Merriweather);
    // Noted on showing and not on confirming. OnFrame asks in every frame in which he types, so
    // without the note the popup would be requested over and over.
    if (isFirstTime && SaveManager::Instance) SaveManager::Instance->SetValue(ChatRulesShownKey, true);
}

}
