/*
 * Checks how achievements get from the saved game to a platform, which is played here by a backend
 * that keeps them in a list. The test walks through the platform's states in order: none at all,
 * one set but not ready, and one that is ready. What was achieved earlier has to arrive once the
 * last state is reached. After that it looks at an achievement that needs several blessings, and
 * at how unlocks are gathered into uploads.
 */
#include "engine/object/Object.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/progression/AchievementsBackend.h"
#include "game/progression/AchievementsManager.h"
#include "game/world/areas/BelltowerBuff.h"
#include "tests/game/WorldTest.h"

using namespace Achievements;
using enum Achievement;

class TestPlatform : public AchievementsBackend {
public:
    std::vector<Achievement> Unlocked;
    int Uploads = 0;

    // Does nothing, so being ready is left to the test, which sets IsReady by hand.
    void Init() override {}
    bool GetAchievement(Achievement achievement) const override { return std::ranges::find(Unlocked, achievement) != Unlocked.end(); }
    // Keeps duplicates, so unlocking twice would show as two entries; ResetAchievement erases all
    // of them.
    void UnlockAchievement(Achievement achievement) override { Unlocked.push_back(achievement); }
    void UploadState() override { ++Uploads; }
    void ResetAchievement(Achievement achievement) override { std::erase(Unlocked, achievement); }
    void ResetAchievements() override { Unlocked.clear(); }
};

class AchievementTests : public WorldTest {};

TEST_F(AchievementTests, ThePlatformHearsOfWhatWasAchievedOnceItIsReady) {
    StartWorld(1, "  Honours: {AchievementsManager: }\n");
    SettleWorld();
    const auto save = Core::SaveManager::Instance->SaveDataDTO;
    save->playerDeaths = 1;
    // The condition already holds here, but there is no backend yet: the call must get by without
    // one, and the death must still count later.
    AchievementsManager::EvaluateAchievement(ACH_DIE);  // nobody to tell
    const auto platform = Engine::MakeShared<TestPlatform>();
    AchievementsManager::Instance->SetBackend(platform);
    AchievementsManager::EvaluateAllAchievements();
    Frames(2);
    EXPECT_TRUE(platform->Unlocked.empty());
    platform->IsReady = true;
    Frames(2);
    EXPECT_TRUE(AchievementsManager::Instance->IsAchievementUnlocked(ACH_DIE));
    EXPECT_FALSE(AchievementsManager::Instance->IsAchievementUnlocked(ACH_NEVERDIE));
    EXPECT_FALSE(AchievementsManager::Instance->IsAchievementUnlocked(ACH_BELLTOWERS)) << "None is no blessing";
    using enum World::BelltowerBuff;
    // The check comes before each blessing, so it also covers the state with four of the five. The
    // last one completes the set after the loop.
    for (const auto buff : {MaxHealth, DodgeChance, BlockChance, WeaponDamage, CritChance}) {
        EXPECT_FALSE(AchievementsManager::Instance->IsAchievementUnlocked(ACH_BELLTOWERS));
        Services::Instance->Player->SetBelltowerBuff(buff);
    }
    EXPECT_TRUE(AchievementsManager::Instance->IsAchievementUnlocked(ACH_BELLTOWERS)) << "at once, not with the next save";

    // Earlier unlocks may have uploaded already, so the number is compared with this one.
    const int uploads = platform->Uploads;
    // Both values change with no frame in between, which is what lets them share one upload.
    Core::SaveManager::Instance->SetValue("$MilenaPlayerVampire", true);
    Core::SaveManager::Instance->SetValue("$MilenaAuberonVampire", true);
    Frames(2);
    EXPECT_TRUE(platform->GetAchievement(ACH_MILENATURN) && platform->GetAchievement(ACH_MILENALEAVE));
    EXPECT_EQ(platform->Uploads, uploads + 1) << "those of one frame go together";
}
