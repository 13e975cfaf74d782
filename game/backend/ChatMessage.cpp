/*
 * Builds chat messages from changed documents of the store and prepares their texts for display.
 * The state isn't read from the document, so a message built here keeps the default, Approved.
 */
#include "game/backend/ChatMessage.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/ReplyReading.h"
#include "game/util/StringExtensions.h"

REFLECT(Backend::ChatMessage)
    FIELD(id)
    FIELD(message)
    FIELD(channel)
    FIELD(timestamp)
    FIELD(displayName)
    FIELD(uid)
    FIELD(title)
    FIELD(supporterStatus)
    FIELD(clientid)
END

namespace Backend {

using ::Util::ExtensionMethods::StringExtensions::NoParse;

Engine::Shared<ChatMessage> ChatMessage::FromDocument(const Engine::DocumentChange& document) {
    const DocumentFields fields(document);
    const auto chat = Engine::MakeShared<ChatMessage>();
    // The id is the document's own, not one of its fields.
    chat->id = document.Id;
    chat->message = fields.Text("message");
    chat->uid = fields.Text("uid");
    chat->displayName = fields.Text("displayName");
    chat->channel = fields.Text("channel");
    chat->timestamp = fields.Integer("timestamp");
    chat->supporterStatus = fields.OptionalInt32("supporterStatus");
    chat->title = fields.OptionalText("title");
    chat->clientid = fields.OptionalText("clientid");
    return chat;
}

// False as long as no FirebaseWrapper exists.
bool ChatMessage::SentByCurrentUser() const { return FirebaseWrapper::Instance && uid == FirebaseWrapper::Instance->UserID(); }
bool ChatMessage::HasPossibleTime() const {
    // In milliseconds this is about 7,922 years after 1970, so roughly the year 9892. Both bounds
    // count as possible.
    constexpr std::int64_t Latest = 250'000'000'000'000;  // the calendar ends soon after
    return timestamp >= 0 && timestamp <= Latest;
}
// Only the returned copy is changed; message keeps the text as it was sent.
std::string ChatMessage::GetSanitizedMessage() const { return NoParse(message); }
std::string ChatMessage::GetSanitizedDisplayName() const { return NoParse(displayName); }
std::string ChatMessage::ToString() const { return Engine::Format("{0} (#{1} at {2}): {3}", displayName, channel, timestamp, message); }

}
