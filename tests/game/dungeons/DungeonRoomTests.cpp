#include "bench/dungeons/DungeonRuns.h"
#include "engine/object/Object.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/SceneLoader.h"
#include "game/character/DungeonPlayer.h"
#include "game/core/Services.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonBiome.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/world/characters/Enemy.h"
#include "tests/game/WorldTest.h"

using namespace World::Dungeons;

class DungeonRoomTests : public WorldTest {
protected:
    void Begin() {
        StartWorld(1, R"(
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose: {active: false}
  Diver: {active: false, DungeonPlayer: }
  Dungeons: {DungeonManager: {_dungeonData: dungeons/tables}}
)");
        Services::Instance->DungeonPlayer = Engine::FindFirst<Character::DungeonPlayer>(true);
        Frames(2);
    }
};

TEST_F(DungeonRoomTests, EachRoomHasWhatItsKindNeeds) {
    Begin();
    DungeonManager::Instance->CurrentRunData = Engine::MakeShared<DungeonRunData>();
    for (const char* const name : {"Cellars", "NightBelow"}) {
        const auto biome = Engine::LoadAsset<DungeonBiome>(std::string("dungeons/biomes/") + name);
        for (const auto kind : {DungeonRoomType::Normal, DungeonRoomType::Treasure, DungeonRoomType::Boss, DungeonRoomType::Safe})
            for (const std::string& scene : biome->ScenesOf(kind)) {
                DungeonManager::Instance->SetCurrentDungeonDepth(3);
                const auto loaded = Engine::SceneLoader::Load(scene, Engine::SceneMode::Additional);
                Engine::SceneLoader::FinishAll();
                Frames(2);
                const auto room = Engine::FindFirst<Dungeon>();
                ASSERT_TRUE(room) << scene;
                DungeonManager::Instance->CurrentDungeon = room;
                room->Setup();
                Frames(2);
                EXPECT_EQ(room->DungeonRoomType, kind) << scene;
                EXPECT_TRUE(room->EntranceDoor && room->ExitDoor && room->EntranceDoor != room->ExitDoor) << scene;
                EXPECT_EQ(static_cast<int>(room->Enemies.size()), room->MaxEnemies()) << scene;
                for (const auto& enemy : room->Enemies)
                    EXPECT_GT((enemy->OriginalPosition - room->EntranceDoor->EntryPoint()).Length(), 6)
                        << scene << ": he is expected at the door";
                DungeonManager::Instance->CurrentDungeon = nullptr;
                Engine::SceneLoader::Unload(loaded);
                Engine::SceneLoader::FinishAll();
                Frames(2);
            }
    }
}

// What tables, gear and upgrades make of a run. dungeon_runs tells why.
TEST_F(DungeonRoomTests, FirstRunsEndAtDepthFiveAndUpgradesLeadFurther) {
    Begin();
    const auto play = [](DungeonRuns::Options options) {
        options.Runs = 100;
        DungeonRuns runs(std::move(options));
        runs.Play();
        return std::tuple(runs.MedianDepth(), runs.ShareThatReaches(10), runs.MeanEssence());
    };
    const auto [first, passesFirstBoss, essence] = play({});
    EXPECT_GE(first, 4);
    EXPECT_LE(first, 6);
    EXPECT_LT(passesFirstBoss, 0.35f);
    EXPECT_GE(essence, 25) << "the cheapest upgrade";

    using enum DungeonPermanentUpgrade;
    const auto [later, passes, more] = play({.Upgrades = {{MaxHealth, 2}, {Damage, 1}, {BloodFountainHeal, 1}, {BloodPotHeal, 4}}});
    EXPECT_GT(later, first);
    EXPECT_NEAR(passes, 0.5f, 0.17f) << "every second run, for 1000 essence";
}
