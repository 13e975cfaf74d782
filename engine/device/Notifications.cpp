/*
 * Plays the phone's notifications while the game runs. Schedule stores entries by identifier, and
 * Update, called once a frame, delivers those that are due and tells listeners. The permission and
 * the notification that opened the game are whatever a test has set.
 */
#include "engine/device/Notifications.h"

#include "engine/device/ServiceLog.h"
#include "engine/object/Format.h"

#include <vector>

namespace Engine {

void LocalNotifications::Start(const Channel& channel) {
    ServiceLog::Write(Format("notification channel \"{0}\" \"{1}\" \"{2}\"", channel.Id, channel.Name, channel.Description));
}

void LocalNotifications::Schedule(const Notification& notification, DateTime when, std::optional<TimeSpan> interval) {
    ServiceLog::Write(Format("notification {0} \"{1}\" \"{2}\"", notification.Id, notification.Title, notification.Text));
    // Kept in UTC because Update compares it with UtcNow.
    Scheduled[notification.Id] = {notification, when.ToUtc(), interval};
}

Task<bool> LocalNotifications::RequestPermission() {
    ServiceLog::Write("notification permission request");
    co_await NextFrame();
    co_return IsPermitted;
}

Task<std::optional<int>> LocalNotifications::LastOpened() {
    co_await NextFrame();
    co_return OpenedBy;
}

void LocalNotifications::Update() {
    const DateTime now = DateTime::UtcNow();
    // What came while the game slept, the player saw elsewhere.
    const bool wasAsleep = now - _lastUpdate > TimeSpan::FromSeconds(5);
    _lastUpdate = now;
    std::vector<int> received;
    for (auto each = Scheduled.begin(); each != Scheduled.end();) {
        Entry& entry = each->second;
        if (now < entry.When) {
            ++each;
            continue;
        }
        // Without permission an entry still runs out or moves on, but leaves no trace.
        if (IsPermitted) {
            Delivered.insert(each->first);
            Badge = entry.Notification.Badge;
            received.push_back(each->first);
        }
        // Skips all missed times at once: due at 10:00 with an interval of an hour, at 12:30 it
        // moves to 13:00 and was delivered once. The minimum of a second keeps a zero interval
        // from looping for ever.
        if (entry.Interval) {
            while (entry.When <= now) entry.When = entry.When + std::max(*entry.Interval, TimeSpan::FromSeconds(1));
            ++each;
        } else {
            each = Scheduled.erase(each);
        }
    }
    // Told only after the walk, because a listener may schedule or cancel and so invalidate the
    // iterator.
    if (!wasAsleep)
        for (const int id : received) Received.Invoke(id);
}

}
