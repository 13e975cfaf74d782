/*
 * Checks that the watchdog reports a hang once when it is noticed and once when it is over, by
 * moving the clock by hand and calling Check directly.
 */
#include "engine/device/CrashReports.h"
#include "game/core/MainThreadWatchdog.h"
#include "tests/game/WorldTest.h"

class WatchdogTests : public WorldTest {};

TEST_F(WatchdogTests, AHangIsReportedWhenItIsSeenAndWhenItIsOver) {
    using Util::MainThreadWatchdog;
    Engine::CrashReports::Set(nullptr);
    const auto errors = [] { return static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get()).Errors(); };
    MainThreadWatchdog::Create();
    MainThreadWatchdog::Beat();
    MainThreadWatchdog::SetBreadcrumb("fonts/ja");
    long long hang = 0;
    Clock.Advance(9.5);
    MainThreadWatchdog::Check(hang);
    EXPECT_TRUE(errors().empty());
    // The silence was 9.5 seconds, just below the limit of ten. The first step makes it 10.5 and
    // brings the report, and the other fourteen add none. The last check before the beat is at
    // 24.5, hence "at least 24s".
    for (int i = 0; i < 15; ++i) {
        Clock.Advance(1);
        MainThreadWatchdog::Check(hang);
    }
    MainThreadWatchdog::Beat();
    MainThreadWatchdog::Check(hang);
    ASSERT_EQ(errors().size(), 2u);
    EXPECT_EQ(errors()[0], "Exception: MainThreadWatchdog: main thread unresponsive for 10s. Blocked in: fonts/ja");
    EXPECT_EQ(errors()[1], "Exception: MainThreadWatchdog: main thread recovered after at least 24s.");
    MainThreadWatchdog::IgnoreHangsUntilSceneLoaded();
    Clock.Advance(60);
    MainThreadWatchdog::Check(hang);
    EXPECT_EQ(errors().size(), 2u);
}
