#pragma once
#include "engine/object/Component.h"
#include "engine/object/Callback.h"
#include "engine/routine/Tween.h"

#include <deque>
#include <string>
#include <vector>

class NotificationEntry;
namespace Battles {
class BattleController;
}

namespace UI {

enum class NotificationType {
    Normal = 0,
    DiscoveredArea,
    Rewards,
    MainQuestStarted,
    SideQuestStarted,
    MainQuestCompleted,
    SideQuestCompleted,
    DiscoveredSafeArea,
    HiddenQuestCompleted,
    NormalMerriweather,
    DungeonSideQuestStarted,
    DungeonSideQuestCompleted,
    EventQuestStarted,
    EventQuestCompleted,
};

// Which notice shows a kind of message.
struct NotificationEntryReference {
    NotificationType type = NotificationType::Normal;
    Engine::Ref<NotificationEntry> notificationEntry;
};

struct NotificationData {
    std::string text;
    NotificationType type = NotificationType::Normal;
    Engine::Callback<void()> onShownCallback;
};

// Shows short notices one after another, each for 3.8 seconds, unless a fight begins.
class NotificationsManager : public Engine::Component {
public:
    // With spam protection a notice that waits or is shown already isn't added again. The callback runs when the notice is shown.
    void AddNotification(const std::string& notification, NotificationType notificationType = NotificationType::Normal,
        bool spamProtection = true, Engine::Callback<void()> onShownCallback = {});

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void ShowNext();
    void ShowHead();
    void FinishHead();
    void Leave(Engine::Sequence& sequence);
    void MakeRoom(Engine::Ref<::Battles::BattleController> fight);

    std::vector<NotificationEntryReference> _notificationEntries;
    std::deque<NotificationData> _notifications;  // the first is on the screen while one runs
    bool _runningNotifications = false;
    Engine::Ref<NotificationEntry> _shown;

    REFLECTED
};

}
