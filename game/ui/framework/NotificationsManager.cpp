#include "game/ui/framework/NotificationsManager.h"

#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/presentation/NotificationEntry.h"

REFLECT_ENUM(UI::NotificationType, Normal, DiscoveredArea, Rewards, MainQuestStarted, SideQuestStarted, MainQuestCompleted,
    SideQuestCompleted, DiscoveredSafeArea, HiddenQuestCompleted, NormalMerriweather, DungeonSideQuestStarted, DungeonSideQuestCompleted,
    EventQuestStarted, EventQuestCompleted)
REFLECT(UI::NotificationEntryReference)
    FIELD(type)
    FIELD(notificationEntry)
END
REFLECT(UI::NotificationsManager, Engine::Component)
    FIELD(_notificationEntries)
END

namespace UI {

static constexpr float FadeTime = 0.4f, StayTime = 3;

void NotificationsManager::AddNotification(
    const std::string& notification, NotificationType notificationType, bool spamProtection, Engine::Callback<void()> onShownCallback) {
    const auto isSame = [&](const NotificationData& data) { return data.type == notificationType && data.text == notification; };
    if (spamProtection && std::any_of(_notifications.begin(), _notifications.end(), isSame)) return;
    _notifications.push_back({notification, notificationType, std::move(onShownCallback)});
    ShowNext();
}

void NotificationsManager::ShowNext() {
    if (_runningNotifications || _notifications.empty()) return;
    _runningNotifications = true;
    try {
        ShowHead();
    } catch (...) {
        // One bad notice must not silence all that wait behind it.
        _notifications.pop_front();
        _runningNotifications = false;
        Engine::Guard([this] { ShowNext(); }, [] { return std::string("the next notice"); });
        throw;
    }
}

void NotificationsManager::ShowHead() {
    const NotificationData data = _notifications.front();
    const auto reference =
        std::find_if(_notificationEntries.begin(), _notificationEntries.end(), [&](const auto& entry) { return entry.type == data.type; });
    if (reference == _notificationEntries.end()) throw Engine::OutOfRangeError("notificationType");
    const auto entry = reference->notificationEntry;
    entry->titleText->SetText(data.text);
    data.onShownCallback();
    if (data.type == NotificationType::Rewards) ::Audio::SoundEventReferences::PlaySound("Toast");
    const auto group = entry->canvasGroup;
    group->SetAlpha(0);
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*group, 1, FadeTime));
    sequence.AppendInterval(StayTime);
    sequence.Append(Engine::FadeTo(*group, 0, FadeTime));
    sequence.OnComplete({this, [this, entry] {
                             FinishHead();
                             entry->Owner().SetActive(false);
                             ShowNext();
                         }});
    sequence.SetLink(&entry->Owner());
    entry->Owner().SetActive(true);
}

void NotificationsManager::FinishHead() {
    _notifications.pop_front();
    _runningNotifications = false;
}

}
