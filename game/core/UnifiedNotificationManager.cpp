/*
 * Schedules local notifications, and on top of that runs a single reminder to come back and the
 * question for permission. SetUp starts the device service and hooks OnReceived; pausing the game
 * then schedules the reminder, and resuming clears the badge. The state that must outlast the
 * process lies in CustomPrefs: whether permission was asked for, which reminder is pending, and
 * whether it has done its work. The reminder is scheduled only after the permission question has
 * been settled and while the notifications setting is on.
 */
#include "game/core/UnifiedNotificationManager.h"

#include "engine/device/Notifications.h"
#include "engine/object/Format.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Settings.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"

REFLECT(Core::Notifications::UnifiedNotificationManager, Engine::Component)
    FIELD(_primerLocalized)
    FIELD(androidChannelId)
    FIELD(androidChannelName)
    FIELD(androidChannelDescription)
    FIELD(delayHours)
    FIELD(reminderTitleLocalized)
    FIELD(reminderMessageLocalized)
END

namespace Core::Notifications {

using ::Util::CustomPrefs;
using Engine::DateTime;
using Engine::TimeSpan;
using Service = Engine::Notifications;

// Says that the question was settled, not that the answer was yes.
static constexpr const char* KeyPermissionRequested = "NotificationPermissionRequested";
static constexpr const char* KeyIdentifier = "UNM_PauseReminderId";
static constexpr const char* KeyCompleted = "UNM_PauseReminderDone";

// Automatic identifiers begin at 1 again in every scene. Lasting notifications have their own, far above.
static constexpr int ReminderIdentifier = 1'000'000;

Engine::Ref<UnifiedNotificationManager> UnifiedNotificationManager::_instance;

Engine::Ref<UnifiedNotificationManager> UnifiedNotificationManager::Instance() {
    // Relies on OnCreated running inside Add, since that is where _instance is claimed.
    if (!_instance) Engine::Object::Create("UnifiedNotificationManager")->Add<UnifiedNotificationManager>();
    return _instance;
}

void UnifiedNotificationManager::OnCreated() {
    Component::OnCreated();
    ClaimInstance(_instance);
}

void UnifiedNotificationManager::OnStarted() {
    Component::OnStarted();
    StartRoutine(SetUp());
}

Engine::Routine UnifiedNotificationManager::SetUp() {
    Service& service = Service::Get();
    service.Start({androidChannelId, androidChannelName, androidChannelDescription});
    // Removing first keeps one handler, so a repeated set-up doesn't report each notification
    // twice.
    service.Received.AddAfterRemoving(Engine::Bind<&UnifiedNotificationManager::OnReceived>(this));
    service.ClearBadge();
    // Raised before the wait below, so a pause that comes during it still schedules the reminder.
    _isInitialized = true;
    const auto opened = service.LastOpened();
    co_await opened;
    // Covers the player who came back by opening the reminder, which OnReceived may not have seen.
    if (opened.IsDone() && opened.Result()) FinishPauseReminderIf(*opened.Result());
}

void UnifiedNotificationManager::OnApplicationPaused(bool paused) {
    if (!_isInitialized) return;
    if (paused) SchedulePauseReminder();
    else Service::Get().ClearBadge();
}

void UnifiedNotificationManager::OnApplicationFocused(bool focused) {
    if (_isInitialized && focused) Service::Get().ClearBadge();
}

// --- scheduling ---

int UnifiedNotificationManager::Schedule(
    DateTime when, std::optional<TimeSpan> interval, const std::string& title, const std::string& message, std::optional<int> identifier) {
    // A caller's own identifier is used as it is and doesn't advance the counter; the others get
    // 1, 2, 3 and so on.
    const int id = identifier ? *identifier : ++_lastIdentifier;
    Service::Get().Schedule({id, title, message, 1}, when, interval);
    return id;
}

int UnifiedNotificationManager::ScheduleAt(
    DateTime when, const std::string& title, const std::string& message, std::optional<int> identifier) {
    return Schedule(when, {}, title, message, identifier);
}

int UnifiedNotificationManager::ScheduleAfter(
    TimeSpan interval, const std::string& title, const std::string& message, std::optional<int> identifier) {
    return Schedule(DateTime::UtcNow() + interval, {}, title, message, identifier);
}

int UnifiedNotificationManager::ScheduleRepeating(
    TimeSpan interval, const std::string& title, const std::string& message, std::optional<int> identifier) {
    // The first one comes a full interval from now, not at once: with 24 hours, tomorrow at this
    // time and then daily.
    return Schedule(DateTime::UtcNow() + interval, interval, title, message, identifier);
}

void UnifiedNotificationManager::Cancel(int identifier) {
    // A notification is either still waiting or already on show, so both places are cleared.
    Service::Get().CancelScheduled(identifier);
    Service::Get().RemoveDelivered(identifier);
}

void UnifiedNotificationManager::CancelAll() {
    Service::Get().CancelAllScheduled();
    Service::Get().RemoveAllDelivered();
    Service::Get().ClearBadge();
}

// --- the reminder to come back ---

void UnifiedNotificationManager::SchedulePauseReminder() {
    if (CustomPrefs::GetBool(KeyCompleted) || !CustomPrefs::GetBool(KeyPermissionRequested) || !::Settings::Notifications.IsOn()) return;
    // Zero stands for no pending reminder. An earlier one is cancelled first, so each pause starts
    // the delay anew and no two pile up.
    if (const int earlier = CustomPrefs::GetInt(KeyIdentifier)) Cancel(earlier);
    const int id =
        ScheduleAfter(TimeSpan::FromHours(delayHours), reminderTitleLocalized.Get(), reminderMessageLocalized.Get(), ReminderIdentifier);
    CustomPrefs::SetInt(KeyIdentifier, id);
    // Saved at once, because a paused game may be ended without another chance to write.
    CustomPrefs::Save();
}

void UnifiedNotificationManager::OnReceived(int identifier) { FinishPauseReminderIf(identifier); }

// Once the player has seen it, in the game or by coming back through it, there is no other.
void UnifiedNotificationManager::FinishPauseReminderIf(int identifier) {
    const int reminder = CustomPrefs::GetInt(KeyIdentifier);
    // Other notifications pass through here too and must not end the reminder.
    if (reminder == 0 || reminder != identifier) return;
    CustomPrefs::SetBool(KeyCompleted, true);
    CustomPrefs::DeleteKey(KeyIdentifier);
    CustomPrefs::Save();
}

// --- permission ---

void UnifiedNotificationManager::RequestPermissionContextually() {
    using ::UI::ConfirmPopup;
    const auto canvas = ::UI::GlobalCanvas::Instance;
    // Without a canvas or popup nothing is recorded, so a later call can still ask.
    if (CustomPrefs::GetBool(KeyPermissionRequested) || !canvas || !canvas->ConfirmPopup()) return;
    canvas->ConfirmPopup()->QueryInput(_primerLocalized.Get(), {this, &UnifiedNotificationManager::OnPrimerAnswered},
        ConfirmPopup::YesLocalizedString().Get(), ConfirmPopup::NoLocalizedString().Get(), ::UI::ConfirmButtonStyle::Green);
}

void UnifiedNotificationManager::OnPrimerAnswered(bool yes) {
    if (yes) {
        // The key is not set yet here; RequestPermission does that after the system's dialog has
        // been answered.
        StartRoutine(RequestPermission());
        return;
    }
    // A no is remembered as well, so the question isn't put again.
    CustomPrefs::SetBool(KeyPermissionRequested, true);
    CustomPrefs::Save();
}

Engine::Routine UnifiedNotificationManager::RequestPermission() {
    co_await Service::Get().RequestPermission();
    CustomPrefs::SetBool(KeyPermissionRequested, true);  // whatever the answer
    CustomPrefs::Save();
}

void UnifiedNotificationManager::CleanupOldPvpSeasonNotificationFlags(int currentSeason) {
    // Removes the flags of up to five past seasons and keeps the current one: season 8 clears 3 to
    // 7, season 3 clears 1 and 2, season 1 clears none.
    for (int season = std::max(currentSeason - 5, 1); season < currentSeason; ++season)
        CustomPrefs::DeleteKey(Engine::Format("PVP_Season_{0}_NotificationScheduled", season));
    CustomPrefs::Save();
}

}
