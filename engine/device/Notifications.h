#pragma once
#include "engine/device/DeviceService.h"
#include "engine/object/DateTime.h"
#include "engine/object/Event.h"
#include "engine/routine/Task.h"

#include <map>
#include <optional>
#include <set>
#include <string>

namespace Engine {

class LocalNotifications;

struct Notification {
    int Id = 0;
    std::string Title, Text;
    int Badge = 0;  // the number on the game's icon
};

// Messages that the phone shows at a certain time, also when the game isn't running.
class Notifications : public DeviceService<Notifications, LocalNotifications> {
public:
    struct Channel {
        std::string Id, Name, Description;
    };

    virtual void Start(const Channel& channel) = 0;
    // Takes the place of a scheduled one with the same identifier. With an interval it comes again and again.
    virtual void Schedule(const Notification& notification, DateTime when, std::optional<TimeSpan> interval = {}) = 0;
    virtual void CancelScheduled(int id) = 0;
    virtual void RemoveDelivered(int id) = 0;
    virtual void CancelAllScheduled() = 0;
    virtual void RemoveAllDelivered() = 0;
    virtual void ClearBadge() = 0;
    // The system asks the player; the answer is his. Without permission nothing is ever shown.
    virtual Task<bool> RequestPermission() = 0;
    // The one whose tap opened the game, if one did.
    virtual Task<std::optional<int>> LastOpened() = 0;
    // One came while the game was running: its identifier.
    Event<int> Received;

    virtual void Update() {}  // once a frame
};

// Knows notifications only while the game runs.
class LocalNotifications final : public Notifications {
public:
    struct Entry {
        Engine::Notification Notification;
        DateTime When;  // UTC
        std::optional<TimeSpan> Interval;
    };

    void Start(const Channel& channel) override;
    void Schedule(const Notification& notification, DateTime when, std::optional<TimeSpan> interval) override;
    void CancelScheduled(int id) override { Scheduled.erase(id); }
    void RemoveDelivered(int id) override { Delivered.erase(id); }
    void CancelAllScheduled() override { Scheduled.clear(); }
    void RemoveAllDelivered() override { Delivered.clear(); }
    void ClearBadge() override { Badge = 0; }
    Task<bool> RequestPermission() override;
    Task<std::optional<int>> LastOpened() override;
    void Update() override;

    std::map<int, Entry> Scheduled;
    std::set<int> Delivered;
    int Badge = 0;
    // What a test pretends.
    bool IsPermitted = true;
    std::optional<int> OpenedBy;

private:
    DateTime _lastUpdate;
};

}
