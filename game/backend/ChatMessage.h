#pragma once
#include "engine/object/Shared.h"
#include "game/backend/MessageState.h"

#include <cstdint>
#include <string>

namespace Engine {
struct DocumentChange;
}

namespace Backend {

// One message of a chat channel.
struct ChatMessage {
    // Raises an error when a needed field is missing or of another type.
    static Engine::Shared<ChatMessage> FromDocument(const Engine::DocumentChange& document);

    bool SentByCurrentUser() const;
    bool HasPossibleTime() const;  // others may write anything there
    // As labels may show them: players can't style or link their texts.
    std::string GetSanitizedMessage() const;
    std::string GetSanitizedDisplayName() const;
    std::string ToString() const;

    std::string id, message, channel;
    std::int64_t timestamp = 0;    // Unix milliseconds, by the server's clock; on a pending copy by the device's
    std::string displayName, uid;  // the sender's
    std::string title;             // his active one, if he has any
    int supporterStatus = 0;
    std::string clientid;  // made by the sender for each message, to know the server's copy by
    MessageState state = MessageState::Approved;
};

}
