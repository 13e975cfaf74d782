/*
 * Keeps the rows of one chat channel in order of time, up to MaxMessages. AddMessage filters a
 * message, lets an approved one replace its pending copy, makes room, and puts the new row at the
 * same place in the list and among the scene's children; KeepInPlace then corrects the scroll
 * position. Rows leave only through RemoveRow, which keeps list and scene in step.
 */
#include "game/ui/online/ChatChannel.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/ChatMessage.h"
#include "game/ui/online/ChatMessageEntry.h"

#include <algorithm>

REFLECT(UI::Chat::ChatChannel, Engine::Component)
    FIELD(_channel)
    FIELD(_areaID)
    FIELD(_channelColor)
    FIELD(_messagesParent)
    FIELD(_layoutGroup)
    FIELD(_scrollRect)
    FIELD(_messageTemplate)
END

namespace UI::Chat {

using ::Backend::ChatMessage;
using ::Backend::MessageState;

Engine::Ref<Engine::LinearLayoutGroup> ChatChannel::LayoutGroup() {
    if (!_layoutGroup) _layoutGroup = _messagesParent->Get<Engine::LinearLayoutGroup>();
    return _layoutGroup;
}

void ChatChannel::RemoveRow(std::size_t index) {
    _messages[index]->Owner().Destroy();
    _messages.erase(_messages.begin() + static_cast<std::ptrdiff_t>(index));
}

void ChatChannel::ClearMessages() {
    while (!_messages.empty()) RemoveRow(_messages.size() - 1);
}

// Searches from the newest and relies on the order of time: for a message of time 50 among 10, 40
// and 60, it stops at 40. Equal times don't end the search.
bool ChatChannel::HasMessage(const ChatMessage& message) const {
    for (auto row = _messages.rbegin(); row != _messages.rend(); ++row) {
        const ChatMessage& shown = *(*row)->ChatMessage();
        if (shown.id == message.id) return true;
        if (shown.timestamp < message.timestamp) return false;
    }
    return false;
}

void ChatChannel::RemoveMessageByClientId(const std::string& clientId) {
    if (clientId.empty()) return;  // old messages have none
    const auto row =
        std::find_if(_messages.rbegin(), _messages.rend(), [&](const auto& entry) { return entry->ChatMessage()->clientid == clientId; });
    // Turns the reverse position into an index: with 5 rows, the newest gives 5 - 0 - 1 = 4.
    if (row != _messages.rend()) RemoveRow(static_cast<std::size_t>(_messages.rend() - row - 1));
}

void ChatChannel::AddMessage(Engine::Shared<ChatMessage> message) {
    if (!message->HasPossibleTime() || ::Backend::BlockedPlayersManager::IsPlayerBlocked(message->uid)) return;
    if (message->state == MessageState::Approved) {
        if (HasMessage(*message)) return;
        if (message->SentByCurrentUser()) RemoveMessageByClientId(message->clientid);
    }
    // Comes after the pending copy is gone, so that replacing an own message in a full channel
    // doesn't cost the oldest row.
    if (GetMessageCount() == MaxMessages) RemoveRow(0);

    const auto row = Engine::Instantiate(_messageTemplate, &_messagesParent->Owner());
    const auto entry = row->Get<ChatMessageEntry>();
    entry->SetChatMessage(message, _channelColor);
    const auto next = std::find_if(_messages.begin(), _messages.end(), [&](const auto& other) { return other->CompareTo(*entry) > 0; });
    // Has to happen before the insertion, which makes the iterator invalid. Without a later row,
    // the new one stays last.
    if (next != _messages.end()) row->SetSiblingIndex((*next)->Owner().SiblingIndex());
    _messages.insert(next, entry);
    KeepInPlace(*Engine::RectTransform::Of(*row));
}

// Whoever reads older messages isn't pushed away from them by a new one.
void ChatChannel::KeepInPlace(Engine::RectTransform& newRow) {
    const float window = _scrollRect->Viewport() ? _scrollRect->Viewport()->Height() : 0;
    if (_messagesParent->Height() <= window || _scrollRect->VerticalPosition() <= 0.001f) return;
    // The new row's height is needed below, and the layout has to be up to date for that. A row of
    // 40 with a spacing of 8 shifts the content by 48.
    Engine::Layout::RebuildNow(*_messagesParent);
    _scrollRect->SetContentOffset(_scrollRect->ContentOffset() - Engine::Vector2{0, newRow.Height() + LayoutGroup()->Spacing()});
    _scrollRect->SetVerticalPosition(std::clamp(_scrollRect->VerticalPosition(), 0.0f, 1.0f));
}

}
