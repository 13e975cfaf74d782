/*
 * Moves a camera and a player along a row of grid cells and checks which scenery is active and
 * when input is blocked. The usual course is Enter, GoTo, a wait for the loading, and a comparison
 * of Seen with Of; the dungeon test builds its own world and leaves it for a while in between. The
 * other tests cover puddles in the rain, the arithmetic of the grid, and a sweep through the whole
 * game world for people who stand in walls or behind houses.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/Material.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/presentation/UIManager.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/characters/PatrolRoute.h"
#include "game/world/environment/DecorationGridStreamer.h"
#include "game/world/environment/FadeableBuilding.h"
#include "game/world/map/GenericMapMarker.h"
#include "tests/game/ui/InterfaceTest.h"

#include <set>

using World::DecorationGridConfig;

// Cells with a tree each, in a row from -50 to 150; the last one can't be loaded.
class SceneryTests : public InterfaceTest {
protected:
    static constexpr const char* Eye = R"(
  Eye: {tag: MainCamera, position: 10 10, Camera: }
  Scenery: {DecorationGridStreamer: {_config: world/cells}}
)";
    // Cells are 50 wide and counted from -800, so cell 15 reaches from -50 to 0 and cell 18 from
    // 100 to 150. Rows are counted from -250, which puts row 5 between 0 and 50. This has to run
    // before the world starts.
    void AddCells() {
        // The objects are stored inactive, so a cell shows up in Seen only once its things have
        // been switched on, not when it is merely loaded.
        for (int x = 15; x <= 18; ++x)
            AddContent(Engine::Format("scenes/cells/WorldCell_{0}_5.yaml", x),
                Engine::Format("objects: [{name: Tree {0}, active: false}, {name: Bush {0}, active: false}]", x));
        // Cell 19 is listed but gets no scene above, which is what makes its loading fail.
        AddContent("world/cells.yaml", "type: DecorationGridConfig\nPopulatedCells: [15 5, 16 5, 17 5, 18 5, 19 5]\n");
    }
    void Enter() {
        AddCells();
        StartWorld(1, Eye);
        SettleWorld();
    }
    // Both move together, because the scenery follows the camera while the blocked input concerns
    // the cell where the player is.
    void GoTo(float x) {
        Thing("Eye")->SetPosition({x, 10, -10});
        Services::Instance->Player->Owner().SetPosition({x, 10, 0});
    }
    // Two objects of the same name would count once here, so a cell that is loaded twice has to be
    // found through the open scenes instead.
    static std::set<std::string> Seen() {
        std::set<std::string> seen;
        for (const auto& root : Engine::AllRoots())
            if (root->IsActive() && (root->Name().starts_with("Tree") || root->Name().starts_with("Bush"))) seen.insert(root->Name());
        return seen;
    }
    // Of(15, 16) is Tree 15, Bush 15, Tree 16 and Bush 16. Comparing whole sets also catches a
    // cell that should have gone.
    static std::set<std::string> Of(int first, int second) {
        std::set<std::string> things;
        for (const int cell : {first, second})
            for (const char* thing : {"Tree {0}", "Bush {0}"}) things.insert(Engine::Format(thing, cell));
        return things;
    }
};

TEST_F(SceneryTests, ItComesAndGoesWithTheCamera) {
    Enter();
    EXPECT_EQ(Seen(), Of(15, 16));
    // At 60 the nearest corner is 50, between cells 16 and 17; at 10 it is 0, between 15 and 16.
    // The second visit asks again for cells that have been given up before.
    for (int visit = 0; visit < 2; ++visit) {
        GoTo(60);
        Seconds(4);
        EXPECT_EQ(Seen(), Of(16, 17)) << visit;
        GoTo(10);
        Seconds(4);
        EXPECT_EQ(Seen(), Of(15, 16)) << visit;
    }
}

TEST_F(SceneryTests, WhoWalksToAndFroOnABorderLoadsNothing) {
    Enter();
    for (const float x : {26.5f, 23.5f, 26.9f, 23.1f}) {  // the middle between two corners lies at 25
        GoTo(x);
        Seconds(1.5);
        EXPECT_EQ(Seen(), Of(15, 16)) << x;
    }
    // 26.9 was 1.9 beyond the middle and changed nothing; 27.5 is 2.5 beyond it and must. This
    // slack keeps small steps around the middle from loading cells again and again.
    GoTo(27.5f);
    Seconds(3);
    EXPECT_EQ(Seen(), Of(16, 17));
}

TEST_F(SceneryTests, ThePlayerWaitsForHisCellButNotForOneThatCannotCome) {
    Enter();
    // 120 lies in cell 18, which was not needed at the start, so he must not walk until it has
    // come.
    GoTo(120);
    Frames(2);
    EXPECT_TRUE(Util::InputBlocking::ShouldBlockInput(false));
    Seconds(3);
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
    // Announced before the walk that causes it. 160 lies in cell 19, and a failed load has to end
    // the wait just as a finished one does, or he could not move again.
    ExpectError("WorldCell_19_5");
    GoTo(160);
    Seconds(3);
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
}

TEST_F(SceneryTests, ADungeonBetweenTwoWalksChangesNothing) {
    using World::Dungeons::DungeonManager;
    AddCells();
    StartWorldWithInterface(std::string(WayBelow) + Eye);
    Services::Instance->DungeonPlayer = Engine::FindFirst<Character::DungeonPlayer>(true);
    SettleWorld();
    const auto travel = [this] {
        // The limit of 1500 frames lets a journey that is stuck end in a failed check and not in a
        // test that hangs.
        for (int frame = 0; frame < 1500 && DungeonManager::IsLoadingOrUnloadingDungeon(); ++frame) Frames(1);
    };
    GoTo(60);
    Frames(10);  // half of it is there
    DungeonManager::Instance->EnterDungeon();
    travel();
    ASSERT_TRUE(DungeonManager::IsInDungeon());
    Services::Instance->UIManager()->DungeonLootPopup->Close();
    Thing("Eye")->SetPosition({110, 10, -10});  // wherever the rooms are, the world's scenery waits
    Seconds(3);
    // A camera at 110 would otherwise call for cells 17 and 18. That 16 and 17 are there shows
    // that it is not followed now, and that the loading under way at the entrance was still
    // finished.
    EXPECT_EQ(Seen(), Of(16, 17));
    DungeonManager::Instance->PauseDungeon();
    travel();
    GoTo(10);
    Seconds(4);
    EXPECT_EQ(Seen(), Of(15, 16));
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
    std::set<std::string> names;
    // insert reports false for a name that is already in the set, so a cell loaded both before and
    // after the dungeon is found here.
    for (const auto& scene : Engine::Scene::Open()) EXPECT_TRUE(names.insert(scene->Name()).second) << scene->Name() << " is open twice";
}

TEST_F(SceneryTests, EveryPuddleFillsWhileItRainsAndDriesUp) {
    StartWorld(1, "  Rain: {template: world/Rain}\n");
    SettleWorld();
    // The times add up: the puddles are looked at 5, 35 and 95 seconds after the world has
    // settled.
    const struct {
        double Seconds;
        bool IsWet;
    } cases[] = {{5, false}, {30, true}, {60, false}};
    for (const auto& each : cases) {
        Seconds(each.Seconds);
        for (int i = 1; i <= 5; ++i) {
            const auto puddle = Find<Engine::SpriteRenderer>(Engine::Format("Puddle {0}", i));
            // Two booleans are compared: a wet puddle has to be above 0.9, and a dry one may have
            // any value up to that.
            EXPECT_EQ(puddle->SharedMaterial()->Float("_SpecularIntensity") > 0.9f, each.IsWet) << i << " after " << each.Seconds;
        }
    }
}

TEST(DecorationGrid, CellsAreFoundByRoundingDown) {
    using Cell = DecorationGridConfig::Cell;
    EXPECT_EQ(DecorationGridConfig::WorldToCell({-800, -250}), (Cell{0, 0}));
    // One hundredth left of the edge is -0.0002 of a cell. Rounding down gives -1, while cutting
    // off the fraction would give 0 and make that cell too wide.
    EXPECT_EQ(DecorationGridConfig::WorldToCell({-800.01f, -250}), (Cell{-1, 0}));
    // Half a cell is 25, so the center is at -800 + 25 = -775 and -250 + 25 = -225.
    EXPECT_EQ(DecorationGridConfig::CellCenter({0, 0}), Engine::Vector2(-775, -225));
    Cell cell;
    // There and back through the name, with a negative number, because the sign has to survive
    // too.
    EXPECT_TRUE(DecorationGridConfig::TryParseCell(DecorationGridConfig::CellSceneName(3, -2), cell));
    EXPECT_EQ(cell, (Cell{3, -2}));
    for (const char* name : {"WorldCell_3", "WorldCell_a_1", "WorldCell_1_2_3", "WorldCell_1_", "Village"})
        EXPECT_FALSE(DecorationGridConfig::TryParseCell(name, cell)) << name;
}

TEST_F(SceneryTests, NobodyStandsInAWallOrBehindAHouse) {
    EnterWorld();
    // The steps of 44 and 32 are twice these halves, so the six by three places touch without a
    // gap and cover x from -154 to 110 and y from -48 to 48.
    const Engine::Vector2 half{22, 16};  // of a place
    const std::size_t signs = Engine::FindAll<Map::GenericMapMarker>().size();
    std::size_t walls = 0;
    for (float x = -132; x <= 88; x += 44)
        for (float y = -32; y <= 32; y += 32) {
            Services::Instance->Player->Owner().SetPosition({x, y});
            Seconds(0.6);  // its scenery comes
            EXPECT_EQ(Engine::FindAll<Map::GenericMapMarker>().size(), signs) << "the map shows what is there also from afar";
            std::vector<Engine::Ref<Engine::Collider>> solid, hidden;
            // Colliders of characters are left out, or people would be found standing in
            // themselves.
            for (const auto& collider : Engine::FindAll<Engine::Collider>())
                if (!collider->IsTrigger() && !collider->Owner().FindAbove<Character::Character>()) solid.push_back(collider);
            for (const auto& building : Engine::FindAll<World::FadeableBuilding>())
                for (const auto& behind : building->Owner().FindAllBelow<Engine::BoxCollider>())  // a tree's crown is round, and hides half
                    if (behind->Owner().Name() == "Behind") hidden.push_back(behind);
            walls += solid.size();
            const auto check = [&](const Engine::Object& who, Engine::Vector2 at) {
                // Scenery is there only around the player, so whoever is further off would be
                // compared with walls that have not come. He is checked from the place that he
                // belongs to.
                if (std::abs(at.X - x) > half.X || std::abs(at.Y - y) > half.Y) return;
                for (const auto& wall : solid) EXPECT_FALSE(wall->Contains(at)) << who.Path() << " in " << wall->Owner().Path();
                if (who.Name().starts_with("Bat")) return;  // they hang in trees
                for (const auto& place : hidden) EXPECT_FALSE(place->Contains(at)) << who.Path() << ": " << place->Owner().Path();
            };
            for (const auto& npc : Character::NPCManager::Instance->AllNpcs())
                if (npc->Owner().IsActiveInHierarchy()) check(npc->Owner(), npc->Owner().Position());
            // The points of a route are checked like places where somebody stands, since a walker
            // gets to them later.
            for (const auto& route : Engine::FindAll<Character::PatrolRoute>())
                if (!route->Owner().Name().starts_with("Bat"))  // they fly
                    for (const auto& entry : route->PatrolData()) check(route->Owner(), entry.WorldPosition);
        }
    // With no walls loaded, the checks above would pass without testing anything. The sum runs
    // over eighteen places and may count a wall more than once.
    EXPECT_GT(walls, 5000u);
}
