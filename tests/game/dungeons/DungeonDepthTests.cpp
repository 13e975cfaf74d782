/*
 * Asks a DungeonManager what lies at a given depth, without loading a room. The fixture writes
 * small tables as content, hangs them on a manager made by hand and gives it fresh run data; the
 * tests then change the seed, the run data or the save and compare the answers. Most expected
 * numbers can be worked out from the tables in the constructor, so a change there has to be
 * followed through the tests, and through the fingerprint of the first one above all.
 */
#include "engine/object/Object.h"
#include "engine/scene/AssetStore.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonEnemyPool.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonManagerData.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonModifierExtensions.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/PersistentItem.h"
#include "game/world/objects/ChestType.h"
#include "game/world/objects/Reward.h"
#include "tests/game/WorldTest.h"

using namespace World::Dungeons;

// A run without rooms, over tables of its own.
class DungeonDepthTests : public WorldTest {
protected:
    DungeonDepthTests() {
        // Content names other content by its path: dungeons/test below refers to dungeons/Cellar
        // and dungeons/Rats, so these names have to agree.
        AddContent("dungeons/Cellar.yaml",
            "type: DungeonBiome\nNormalScenes: [a, b, c]\nTreasureScenes: [t]\nBossScenes: [k, l]\nSafeRoomScenes: [s]\n");
        AddContent("dungeons/Rats.yaml", R"(
type: DungeonEnemyPool
EnemyPrefabs: [{Probability: 3, MaxPerRoom: 2}, {MaxPerRoom: 4}]
ElitePrefabs: [{}]
BossPrefabs: [{}]
ChanceForEliteEnemy: 1
)");
        AddContent("dungeons/test.yaml", R"(
type: DungeonManagerData
DungeonDepthBiomeData: [{MinDepth: 1, MaxDepth: 10, DungeonBiomes: [dungeons/Cellar]}]
DungeonDepthEnemyData: [{MinDepth: 1, MaxDepth: 1, EnemyPools: [dungeons/Rats]}]
DungeonDepthScalingData: [{MinDepth: 1, MaxDepth: 11, MinHealthScale: 1, MaxHealthScale: 2, MinDamageScale: 1, MaxDamageScale: 1.5}]
DungeonDepthGoldDropData:
  - {MinDepth: 1, MaxDepth: 10, _normalEnemyDropData: {PercentChance: 1, Min: 10, Max: 20, RangeType: Linear}}
  - {MinDepth: 11, MaxDepth: 21, _normalEnemyDropData: {PercentChance: 1, Min: 20, Max: 30, RangeType: LinearUnclamped}}
DungeonDepthChestData:
  - {MinDepth: 1, MaxDepth: 9, MaxChests: 3, _chestData: [{ChestType: DungeonBloodpot, MaxChests: 1, ChestData: {PercentChance: 1, Min: 10, Max: 10}}]}
DungeonDepthClearRewardData: [{MinDepth: 1, MaxDepth: 50, MinSetChance: 0.1, MaxSetChance: 0.5, RangeType: Linear}]
DungeonDepthEssenceRewardData: [{MinDepth: 1, MaxDepth: 2, MinEssence: 0, MaxEssence: 10, RangeType: LinearUnclamped}]
)");
        StartWorld();
        Frames(1);
        Dungeons = Engine::Object::Create("Dungeons")->Add<DungeonManager>();
        DungeonManager::Instance = Dungeons;
        // The tables are hung on the manager by hand, so the tests see the rows above and not
        // those of the game.
        Dungeons->_dungeonData = Engine::LoadAsset<DungeonManagerData>("dungeons/test");
        Dungeons->CurrentRunData = Engine::MakeShared<DungeonRunData>();
        auto& save = *Core::SaveManager::Instance->SaveDataDTO;
        // Saved() dereferences this without asking, so it has to exist before a test begins; data
        // that is already there is kept.
        if (!save.dungeonSaveData) save.dungeonSaveData = Engine::MakeShared<DungeonSaveData>();
    }
    // In words all that a depth holds.
    std::string Describe(int depth) const {
        // The scene comes first because the seed test reads its first letter. Order and spaces
        // count too: they go into the fingerprint, so another layout changes it even if the
        // dungeon stays the same.
        std::string text = Dungeons->RandomizeDungeonSceneForDungeonDepth(depth);
        for (int enemy = 0; enemy < 5; ++enemy)
            text += " " + std::to_string(Dungeons->GetEnemyGoldDropForDungeonDepth(depth, DungeonEnemyType::Normal, enemy));
        for (const auto& weapon : Dungeons->GetStartingWeapons()) text += " " + std::to_string(weapon->ItemID);
        return text + " " + std::to_string(static_cast<int>(Dungeons->GetDungeonClearRewardTypeForDungeonDepth(depth)));
    }
    DungeonSaveData& Saved() const { return *Core::SaveManager::Instance->SaveDataDTO->dungeonSaveData; }

    Engine::Ref<DungeonManager> Dungeons;
};

TEST_F(DungeonDepthTests, TheSameSeedGivesTheSameDepthsWhoeverAsksForWhat) {
    std::set<std::string> scenes;
    std::string all;
    // The last seed lies only 483,647 below the largest 32-bit int, so sums made with a big seed
    // are tried as well.
    for (const int seed : {1, 77, 2'147'000'000}) {
        Dungeons->CurrentRunData->Seed = seed;
        std::vector<std::string> down;
        for (int depth = 1; depth <= 30; ++depth) down.push_back(Describe(depth));
        // The way back up asks in the opposite order, with a draw from the shared random generator
        // and a question about chests in between. Depth 30 is described right after depth 30,
        // depth 1 after all others, and both must read as before; an answer that used up shared
        // random state would differ here.
        for (int depth = 30; depth >= 1; --depth) {
            Engine::Random::Value();
            Dungeons->GetWeaponChestItems(depth);
            ASSERT_EQ(Describe(depth), down[static_cast<std::size_t>(depth) - 1]);
        }
        for (const std::string& depth : down) all += depth + "\n";
        // The scenes of the biome have names of one letter, so three letters stand for the first
        // three rooms of a run. The set grows past one as soon as two seeds differ in them.
        scenes.insert(down[0].substr(0, 1) + down[1].substr(0, 1) + down[2].substr(0, 1));
    }
    EXPECT_GT(scenes.size(), 1u) << "another run, other rooms";
    // In every build, or whoever is under way meets other rooms after an update.
    std::uint32_t fingerprint = 2166136261u;
    // This is FNV-1a over the 90 lines of three seeds and thirty depths. The unsigned product
    // wraps by definition, and the cast keeps letters above 127 from being extended by their sign,
    // so the result is the same on each platform.
    for (const char letter : all) fingerprint = (fingerprint ^ static_cast<unsigned char>(letter)) * 16777619u;
    EXPECT_EQ(fingerprint, 1'914'777'549u) << all;
}

TEST_F(DungeonDepthTests, TablesServeTheirDepthsAndAllThatLieDeeper) {
    const auto gold = [&](int depth) { return Dungeons->GetEnemyGoldDropForDungeonDepth(depth, DungeonEnemyType::Normal, 0); };
    EXPECT_EQ(gold(1), 10);
    EXPECT_EQ(gold(10), 20);
    // The second row runs from depth 11 to 21 and from 20 to 30 gold, unclamped. Depth 31 is (31 -
    // 11) / (21 - 11) = 2 lengths into it: 20 + 2 * 10 = 40.
    EXPECT_EQ(gold(31), 40) << "the last row goes on growing";
    EXPECT_EQ(Dungeons->GetEnemyXpDropForDungeonDepth(3, DungeonEnemyType::Boss, 0), 0) << "an empty table gives nothing";
    // The scale gains 1 in ten depths, so twenty depths below the first it is 1 + 2 = 3.
    EXPECT_FLOAT_EQ(Dungeons->GetHealthScaleForDungeonDepth(21, 0), 3);
    EXPECT_EQ(Dungeons->GetEssenceReward(1), 0);
    // Its row spans a single depth and 10 essence, so depth 6 is five lengths in: 5 * 10 = 50.
    EXPECT_EQ(Dungeons->GetEssenceReward(6), 50);
    EXPECT_EQ(Dungeons->GetRoomTypeForDungeonDepth(9), DungeonRoomType::Boss);
    EXPECT_EQ(Dungeons->GetRoomTypeForDungeonDepth(20), DungeonRoomType::Safe);
    EXPECT_EQ(Dungeons->GetStartingWeapons().size(), 3u);
    // Leaving in the middle of fights doesn't pay.
    Dungeons->CurrentRunData->TimesQuitDuringBattle = 3;
    // At the same depth the gold was 10 with no quits, and the health scale in the table is 1: the
    // enemies get harder while they pay less.
    EXPECT_EQ(gold(1), 3);
    EXPECT_FLOAT_EQ(Dungeons->GetHealthScaleForDungeonDepth(1, 0), 3);
}

TEST_F(DungeonDepthTests, ARoomHoldsNoMoreThanItsTablesSay) {
    const auto pool = Dungeons->GetEnemyPoolForDungeonDepth(1);
    // The uses are handed to each call and carry the counts of one room; a new object would mean
    // an empty room.
    DungeonEnemyUses uses;
    std::map<DungeonEnemyType, int> placed;
    for (int i = 0; i < 12; ++i)
        if (const auto* enemy = pool->GetEnemyPrefab(DungeonRoomType::Normal, uses)) ++placed[pool->TypeOf(*enemy)];
    // The two normal prefabs allow 2 and 4, which makes 6, and one elite comes on top. Seven of
    // the twelve draws give an enemy, the other five nothing. The maps are compared whole, so a
    // boss among them would fail too.
    EXPECT_EQ(placed, (std::map<DungeonEnemyType, int>{{DungeonEnemyType::Normal, 6}, {DungeonEnemyType::Elite, 1}}));
    EXPECT_FALSE(pool->GetEnemyPrefab(DungeonRoomType::Safe, uses));

    // The first number is how many chests the room has already, the second how many of them are of
    // this kind; the answer is the amount inside, 0 if there is no chest.
    const auto pot = [&](int inRoom, int ofKind) {
        return Dungeons->GetChestRewardForDungeonDepth(1, World::ChestType::DungeonBloodpot, inRoom, ofKind, 0).second;
    };
    EXPECT_EQ(pot(0, 0), 10);
    // The row allows 3 chests in a room, and the pot itself 1 of its kind. Reaching either limit
    // is enough, so the next line gets nothing although the room has space for two more.
    EXPECT_EQ(pot(3, 0), 0);
    EXPECT_EQ(pot(1, 1), 0);
    Dungeons->SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::BloodPotHeal, 9);
    // A level above the highest is cut down to it, here from 9 to 4, and the pot then holds 30
    // instead of 10.
    EXPECT_EQ(Dungeons->GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::BloodPotHeal), 4);
    EXPECT_EQ(pot(0, 0), 30);

    EXPECT_EQ(Dungeons->GetDungeonClearRewardTypeForDungeonDepth(7), DungeonClearRewardType::Set);
    Saved().OpenedGuaranteedSetChests->push_back(7);
    EXPECT_EQ(Dungeons->GetDungeonClearRewardTypeForDungeonDepth(10), DungeonClearRewardType::None);
    // The row alone would give a chance of about 0.18 at depth 11: 0.1 + 0.4 * 10 / 49. The long
    // wait for a set chest is what this line adds.
    Saved().ValidDepthsClearedSinceLastSetChestDropped = 101;
    EXPECT_EQ(Dungeons->GetDungeonClearRewardTypeForDungeonDepth(11), DungeonClearRewardType::Set);
}

TEST_F(DungeonDepthTests, SettingsAndUpgradesSayWhatTheyDo) {
    using enum DungeonPermanentUpgrade;
    namespace Upgrades = DungeonPermanentUpgradeExtensions;
    EXPECT_EQ(Upgrades::GetAmountText(SetDropRate, 3), "×3%");
    EXPECT_EQ(Upgrades::GetAmountText(BloodstonePickup, 2), "15");
    EXPECT_EQ(Upgrades::GetAmountText(PotionSlots, 2), "+2");
    EXPECT_FALSE(Upgrades::GetAmountText(Taunt, 1));
    EXPECT_EQ(Upgrades::GetUpgradeCost(Reroll, 0) + Upgrades::GetUpgradeCost(Reroll, 1) + Upgrades::GetUpgradeCost(Reroll, 2), 1400);
    EXPECT_EQ(Upgrades::GetResetCost(Taunt, 4), 1);
    EXPECT_EQ(Upgrades::GetResetCost(Taunt, 25), 2);
    EXPECT_TRUE(Upgrades::IsLocked(BloodFountainPotion));
    // IsLocked takes no level, so it has to look up the one that is set here.
    Dungeons->SetDungeonPermanentUpgradeLevel(BloodFountainHeal, 5);
    EXPECT_FALSE(Upgrades::IsLocked(BloodFountainPotion));
    EXPECT_EQ(DungeonModifierExtensions::GetValueText(DungeonModifier::EliteSpawnRate, 2), "+7%");
    EXPECT_EQ(DungeonModifierExtensions::GetValueText(DungeonModifier::EnemyShield, 0), "-");

    // The first pair is spelled out to give the list its type; the others can then be plain
    // braces. Levels of different modifiers add up: EnemyHealth at 2 brings 0.05, and VendorCost
    // at 1 another 0.10.
    for (const auto& [levels, bonus] : {std::pair(std::pair(0, 0), 0.0f), {{2, 0}, 0.05f}, {{2, 1}, 0.15f}, {{3, 3}, 0.25f}}) {
        (*Saved().DungeonModifiers)[DungeonModifier::EnemyHealth] = levels.first;
        (*Saved().DungeonModifiers)[DungeonModifier::VendorCost] = levels.second;
        EXPECT_FLOAT_EQ(Dungeons->GetRewardBonusFromModifiers(), bonus);
    }
    // The loop has left VendorCost at 3 in the save, yet the level reads 0 while there is no
    // current dungeon. The bonus above was counted all the same, so it doesn't depend on being
    // below.
    EXPECT_EQ(DungeonManager::GetModifierLevel(DungeonModifier::VendorCost), 0) << "only below";
    Dungeons->CurrentDungeon = Engine::Object::Create("Room")->Add<Dungeon>();
    EXPECT_EQ(DungeonManager::GetModifierLevel(DungeonModifier::VendorCost), 3);
}
