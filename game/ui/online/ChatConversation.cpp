// Channels and messages.
#include "engine/object/Application.h"
#include "engine/object/Guid.h"
#include "engine/text/Culture.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "game/backend/ChatMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/UserData.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/Player.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/online/BackendTasks.h"
#include "game/ui/online/ChatChannel.h"
#include "game/ui/online/ChatView.h"
#include "game/util/StringExtensions.h"
#include "game/world/areas/Area.h"
#include "game/world/areas/AreaID.h"

#include <algorithm>

namespace UI::Chat {

using ::Backend::ChatMessage;
using ::Backend::FirebaseWrapper;
using Engine::Culture;
using ::Util::ExtensionMethods::StringExtensions::AddColorTag;

static constexpr const char* LanguageOption = "language";  // its channel's own id follows the language

static bool IsSameId(const std::string& one, const std::string& other) {
    return Culture::Invariant().ToLower(one) == Culture::Invariant().ToLower(other);
}

// "German (Germany)" is a country's language: all of its speakers meet.
static std::string WithoutCountry(std::string language) {
    language.resize(std::min(language.find('('), language.size()));
    while (!language.empty() && language.back() == ' ') language.pop_back();
    return language;
}

// Each entry of the list says which channel it means.
static std::string Option(const std::string& id, const std::string& name, const ChatChannel& channel) {
    return AddColorTag("<link=\"" + id + "\">" + name, channel.ChannelColor());
}

std::string ChatView::ChannelIdOfOption(int option) const {
    static constexpr std::string_view Link = "<link=\"";
    const auto& options = channelDropdown->Options();
    if (option < 0 || option >= static_cast<int>(options.size())) return "";
    const std::string& text = options[static_cast<std::size_t>(option)];
    const std::size_t start = text.find(Link) + Link.size();
    return text.substr(start, text.find("\">", start) - start);
}

void ChatView::RefreshChatChannels() {
    const auto player = ::Character::Player::Current();
    const auto isThere = [&](const ChatChannel& channel) {
        return player &&
            std::find(player->CurrentAreas.begin(), player->CurrentAreas.end(), channel.AreaID()) != player->CurrentAreas.end();
    };
    std::vector<std::string> options{Option(channels.front()->Channel(), _globalChannelLocalizedString.Get(), *channels.front())};
    for (const auto& channel : channels) {
        if (channel->AreaID() == ::World::AreaID::None || !isThere(*channel)) continue;
        if (const auto area = ::World::Area::GetArea(channel->AreaID()))
            options.push_back(Option(channel->Channel(), area->Name(), *channel));
    }
    const bool hasAreaChannel = options.size() > 1;

    const auto& own = channels.back();
    const std::string oldId = own->Channel();
    const Engine::Locale& locale = Engine::Localization::SelectedLocale();
    const bool hasLanguageChannel = locale.Code != "en";
    if (hasLanguageChannel) {
        own->SetChannel(Culture::Invariant().ToLower(WithoutCountry(locale.GetCulture().EnglishName())));
        options.push_back(Option(LanguageOption, WithoutCountry(locale.GetCulture().NativeName()), *own));
    }
    channelDropdown->SetOptions(std::move(options));
    const bool isNewLanguage = own->Channel() != oldId;
    if (isNewLanguage) own->ClearMessages();

    if (currentChannel == own && (isNewLanguage || !hasLanguageChannel)) {
        UnsubscribeFromChannel(oldId);
        SwapChannel(0);
    } else if (currentChannel && currentChannel->AreaID() != ::World::AreaID::None && !isThere(*currentChannel))
        SwapChannel(hasAreaChannel ? 1 : 0);
    ShowCurrentChannelInList();
}

void ChatView::ShowCurrentChannelInList() {
    if (!currentChannel) return;
    const std::string id = currentChannel == channels.back() ? LanguageOption : currentChannel->Channel();
    for (int option = 0; option < static_cast<int>(channelDropdown->Options().size()); ++option)
        if (IsSameId(ChannelIdOfOption(option), id)) return channelDropdown->SetValueWithoutEvent(option);
}

// Only the channel that is shown is listened to.
void ChatView::MakeCurrent(const Engine::Ref<ChatChannel>& channel) {
    if (currentChannel) {
        currentChannel->Owner().SetActive(false);
        UnsubscribeFromChannel(currentChannel->Channel());
    }
    currentChannel = channel;
    currentChannel->Owner().SetActive(true);
}

void ChatView::SwapChannel(int option) {
    const std::string id = ChannelIdOfOption(option);
    const auto found = id == LanguageOption
        ? channels.end() - 1
        : std::find_if(channels.begin(), channels.end(), [&](const auto& channel) { return IsSameId(channel->Channel(), id); });
    if (found == channels.end() || *found == currentChannel) return;
    MakeCurrent(*found);
    ShowLoading(_fetchingMessagesLocalizedString);
    SubscribeToChannelAndFetchMessages(currentChannel);
}

Engine::Task<> ChatView::SubscribeToChannelAndFetchMessages(Engine::Ref<ChatChannel> channel) {
    using Messages = std::vector<Engine::Shared<ChatMessage>>;
    const std::string id = channel->Channel();
    const int question = ++_lastQuestion;
    SubscribeToChannel(id);  // first, so that nothing is lost that is said meanwhile
    const auto messages =
        AskBackend<Messages>([&](auto done, auto failed) { FirebaseWrapper::Instance->FetchRecentMessages(id, done, failed); });
    co_await messages.GetWait();
    if (!channel) co_return;  // he has left the world
    // Or gone on to another channel, and perhaps come back: then only the last answer counts.
    const bool isCurrent = channel == currentChannel && question == _lastQuestion;
    if (!WasAnswered(messages)) {
        if (!isCurrent) co_return;
        UnsubscribeFromChannel(id);
        ShowError(_couldNotReadMessagesLocalizedString);
        co_return;
    }
    for (const auto& message : messages.Result()) AddMessageToAppropriateChannel(message);
    if (!isCurrent) co_return;
    ShowConversation();
    ShowWhetherItIsQuiet();
}

void ChatView::ShowWhetherItIsQuiet() {
    authOKText->SetText(currentChannel && currentChannel->GetMessageCount() == 0 ? _noMessagesYetLocalizedString.Get() : "");
}

void ChatView::SubscribeToChannel(const std::string& id) {
    if (channelSubscriptions.contains(id)) return;
    channelSubscriptions[id] = FirebaseWrapper::Instance->SubscribeToMessages(id, {this, &ChatView::AddMessageToAppropriateChannel});
}

void ChatView::UnsubscribeFromChannel(const std::string& id) {
    const auto subscription = channelSubscriptions.find(id);
    if (subscription == channelSubscriptions.end()) return;
    subscription->second.Stop();
    channelSubscriptions.erase(subscription);
}

void ChatView::UnsubscribeFromAllChannels() {
    for (auto& [id, subscription] : channelSubscriptions) subscription.Stop();
    channelSubscriptions.clear();
}

void ChatView::AddMessageToAppropriateChannel(Engine::Shared<ChatMessage> message) {
    const auto channel =
        std::find_if(channels.begin(), channels.end(), [&](const auto& one) { return one->Channel() == message->channel; });
    if (channel == channels.end()) return;
    (*channel)->AddMessage(message);
    if (*channel == currentChannel) ShowWhetherItIsQuiet();
}

void ChatView::RemovePendingMessage(const std::string& clientId) {
    for (const auto& channel : channels) channel->RemoveMessageByClientId(clientId);
}

void ChatView::SendMessageInField() {
    // At a desk the next line follows at once: its letters would be keys of the world. Return in the empty field ends it.
    // Return is a keyboard's, also when he came to the field with a gamepad.
    const bool hasKeyboard = Engine::TextField::TypedInThisFrame() == inputField || !ControllerSupport::GameInput::IsUsingGamepad();
    const std::string line = inputField->Text();
    const bool goesOn = !Engine::Application::IsMobile() && hasKeyboard && !line.empty();
    inputField->SetText("");
    SendChatMessage(line);
    if (goesOn) inputField->StartTyping();
}

// What came back is no line that he is in the middle of.
bool ChatView::IsWriting() const { return !inputField->Text().empty() && inputField->Text() != _unsentText; }

// Nobody has read it: he can send it again, behind what came back before. What he writes meanwhile stays as it is.
void ChatView::GiveBack(const std::string& line) {
    if (IsWriting()) return;
    const std::string waiting = inputField->Text();
    inputField->SetText(waiting.empty() ? line : waiting + " " + line);
    _unsentText = inputField->Text();  // as much as fits
}

// A field that waits for the next line would take the keys of what comes meanwhile. Whoever is in the middle of one ends it first.
void ChatView::LeaveIdleField() {
    if (!IsWriting()) inputField->StopTyping();
}

// A fight is announced seconds before its first turn: a line may have been sent in between.
void ChatView::OnBattlePhaseChanged(Engine::Ref<::Battles::BattleController> fight, ::Battles::BattlePhase phase) {
    using enum ::Battles::BattlePhase;
    if (phase == Setup || (phase == TurnStart && fight->TurnManager()->CurrentTurn <= 1)) LeaveIdleField();
}

// It is shown at once; the server's copy takes its place later.
void ChatView::SendChatMessage(const std::string& text) {
    if (Engine::IsBlank(text) || !_userData) return;
    const auto message = Engine::MakeShared<ChatMessage>();
    message->message = text;
    message->channel = currentChannel->Channel();
    message->timestamp = FirebaseWrapper::GetCurrentUnixTimestampMillis();
    message->displayName = _userData->displayName;
    message->uid = FirebaseWrapper::Instance->UserID();
    message->clientid = Engine::Guid::New().ToText();
    message->state = ::Backend::MessageState::Pending;
    AddMessageToAppropriateChannel(message);
    FirebaseWrapper::Instance->SendChatMessage(
        *message, {}, {this, [this, text, id = message->clientid](::Backend::FailureType type, const std::string& error) {
                           RemovePendingMessage(id);
                           if (type != ::Backend::FailureType::Soft) return GiveBack(text);
                           LeaveIdleField();
                           GiveBack(text);
                           ConfirmPopup::ShowNotice(_failedSendMessageLocalizedString.Get(error), ConfirmPopupTextStyle::Merriweather);
                       }});
}

}
