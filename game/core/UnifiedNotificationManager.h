#pragma once
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"

#include <optional>
#include <string>

namespace Core::Notifications {

// Everything that the phone shows for the game while it isn't open. It also reminds a player once who doesn't come back.
class UnifiedNotificationManager : public Engine::Component {
public:
    // Made at first use in each scene.
    static Engine::Ref<UnifiedNotificationManager> Instance();

    // They give the identifier by which the notification can be cancelled: the one asked for, else the next free one. A
    // notification takes the place of a waiting one with the same identifier.
    int ScheduleAt(Engine::DateTime when, const std::string& title, const std::string& message, std::optional<int> identifier = {});
    int ScheduleAfter(Engine::TimeSpan interval, const std::string& title, const std::string& message, std::optional<int> identifier = {});
    int ScheduleRepeating(
        Engine::TimeSpan interval, const std::string& title, const std::string& message, std::optional<int> identifier = {});
    // Also takes it away when it was shown already.
    void Cancel(int identifier);
    static void CancelAll();

    // Asks once whether the game may notify: first in its own words, so that only who agrees sees the system's question.
    void RequestPermissionContextually();
    // Each season has a flag that its end was announced; those of past seasons go.
    void CleanupOldPvpSeasonNotificationFlags(int currentSeason);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnApplicationPaused(bool paused) override;
    void OnApplicationFocused(bool focused) override;

private:
    int Schedule(Engine::DateTime when, std::optional<Engine::TimeSpan> interval, const std::string& title, const std::string& message,
        std::optional<int> identifier);
    void OnReceived(int identifier);
    void SchedulePauseReminder();
    void FinishPauseReminderIf(int identifier);
    void OnPrimerAnswered(bool yes);
    Engine::Routine SetUp();
    Engine::Routine RequestPermission();

    static Engine::Ref<UnifiedNotificationManager> _instance;

    std::string androidChannelId = "default", androidChannelName = "Notifications", androidChannelDescription = "Main notifications";
    float delayHours = 24;
    Engine::LocalizedString _primerLocalized{"Game", "Notifications/Primer"};
    Engine::LocalizedString reminderTitleLocalized{"Game", "Notifications/ReminderTitle"};
    Engine::LocalizedString reminderMessageLocalized{"Game", "Notifications/ReminderMessage"};
    bool _isInitialized = false;
    int _lastIdentifier = 0;

    REFLECTED
};

}
