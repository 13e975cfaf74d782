#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

#include <deque>
#include <string>
#include <vector>

class NotificationEntry;
namespace Battles {
class BattleController;
}
namespace Engine {
class RectTransform;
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

// Shows short notices one after another, each for 3.8 seconds, unless a fight begins. They keep clear of what is on the screen: in talks
// they go up to its edge, where nobody's face is, and in fights below the line that tells how it stands. Upright both leave no room at the
// edge, and lessons stand where notices do: there they lie over the chat's lower end. Time that a page covers them doesn't count: the one on
// the screen stays until it could be read, and the others wait.
class NotificationsManager : public Engine::Component {
public:
    // With spam protection a notice that waits or is shown already isn't added again. The callback runs when the notice is shown.
    void AddNotification(const std::string& notification, NotificationType notificationType = NotificationType::Normal,
        bool spamProtection = true, Engine::Callback<void()> onShownCallback = {});
    // For a window that comes at the very moment in which there is much to tell. Whenever it is open, and nothing lies over it, notices don't
    // wait: they stand above its frame and over its shade, or below it where that leaves no room or a lesson is there.
    static void StandBeside(const Engine::Ref<Engine::RectTransform>& frame);

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    void ShowNext();
    void ShowHead();
    bool IsCovered() const;
    Engine::Ref<Engine::RectTransform> OpenWindow() const;
    float HeightBeside(const Engine::RectTransform& frame) const;
    void FinishHead();
    void Leave(Engine::Sequence& sequence);
    void MakeRoom(Engine::Ref<::Battles::BattleController> fight);

    std::vector<NotificationEntryReference> _notificationEntries;
    float _heightInTalks = 0, _heightInFights = 0, _heightOverChat = 0;  // above their usual place
    int _orderOverWindows = 0;                                           // also over the chat
    int _inputPriority = 0;                                              // whoever has a higher one covers them
    std::vector<Engine::Ref<Engine::RectTransform>> _windows;
    std::deque<NotificationData> _notifications;  // the first is on the screen while one runs
    bool _runningNotifications = false;
    Engine::Ref<NotificationEntry> _shown;
    Engine::Tween _showing;

    REFLECTED
};

}
