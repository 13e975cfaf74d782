/*
 * Drives the notification managers against the simulated phone, whose scheduled and delivered
 * entries and badge the tests read directly. Pausing the application makes the managers schedule,
 * and resuming makes them clean up, so most tests are built from GoAway and ComeBack. What has to
 * outlast a run, such as the permission and the finished reminder, lies in CustomPrefs. The tests
 * also cover the question for permission, the identifiers, running crafts and old season flags.
 */
#include "engine/device/Notifications.h"
#include "engine/device/ServiceLog.h"
#include "engine/object/Application.h"
#include "engine/object/Object.h"
#include "engine/object/Scene.h"
#include "game/core/CraftingNotificationManager.h"
#include "game/core/CustomPrefs.h"
#include "game/core/UnifiedNotificationManager.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingPanel.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "tests/game/WorldTest.h"

using Core::Notifications::UnifiedNotificationManager;
using Engine::DateTime;
using Engine::TimeSpan;
using UI::Crafting::CraftingType;
using Util::CustomPrefs;

class NotificationTests : public WorldTest {
protected:
    NotificationTests() {
        // Set before the manager exists, because without this flag nothing is scheduled on
        // leaving.
        CustomPrefs::SetBool("NotificationPermissionRequested", true);
        UnifiedNotificationManager::Instance();
        Frames(3);
    }
    static Engine::LocalNotifications& Phone() { return Engine::Notifications::Local(); }
    void GoAway(double seconds) {
        // The pause comes before the clock moves, so the reminder is counted from the moment of
        // leaving.
        Engine::Application::SetPaused(true);
        Clock.Advance(seconds);
    }
    void ComeBack() {
        Engine::Application::SetPaused(false);
        Frames(1);
    }
    // The reminder, which is the only notification.
    static DateTime ReminderTime() {
        EXPECT_EQ(Phone().Scheduled.size(), 1u);
        return Phone().Scheduled.begin()->second.When;
    }
};

TEST_F(NotificationTests, TheReminderMovesWithEachLeaveUntilThePlayerHasSeenIt) {
    GoAway(3600);
    // The reminder was set for 24 hours after leaving, and one of them has passed: 24 - 1 = 23.
    EXPECT_EQ(ReminderTime(), DateTime::UtcNow() + TimeSpan::FromHours(23));
    ComeBack();
    GoAway(0);
    // Still a single entry, now a full 24 hours away: the second leave replaced the first reminder
    // instead of adding to it.
    EXPECT_EQ(ReminderTime(), DateTime::UtcNow() + TimeSpan::FromHours(24));

    // Two days later the phone has shown it, but the player opens the game by its icon.
    Clock.Advance(2 * 86400);
    ComeBack();
    EXPECT_TRUE(Phone().Scheduled.empty());
    // Coming back by the icon doesn't count as having seen the reminder, so the next leave
    // schedules it again.
    EXPECT_FALSE(CustomPrefs::GetBool("UNM_PauseReminderDone"));
    GoAway(0);
    const int id = Phone().Scheduled.begin()->first;
    ComeBack();
    EXPECT_EQ(Phone().Badge, 0);

    // The next start of the game comes from a tap on it.
    Phone().OpenedBy = id;
    UnifiedNotificationManager::Instance()->Owner().Destroy();
    Frames(1);
    UnifiedNotificationManager::Instance();
    Frames(4);
    EXPECT_TRUE(CustomPrefs::GetBool("UNM_PauseReminderDone"));
    // Empties the phone by hand, so that whatever is found after the next leave must be new.
    Phone().Scheduled.clear();
    GoAway(0);
    EXPECT_TRUE(Phone().Scheduled.empty());
}

TEST_F(NotificationTests, NobodyIsRemindedWhoDoesNotWantIt) {
    // Either condition alone must hold the reminder back: first the player's setting is off, then
    // the permission has never been asked for.
    CustomPrefs::SetBool("Notifications Enabled", false);
    GoAway(0);
    ComeBack();
    CustomPrefs::SetBool("Notifications Enabled", true);
    CustomPrefs::SetBool("NotificationPermissionRequested", false);
    GoAway(0);
    EXPECT_TRUE(Phone().Scheduled.empty());
}

TEST_F(NotificationTests, OnlyWhoAgreesSeesTheSystemsQuestion) {
    for (const bool agrees : {false, true}) {
        CustomPrefs::SetBool("NotificationPermissionRequested", false);
        // Drops what the previous round logged, so the count further down belongs to this answer.
        Engine::ServiceLog::Take();
        UnifiedNotificationManager::Instance()->RequestPermissionContextually();
        const auto popup = UI::GlobalCanvas::Instance->ConfirmPopup();
        EXPECT_EQ(popup->Text(), "Shall we send word when your potions and stones are ready?");
        EXPECT_TRUE(popup->IsShown());
        popup->FinishInput(agrees);
        // A refusal is final at once. With consent the flag follows some frames later, when the
        // system's own question has been dealt with.
        EXPECT_EQ(CustomPrefs::GetBool("NotificationPermissionRequested"), !agrees) << "while the system asks, nothing is settled";
        Frames(3);
        EXPECT_TRUE(CustomPrefs::GetBool("NotificationPermissionRequested"));
        // The one logged line is the system's question, which a player who refused never gets to
        // see.
        EXPECT_EQ(Engine::ServiceLog::Take().size(), agrees ? 1u : 0u);
        // Once the flag is set, asking again shows no popup.
        UnifiedNotificationManager::Instance()->RequestPermissionContextually();
        EXPECT_FALSE(popup->IsShown());
    }
}

TEST_F(NotificationTests, AutomaticIdentifiersNeverMeetTheReminder) {
    // Leaves the reminder scheduled, so the identifiers 1 and 2 are given out beside it and three
    // entries exist in all.
    GoAway(0);
    ComeBack();
    const auto manager = UnifiedNotificationManager::Instance();
    EXPECT_EQ(manager->ScheduleAfter(TimeSpan::FromHours(1), "a", "b"), 1);
    EXPECT_EQ(manager->ScheduleRepeating(TimeSpan::FromSeconds(10), "c", "d"), 2);
    EXPECT_EQ(Phone().Scheduled.size(), 3u);
    // Long enough for the repeating one to come due at 10 and 20 seconds. It still appears once
    // among the delivered, counts once on the badge and stays scheduled.
    Seconds(25);
    EXPECT_EQ(Phone().Delivered, std::set{2});
    EXPECT_EQ(Phone().Badge, 1);
    EXPECT_TRUE(Phone().Scheduled.contains(2));
    // Cancelling also takes away what the phone already shows.
    manager->Cancel(2);
    EXPECT_TRUE(Phone().Delivered.empty());
    UnifiedNotificationManager::CancelAll();
    EXPECT_TRUE(Phone().Scheduled.empty());
    EXPECT_EQ(Phone().Badge, 0);
}

TEST_F(NotificationTests, EachRunningCraftTellsWhenItIsDone) {
    // Keeps the reminder out of the schedule, so that only the crafts are left in it.
    CustomPrefs::SetBool("UNM_PauseReminderDone", true);
    OpenScene(R"(
objects:
  Notifier: {CraftingNotificationManager: }
  Drawer:
    active: false
    CraftingPanel:
    children:
      First: {CraftingEntry: {_slot: 0}}
      Second: {CraftingEntry: {_slot: 1}}
      Third: {CraftingEntry: {_slot: 2}}
)");
    SaveDataDTO document;
    // The last number is the time already spent of the 100: 100 - 40 leaves 60 seconds. The second
    // craft has all of its 500 left, and the third has none and gets no notification.
    document.crafting[0] = {CraftingType::HealthFull, 3, 100, {}, 40};
    document.crafting[1] = {CraftingType::BloodStone, 1, 500, {}, 0};
    document.crafting[2] = {CraftingType::FocusFull, 1, 100, {}, 100};  // done
    for (const auto& entry : Engine::FindAll<UI::Crafting::CraftingEntry>(true)) entry->LoadSaveData(document);
    Frames(3);
    const auto texts = [] {
        std::vector<std::string> all;
        for (const auto& [id, each] : Phone().Scheduled)
            all.push_back(each.Notification.Text + " in " + std::to_string(std::lround((each.When - DateTime::UtcNow()).TotalSeconds())));
        return all;
    };
    const std::vector<std::string> expected{"What you set to make is ready. in 60", "Your bloodstone is ready. in 500"};
    GoAway(0);
    EXPECT_EQ(texts(), expected);
    ComeBack();
    GoAway(0);
    // The same two lines after a second leave: coming back withdrew the old ones, or the new ones
    // replaced them.
    EXPECT_EQ(texts(), expected);
    ComeBack();

    // Also a later run of the game can take one back.
    OpenScene("objects: {Empty: }");
    // The scene with the old manager is gone, so the notification must be found from the slot
    // number alone. The one for slot 1 stays.
    CraftingNotificationManager::Instance()->CancelCraftingNotification(0);
    EXPECT_EQ(Phone().Scheduled.size(), 1u);
}

TEST_F(NotificationTests, OldSeasonsAreForgotten) {
    const auto flag = [](int season) { return "PVP_Season_" + std::to_string(season) + "_NotificationScheduled"; };
    for (int season = 1; season <= 7; ++season) CustomPrefs::SetBool(flag(season), true);
    UnifiedNotificationManager::Instance()->CleanupOldPvpSeasonNotificationFlags(7);
    // The call for season 7 clears 2 to 6. Season 1 lies too far back for it and keeps its flag
    // until the call for season 3.
    for (int season = 1; season <= 7; ++season) EXPECT_EQ(CustomPrefs::HasKey(flag(season)), season == 1 || season == 7) << season;
    UnifiedNotificationManager::Instance()->CleanupOldPvpSeasonNotificationFlags(3);
    EXPECT_FALSE(CustomPrefs::HasKey(flag(1)));
}
