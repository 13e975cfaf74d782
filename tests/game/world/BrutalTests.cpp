// The great hunts: whose day it is, what it pays, and when there is none.
#include "engine/object/Random.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/ui/InterfaceTest.h"

using Core::SaveManager;
using Engine::DateTime;
using World::BrutalManager;

class BrutalTests : public InterfaceTest {
protected:
    // Starts a world whose hunts have the given number of families and a single reward range. The
    // IDs are 10, 20, 30 and so on, so an ID can't be mistaken for a position in the list. With 0
    // the list stays empty.
    void Enter(int families) {
        std::string world =
            "  Hunts:\n    World.BrutalManager:\n      _dailyBrutalRewards: [{MinExperience: 100, MaxExperience: 200, "
            "MinGold: 10, MaxGold: 50, MinShards: 1, MaxShards: 3}]\n      _dailyBrutals:\n";
        for (int i = 1; i <= families; ++i) world += "        - {ID: " + std::to_string(i * 10) + "}\n";
        StartWorld(1, world);
        SettleWorld();
    }
};

TEST_F(BrutalTests, NoFamilyReturnsWithinAWeek) {
    Enter(15);
    const auto& rotation = BrutalManager::Instance->DailyBrutalRotation();
    // 15 families with four turns each make 60 days.
    ASSERT_EQ(rotation.size(), 60u);
    std::map<int, int> turns;
    for (std::size_t day = 0; day < rotation.size(); ++day) {
        ++turns[rotation[day]];
        // The index wraps, so the end of the rotation is also compared with its next round: day 59
        // with days 0 to 5.
        for (std::size_t later = 1; later < 7; ++later) EXPECT_NE(rotation[day], rotation[(day + later) % rotation.size()]) << day;
    }
    for (const auto& [family, count] : turns) EXPECT_EQ(count, 4) << family;
    const DateTime day(2026, 5, 17, 13, 0, 0);
    // One date carries an hour and the other is midnight, a full rotation later. Both must name
    // the same family, so the time of day may not count.
    EXPECT_EQ(BrutalManager::Instance->GetDailyBrutalTiersForDate(day).ID,
        BrutalManager::Instance->GetDailyBrutalTiersForDate(day.AddDays(60).Date()).ID);
}

TEST_F(BrutalTests, TooFewFamiliesStillFillTheDays) {
    Enter(3);
    // Three families with four turns each; a week without repetition is impossible here, and the
    // rotation must still be built.
    EXPECT_EQ(BrutalManager::Instance->DailyBrutalRotation().size(), 12u);
    Enter(0);
    BrutalManager::Instance->UpdateDailyBrutalState();
    EXPECT_FALSE(BrutalManager::Instance->DailyBrutalData().IsValid());
}

TEST_F(BrutalTests, AKillCountsThoughNobodyHuntsHisKindAnyMore) {
    Enter(15);
    // Neither value fits the world that is loaded next: its IDs end at 150, and the tier comes
    // back as 6. Loading must keep the kill but give it an ID that can be looked up.
    BrutalManager::Instance->DailyBrutalStreak = {{DateTime::Today().AddDays(-1), 990, 9, true}};
    SaveManager::Instance->SaveDataDTO->lastChosenDailyBrutalTier = 9;
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    Enter(15);
    ASSERT_EQ(BrutalManager::Instance->DailyBrutalStreak.size(), 1u);
    const auto& kill = BrutalManager::Instance->DailyBrutalStreak.front();
    EXPECT_EQ(BrutalManager::Instance->GetDailyBrutalTiers(kill.DailyBrutalId).ID, kill.DailyBrutalId);
    EXPECT_EQ(kill.Tier, 6);
    EXPECT_EQ(SaveManager::Instance->SaveDataDTO->lastChosenDailyBrutalTier, 6);
}

TEST_F(BrutalTests, ADaysRewardIsAlwaysTheSame) {
    Enter(15);
    const auto hunts = BrutalManager::Instance;
    const DateTime day(2026, 5, 17);
    const auto first = hunts->GetDailyBrutalRewards(day, 1, 0);
    const auto state = Engine::Random::State();
    // Moves the shared generator on, to show that the reward depends on the arguments and not on
    // earlier draws.
    Engine::Random::Value();
    EXPECT_EQ(hunts->GetDailyBrutalRewards(day, 1, 0), first);
    Engine::Random::SetState(state);
    hunts->GetWeeklyRewardRarity(day, 7);
    EXPECT_EQ(Engine::Random::State(), state) << "nobody else's luck changes";
    // The last argument counts from zero, so 4 is the fifth day.
    EXPECT_EQ(hunts->GetDailyBrutalRewards(day, 1, 4).Experience, first.Experience * 2) << "the fifth day pays double";
    EXPECT_EQ(hunts->GetWeeklyRewardRarity(day, 28), World::PremiumChestType::Mythic);
}

TEST_F(BrutalTests, AStreakCanBeGiven) {
    Enter(15);
    const auto hunts = BrutalManager::Instance;
    // Ten days are split into one full week, counted in OngoingStreaks, and three single days. The
    // newest is dated yesterday, which leaves today free for a hunt.
    hunts->ForceSetDailyBrutalStreak(10);
    EXPECT_EQ(hunts->OngoingStreaks, 1);
    ASSERT_EQ(hunts->DailyBrutalStreak.size(), 3u);
    EXPECT_EQ(hunts->DailyBrutalStreak.back().Date, DateTime::Today().AddDays(-1));
    EXPECT_EQ(hunts->GetTotalDailyBrutalStreakDayCount(), 10);
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    Enter(15);
    // The total must be put together again from the loaded week and days: 7 + 3.
    EXPECT_EQ(BrutalManager::Instance->GetTotalDailyBrutalStreakDayCount(), 10);
}
