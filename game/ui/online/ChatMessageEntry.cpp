/*
 * Fills one row of the chat with a message and opens the sender's profile when the name is tapped.
 * SetChatMessage keeps the message and writes the sender's uid into a link tag around the name;
 * OnPointerClick later reads that uid back from the text under the pointer. Comparing and clicking
 * both use the kept message, so SetChatMessage has to come first.
 */
#include "game/ui/online/ChatMessageEntry.h"

#include "engine/object/DateTime.h"
#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/ui/UiText.h"
#include "game/backend/ChatMessage.h"
#include "game/core/HelperMethods.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/ui/online/SupporterBadge.h"
#include "game/ui/online/TitleManager.h"
#include "game/util/StringExtensions.h"

REFLECT(UI::Chat::ChatMessageEntry, Engine::Component)
    FIELD(_text)
    FIELD(_timestampText)
    FIELD(_senderColor)
END

namespace UI::Chat {

using ::Util::ExtensionMethods::StringExtensions::AddColorTag;

void ChatMessageEntry::SetChatMessage(Engine::Shared<::Backend::ChatMessage> message, const Engine::Color& channelColor) {
    _message = message;
    const bool isOwn = message->SentByCurrentUser();
    const std::string title =
        message->title.empty() ? "" : ::Util::HelperMethods::FormatTitleForDisplay(TitleManager::ShownTitle(message->title));
    const std::string sender = title + "<b><u><link=\"" + message->uid + "\">" + message->GetSanitizedDisplayName() + "</link></u></b>:";
    const std::string text = " " + message->GetSanitizedMessage();
    // The player's own line is colored whole, name and text. In the lines of others only the name
    // takes the channel's color.
    _text->SetText(SupporterBadge(message->supporterStatus, true) +
        (isOwn ? AddColorTag(sender + text, _senderColor) : AddColorTag(sender, channelColor) + text));
    _timestampText->SetText(Engine::FormatHoursAndMinutes(Engine::DateTime::FromUnixMilliseconds(message->timestamp).ToLocal()));
}

int ChatMessageEntry::CompareTo(const ChatMessageEntry& other) const {
    return _message->timestamp < other._message->timestamp ? -1 : _message->timestamp > other._message->timestamp ? 1 : 0;
}

void ChatMessageEntry::OnPointerClick(const Engine::PointerEvent& event) {
    const auto interface = ::UIManager::Current();
    const auto player = _text->LinkAtScreenPoint(event.Position);
    // A tap beside the name finds no link, so there is no uid to open and nothing happens.
    if (player && interface && interface->InspectOnlineCharacter)
        interface->InspectOnlineCharacter->OpenUserId(*player, _message->SentByCurrentUser(), true);
}

}
