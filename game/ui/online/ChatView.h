#pragma once
#include "engine/cloud/Cloud.h"
#include "engine/object/Asset.h"
#include "engine/routine/Task.h"
#include "engine/text/Localization.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/framework/View.h"
#include "game/util/MinMaxFloatByAspectRatio.h"

#include <map>

namespace Backend {
class PVPSeasonData;
struct ChatMessage;
struct StartupData;
struct UserData;
}
namespace Battles {
class BattleController;
enum class BattlePhase;
}
namespace ControllerSupport {
enum class InputDeviceType;
}
namespace Engine {
class Canvas;
class Dropdown;
class InputAction;
class RectTransform;
class Sprite;
class TextField;
}

namespace UI {
class PvpPanel;
}

namespace UI::Chat {

class ChatChannel;
class TitleManager;

// Where players meet. It stands beside the world, which makes room for it, and holds who the player is to others. Its first tab
// is the chat.
class ChatView : public Views::View {
public:
    void Open() override;
    void Close() override;
    void Toggle();
    // Whether keys and pad are for it. Upright it is always open: there they are the world's until he asks for the chat.
    bool IsInUse() const { return IsOpen() && (_isInUse || _isFullscreen); }
    bool IsFullscreen() const { return _isFullscreen; }
    // Upright he always sees it, so there the question is whether he uses it.
    bool CanBeClosed() const;
    // Also from afar: the tab is chosen one frame after the hub has opened.
    void OpenTab(int tab);
    int GetOpenTabIndex() const;
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);

    // --- who he is online; none until the server has told ---
    const Engine::Shared<::Backend::UserData>& UserData() const { return _userData; }
    const Engine::Shared<::Backend::PVPSeasonData>& PvpSeasonData() const { return _pvpSeasonData; }
    // Asks for both anew. A failure leaves the old ones.
    Engine::Task<::Backend::StartupData> FetchNewStartupData();
    // Shows the server the character as it is now.
    Engine::Task<bool> SendCurrentCharacterDataAsync();
    void EditNameButtonPressed();
    void ChatRulesButtonPressed() { ShowChatRules(false); }
    void OnRetryButtonClicked();
    // The duels wait for the same answer.
    bool HasNoAnswer() const { return _state == _authFailedLocalizedString; }
    void InspectPlayer();
    Engine::Ref<::UI::PvpPanel> PvpPanel() const { return _pvpPanel; }

    // --- the chat (ChatConversation.cpp) ---
    // The channels that he can choose from, by where he is and what he speaks.
    void RefreshChatChannels();
    void SwapChannel(int option);
    // The text in the field, which is empty afterwards.
    void SendMessageInField();
    void SendChatMessage(const std::string& text);
    Engine::Ref<ChatChannel> CurrentChannel() const { return currentChannel; }

    // --- its place on the screen (ChatPlacement.cpp) ---
    // Where it belongs on this screen: over all of it, above the world, or beside it.
    void OpenProperViewport();
    // Beside the world, with this share of its width: 1 open, 0 closed.
    void SetViewportWidthPercent(float percent);
    // The phone was turned. Upright, it is always there.
    void UpdateOrientation();
    void ToggleFullscreen();
    // A finger on its edge makes it wider or narrower.
    void OnStartAdjustingTargetChatWidth();
    void OnStopAdjustingTargetChatWidth();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    bool ClaimsInput() const override { return View::ClaimsInput() && IsInUse(); }

private:
    enum class ChatNavElement { NameLabel, EditNameButton, Dropdown, InputField, SendButton };

    Engine::Routine InitializeRoutine();
    // They have no button for it: whoever turns to them asks again.
    void AskAgainForDuels();
    void ShowLoading(const Engine::LocalizedString& text);
    void ShowError(const Engine::LocalizedString& text);
    void ShowConversation();
    void OnLocaleChanged();
    void ApplyStartupData(const ::Backend::StartupData& data);
    std::string CharacterJson(const std::string& name) const;
    void ChangeName(const std::string& name);
    void CheckAndShowFirstTimeRules();
    void ShowChatRules(bool isFirstTime);

    void MakeCurrent(const Engine::Ref<ChatChannel>& channel);
    void ShowCurrentChannelInList();
    std::string ChannelIdOfOption(int option) const;
    Engine::Task<> SubscribeToChannelAndFetchMessages(Engine::Ref<ChatChannel> channel);
    void SubscribeToChannel(const std::string& id);
    void UnsubscribeFromChannel(const std::string& id);
    void UnsubscribeFromAllChannels();
    void AddMessageToAppropriateChannel(Engine::Shared<::Backend::ChatMessage> message);
    void ShowWhetherItIsQuiet();
    void RemovePendingMessage(const std::string& clientId);
    bool IsWriting() const;
    void GiveBack(const std::string& line);
    void LeaveIdleField();
    void OnBattlePhaseChanged(Engine::Ref<::Battles::BattleController> fight, ::Battles::BattlePhase phase);

    void SetInUse(bool isInUse);
    void UpdateWorldBlock();
    float ClampedWidth() const;
    void OpenFullscreenViewport();
    void OpenPortraitViewport();
    void Occupy(Engine::Vector2 anchorMin, Engine::Vector2 anchorMax, float share);
    void KeepClearOfNotches();
    Engine::Routine AdjustWidthRoutine();

    void HandleControllerInput();
    void SwitchToTab(int index);
    void NavigateChat();
    void NavigateChannelList();
    void UseSelectedControl();
    Engine::Ref<Engine::Object> ControlOf(ChatNavElement element) const;
    void OnDeviceChanged(::ControllerSupport::InputDeviceType device);
    void UpdateChatNavHighlights();
    void ResetChatNavHighlights();
    void OpenDropdownWithController();
    Engine::Routine HighlightOnceShown(int item);
    void HighlightDropdownItem(int index);

    std::vector<ButtonAndViewConnection> tabs;
    Engine::Ref<::UI::PvpPanel> _pvpPanel;
    Engine::Ref<TitleManager> _titleManager;
    Engine::Ref<Engine::UiText> nameLabel, loadingLabel, authErrorLabel, authOKText;
    Engine::Ref<Engine::Button> editNameButton, sendButton, fullscreenButton, closeButton;
    Engine::Ref<Engine::Object> authError, authOK, dragEdge;
    Engine::LocalizedString _initializingLocalizedString, _initializingChatAndPvpLocalizedString, _fetchingMessagesLocalizedString,
        _chatDisabledLocalizedString, _authFailedLocalizedString, _chatRulesLocalizedString, _nameLengthNotificationLocalizedString,
        _updatingNameLocalizedString, _failedUpdateNameSoftLocalizedString, _failedUpdateNameHardLocalizedString,
        _updateNameInputPlaceholderLocalizedString, _updateNameInputMessageLocalizedString, _globalChannelLocalizedString,
        _noMessagesYetLocalizedString, _couldNotReadMessagesLocalizedString, _failedSendMessageLocalizedString;
    std::vector<Engine::Ref<ChatChannel>> channels;  // the first is everybody's, the last that of his language
    Engine::Ref<Engine::Dropdown> channelDropdown;
    Engine::Ref<Engine::TextField> inputField;

    ::Util::MinMaxFloatByAspectRatio minimumTargetViewportWidth{{4, 3}, 0.25f, {21.9f, 9}, 0.15f};
    float maximumTargetViewportWidth = 0.5f, targetViewportWidth = 0.3f;  // shares of the screen
    Engine::Ref<Engine::Canvas> chatCanvas;
    int fullscreenSortingOrder = 1, normalSortingOrder = 3;
    Engine::Ref<Engine::RectTransform> previewRectTransform, _page;
    Engine::Ref<Engine::Image> fullscreenButtonImage;
    Engine::Asset<Engine::Sprite> maximizeSprite, minimizeSprite;

    Engine::Shared<::Backend::UserData> _userData;
    Engine::Shared<::Backend::PVPSeasonData> _pvpSeasonData;
    bool isInitialized = false;
    Engine::LocalizedString _state;  // what he waits for, or what went wrong
    int _currentTabIndex = 0;
    ::Util::InputBlocking::Scope _worldBlock;

    Engine::Ref<ChatChannel> currentChannel;
    std::map<std::string, Engine::QueryRegistration> channelSubscriptions;
    int _lastQuestion = 0;    // for a channel's messages
    std::string _unsentText;  // which came back into the field

    bool _isFullscreen = false, _isInUse = false;
    Engine::Ref<Engine::RectTransform> _rectTransform;
    Engine::RoutineHandle _adjustWidthRoutine;
    Engine::Shared<Engine::InputAction> _toggleFullscreenAction;

    ChatNavElement _chatNavElement = ChatNavElement::NameLabel;
    double _chatNavCooldown = 0;
    bool _isDropdownOpen = false;
    int _dropdownSelectedIndex = 0;

    REFLECTED
};

}
