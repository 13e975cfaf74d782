/*
 * Loads the room scenes of two biomes one after another into a small test world and checks that
 * each has the doors, enemies and walkable ways a run needs. ForEachRoom loads a room, hands it to
 * the test's callback and unloads it again, so the tests hold only the checks. Begin has to run
 * first, as it starts the world with the manager that ForEachRoom writes to. The last test plays a
 * hundred runs per set of options and judges their statistics.
 */
#include "bench/dungeons/DungeonRuns.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Screen.h"
#include "engine/object/Object.h"
#include "engine/physics/NavigationSurface.h"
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

#include <algorithm>
#include <cstdlib>

using namespace World::Dungeons;

// With LODESTAR_ROOMS=rooms.png all thirty rooms are drawn on one sheet: no two may be taken for the same place.
class DungeonRoomTests : public WorldTest {
protected:
    static constexpr int Columns = 5, Rows = 6, Width = 480, Height = 360;
    static inline const char* const SheetFile = std::getenv("LODESTAR_ROOMS");

    DungeonRoomTests() : WorldTest(SheetFile ? Engine::Display::Offscreen : Engine::Display::None) {
        if (SheetFile) Engine::Screen::Simulate(Engine::Screen::Device{Height, Width});
    }
    void Draw(int room) {
        if (!SheetFile) return;
        Frames(60);  // somebody may still be dressing
        // The sheet is static, so it gathers the rooms over all calls. It is saved after each
        // room, which leaves the earlier ones on disk if a later one fails.
        static Engine::Picture sheet(Columns * Width, Rows * Height);
        const Engine::Picture seen = Engine::Screen::Read();
        // Cells are filled from the left, with the first rooms in the highest rows: room 7 falls
        // in column 2 of row 1, so left is 960 and bottom is (6 - 1 - 1) * 360 = 1440. Room 30
        // would get a negative bottom, so more than thirty rooms need more Rows.
        const int left = room % Columns * Width, bottom = (Rows - 1 - room / Columns) * Height;
        for (int y = 0; y < Height; ++y) std::copy_n(seen.At(0, y), Width * seen.Channels, sheet.At(left, bottom + y));
        sheet.Save(SheetFile);
    }
    void Begin() {
        StartWorld(1, R"(
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose: {active: false}
  Diver: {active: false, DungeonPlayer: }
  Dungeons: {DungeonManager: {_dungeonData: dungeons/tables}}
  Fight: {BattleController: {_battleType: PVE, _battleTurnManager: Fight}, BattleTurnManager: }
  Eye: {tag: MainCamera, position: 0 1000 -10, Camera: {_orthographicSize: 21}}
  Ways:
    NavigationSurface: {_area: Area}
    children: {Area: {BoxCollider: {_isTrigger: true, _size: 80 80}}}
)");
        // The diver is inactive in the scene above, so the search has to include inactive objects.
        Services::Instance->DungeonPlayer = Engine::FindFirst<Character::DungeonPlayer>(true);
        Frames(2);
    }
    // All thirty, as they lie on the disk.
    void ForEachRoom(const std::function<void(Dungeon&, DungeonRoomType)>& look) {
        DungeonManager::Instance->CurrentRunData = Engine::MakeShared<DungeonRunData>();
        DungeonManager::Instance->SetCurrentDungeonDepth(3);
        for (const char* const name : {"Cellars", "NightBelow"}) {
            const auto biome = Engine::LoadAsset<DungeonBiome>(std::string("dungeons/biomes/") + name);
            for (const auto kind : {DungeonRoomType::Normal, DungeonRoomType::Treasure, DungeonRoomType::Boss, DungeonRoomType::Safe})
                for (const std::string& scene : biome->ScenesOf(kind)) {
                    SCOPED_TRACE(scene);
                    const auto loaded = Engine::SceneLoader::Load(scene, Engine::SceneMode::Additional);
                    Engine::SceneLoader::FinishAll();
                    Frames(2);
                    // FindFirst can't tell rooms apart, so only one may be loaded here. That is
                    // why the loop finishes the unloading and lets two frames pass before the next
                    // scene.
                    const auto room = Engine::FindFirst<Dungeon>();
                    // A failure here ends ForEachRoom, so the rooms after this one are not looked
                    // at.
                    ASSERT_TRUE(room);
                    DungeonManager::Instance->CurrentDungeon = room;
                    look(*room, kind);
                    DungeonManager::Instance->CurrentDungeon = nullptr;
                    Engine::SceneLoader::Unload(loaded);
                    Engine::SceneLoader::FinishAll();
                    Frames(2);
                }
        }
    }
};

TEST_F(DungeonRoomTests, EachRoomHasWhatItsKindNeeds) {
    Begin();
    int number = 0;
    ForEachRoom([&](Dungeon& room, DungeonRoomType kind) {
        room.Setup();
        Frames(2);
        EXPECT_EQ(room.DungeonRoomType, kind);
        EXPECT_TRUE(room.EntranceDoor && room.ExitDoor && room.EntranceDoor != room.ExitDoor);
        EXPECT_EQ(static_cast<int>(room.Enemies.size()), room.MaxEnemies());
        for (const auto& enemy : room.Enemies)
            EXPECT_GT((enemy->OriginalPosition - room.EntranceDoor->EntryPoint()).Length(), 6) << "he is expected at the door";
        Draw(number++);
    });
}

TEST_F(DungeonRoomTests, EachDoorCanBeReachedFromEachOther) {
    Begin();
    const auto ways = Engine::FindFirst<Engine::NavigationSurface>();
    ForEachRoom([&](Dungeon& room, DungeonRoomType) {
        // At worst all comes that may come.
        for (const auto& piece : room.Owner().Children())
            if (piece->Name().starts_with("Piece ")) piece->SetActive(true);
        Frames(2);
        // The ground is rebuilt only after the pieces are active and two frames have passed;
        // otherwise the paths could lead through what they block.
        ways->RebuildAround(room.Owner().Position());
        const auto doors = room.Owner().FindAllBelow<DungeonDoor>(true);
        ASSERT_GE(doors.size(), 4u);
        for (const auto& from : doors)
            for (const auto& to : doors) {
                Engine::NavigationPath way;
                ASSERT_TRUE(Engine::NavigationSurface::FindPath(from->EntryPoint(), to->EntryPoint(), way)) << from->Owner().Name();
                // A path that was found may still stop short of its goal, so its last corner has
                // to lie within half a unit of the door.
                EXPECT_LT(Engine::Vector2::Distance(way.Corners.back(), to->EntryPoint()), 0.5f) << to->Owner().Name();
            }
    });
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
    // The share that gets to depth 10 may lie between 0.33 and 0.67, while for the first runs it
    // has to stay below 0.35.
    const auto [later, passes, more] = play({.Upgrades = {{MaxHealth, 2}, {Damage, 1}, {BloodFountainHeal, 1}, {BloodPotHeal, 4}}});
    EXPECT_GT(later, first);
    EXPECT_NEAR(passes, 0.5f, 0.17f) << "every second run, for 1000 essence";
}
