#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "engine/ui/PointerEvent.h"

namespace Backend {
struct ChatMessage;
}
namespace Engine {
class UiText;
}

namespace UI::Chat {

// One message of a channel. A tap on its sender's name shows that player.
class ChatMessageEntry : public Engine::Component, public Engine::PointerClickHandler {
public:
    void SetChatMessage(Engine::Shared<::Backend::ChatMessage> message, const Engine::Color& channelColor);
    // Below 0 when it is older than the other one.
    int CompareTo(const ChatMessageEntry& other) const;
    const Engine::Shared<::Backend::ChatMessage>& ChatMessage() const { return _message; }

    void OnPointerClick(const Engine::PointerEvent& event) override;

private:
    Engine::Ref<Engine::UiText> _text, _timestampText;
    Engine::Color _senderColor;  // of the player's own messages

    Engine::Shared<::Backend::ChatMessage> _message;

    REFLECTED
};

}
