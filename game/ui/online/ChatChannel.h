#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "engine/scene/Template.h"

#include <string>
#include <vector>

namespace Backend {
struct ChatMessage;
}
namespace Engine {
class LinearLayoutGroup;
class RectTransform;
class ScrollView;
}
namespace World {
enum class AreaID;
}

namespace UI::Chat {

class ChatMessageEntry;

// The messages of one channel, the newest at the bottom.
class ChatChannel : public Engine::Component {
public:
    static constexpr int MaxMessages = 100;

    const std::string& Channel() const { return _channel; }
    void SetChannel(std::string channel) { _channel = std::move(channel); }
    // Whoever stands there can talk here; None for a channel without a place.
    ::World::AreaID AreaID() const { return _areaID; }
    const Engine::Color& ChannelColor() const { return _channelColor; }
    Engine::Ref<Engine::LinearLayoutGroup> LayoutGroup();
    const std::vector<Engine::Ref<ChatMessageEntry>>& Messages() const { return _messages; }
    int GetMessageCount() const { return static_cast<int>(_messages.size()); }

    // Messages of blocked players, and those that are here already, are dropped. The server's copy of an own message takes the
    // place of the pending one.
    void AddMessage(Engine::Shared<::Backend::ChatMessage> message);
    bool HasMessage(const ::Backend::ChatMessage& message) const;
    void RemoveMessageByClientId(const std::string& clientId);
    void ClearMessages();

private:
    void RemoveRow(std::size_t index);
    void KeepInPlace(Engine::RectTransform& newRow);

    std::string _channel;
    ::World::AreaID _areaID{};
    Engine::Color _channelColor;
    Engine::Ref<Engine::RectTransform> _messagesParent;
    Engine::Ref<Engine::LinearLayoutGroup> _layoutGroup;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    Engine::Asset<Engine::Template> _messageTemplate;

    std::vector<Engine::Ref<ChatMessageEntry>> _messages;  // the oldest first

    REFLECTED
};

}
