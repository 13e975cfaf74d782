/*
 * Makes writing the crash log fail for one breadcrumb and checks that a later one still ends up as
 * the file's last line.
 */
#include "engine/device/CrashReports.h"
#include "tests/fixture/GameTest.h"

#include <sys/resource.h>

#include <csignal>
#include <fstream>

class CrashReportTests : public GameTest {};

TEST_F(CrashReportTests, WhatIsReportedAfterAMomentWithoutRoomIsInTheFile) {
    Engine::LocalCrashReports reports;
    reports.Breadcrumb("before");
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Writing past the limit raises SIGXFSZ, which by default ends the process; ignored, it lets
    // the write fail with an error.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit none{1, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
    reports.Breadcrumb("meanwhile");
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    reports.Breadcrumb("afterwards");
    std::ifstream file(DataFolder / "crash-reports.log");
    std::string line, last;
    while (std::getline(file, line)) last = line;
    EXPECT_EQ(last, "afterwards");
}
