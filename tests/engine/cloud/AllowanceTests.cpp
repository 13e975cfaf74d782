/*
 * Checks that a caller may take 5000 at once, gets ten more per minute up to that limit, and
 * shares nothing with another name; time is passed in by hand.
 */
#include "engine/cloud/Allowance.h"

#include <gtest/gtest.h>

using Engine::Allowance;

TEST(AllowanceTests, WhoHasTakenWhatHeMayAtOnceGetsSoMuchAMinute) {
    Allowance allowance(10, 5000);
    Allowance::Clock::time_point now;
    const auto taken = [&](const char* who) {
        int count = 0;
        while (allowance.Take(who, 1, now)) ++count;
        return count;
    };
    EXPECT_EQ(taken("a crowd"), 5000);
    EXPECT_EQ(taken("another one"), 5000);
    now += std::chrono::minutes(1);
    EXPECT_EQ(taken("a crowd"), 10);
    now += std::chrono::hours(24);
    EXPECT_EQ(taken("a crowd"), 5000);
}
