/*
 * Walks a player in and out of areas and checks what they change: his flags and speed, the areas
 * he has discovered, the music and the displayed name. Small worlds written as scene text serve
 * for single rules, and the village entered through EnterSquare for the whole. After he is moved,
 * frames or a fraction of a second must pass before the areas notice. A condition of the tests'
 * own can change its answer while he stands still.
 */
#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "engine/physics/NavigationSurface.h"
#include "engine/text/Localization.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/save/SaveManager.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/util/NavMeshHelper.h"
#include "game/world/areas/Area.h"
#include "game/world/areas/AreaID.h"
#include "game/world/scripting/Condition.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

namespace {

// Safe as long as the test says so.
class Peace : public World::ConditionalEvents::Condition {
public:
    // Static because the scene creates the condition from its type name and the test can't hand it
    // a value. It has to be set before StartWorld.
    static inline bool Holds = true;
    // The instance built last, which is how the test reaches the one that the scene made. It owns
    // nothing and is of use only while that scene lives.
    static inline Peace* Last = nullptr;
    Peace() { Last = this; }
    // The new value has to be stored first, because Reevaluate is what makes the area ask again.
    void Change(bool holds) {
        Holds = holds;
        Reevaluate();
    }

protected:
    bool IsConditionMetInternal() override { return Holds; }
};

}

// Makes the class known by name, so that "type: Peace" in the scene text can create it.
REFLECT(Peace, World::ConditionalEvents::Condition)
END

class AreaTests : public WorldTest {};

TEST_F(AreaTests, SafetyMayEndWhileHeStandsThere) {
    Peace::Holds = true;
    StartWorld(1, R"(
  Camp:
    BoxCollider: {_isTrigger: true, _size: 9 9}
    Area: {_areaID: ArmyCamp, _name: Camp, _safeAreaCondition: {type: Peace}}
  Cave:
    position: 50 0
    BoxCollider: {_isTrigger: true, _size: 9 9}
    Area: {_areaID: GlacierCave, _name: Cave, _isCave: true}
)");
    SettleWorld();
    auto& player = *Character::Player::Current();
    // Without this he would fall out of the area while the frames pass.
    player.Owner().Add<Engine::Body>()->SetGravityScale(0);
    player.Owner().Add<Engine::CircleCollider>();
    player.Owner().SetPosition({0, 0, 0});
    Frames(3);
    EXPECT_TRUE(player.IsInSafeArea);
    Peace::Last->Change(false);
    // No frame passes in between: the change reaches the player through Reevaluate itself, without
    // his leaving or entering anything.
    EXPECT_FALSE(player.IsInSafeArea);
    EXPECT_FALSE(player.IsInNoMapArea);

    // The boxes are 9 wide and their centres 50 apart, so he can't be in both. One current area
    // therefore means that he has left the camp.
    player.Owner().SetPosition({50, 0, 0});
    Frames(3);
    EXPECT_TRUE(player.IsInCave && player.IsInNoMapArea && player.IsInNoFogClearArea);
    EXPECT_EQ(player.CurrentAreas.size(), 1u);
}

TEST_F(AreaTests, EachPlayerReadsItsNameInHisLanguage) {
    StartWorld(1, "  Graves: {BoxCollider: {_isTrigger: true}, Area: {_areaID: Cemetery, _name: Areas/Cemetery}}\n");
    SettleWorld();
    EXPECT_EQ(World::Area::GetArea(World::AreaID::Cemetery)->Name(), "The Cemetery");
    Engine::Localization::Select("de");
    // The same area in the same world: the name is looked up when it is asked for, not kept from
    // loading.
    EXPECT_EQ(World::Area::GetArea(World::AreaID::Cemetery)->Name(), "Der Friedhof");
}

TEST_F(AreaTests, ThePlayerStandsInAVillageWithMusicAndWays) {
    const auto music = [] {
        Audio::MusicData top;
        return Audio::MusicManager::Instance->TryGetTopMusicData(top) ? top.SoundEvent->Key() : "";
    };
    EnterSquare();
    const auto player = Services::Instance->Player;
    const Engine::Vector3 seen = Engine::Camera::Main()->WorldToViewport(player->Owner().Position());
    EXPECT_NEAR(seen.X, 0.5f, 0.1f);
    EXPECT_NEAR(seen.Y, 0.5f, 0.1f);
    EXPECT_EQ(music(), "music/VillageForceRandomStart");
    EXPECT_EQ(Engine::FindAll<UI::InspectOnlineCharacter>(true).size(), 1u) << "the scene's figure belongs to the template's page";

    // Around the well.
    Util::NavMeshHelper::Instance->RebuildNavMesh(player->Owner().Position());
    Engine::NavigationPath path;
    EXPECT_TRUE(Engine::NavigationSurface::FindPath({3.2f, -0.4f}, {3.2f, 3.6f}, path));
    // A straight way has only its start and its end as corners, so more than two means that the
    // path bends round something.
    EXPECT_GT(path.Corners.size(), 2u);

    player->Owner().SetPosition({-24, 4, 0});  // in the forest
    Seconds(0.2);
    EXPECT_EQ(music(), "music/Wilds");
}

TEST_F(AreaTests, TheVillageIsSafeAndOutsideHeHurries) {
    EnterSquare();
    auto& player = *Services::Instance->Player;
    EXPECT_TRUE(player.IsInSafeArea);
    EXPECT_EQ(player.GetMovementSpeedMultiplier(), 1);
    EXPECT_THAT(player.DiscoveredAreas, testing::ElementsAre(World::AreaID::DuraruruvuVillage));
    player.Owner().SetPosition({19.5f, 0, 0});  // on the road to the next place
    Seconds(0.2);
    EXPECT_FALSE(player.IsInSafeArea);
    EXPECT_GT(player.GetMovementSpeedMultiplier(), 1);
    EXPECT_TRUE(player.CurrentAreas.empty());

    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(false, false));
    EnterSquare();
    // The player is fetched anew after the square is entered again. Exactly one entry shows both
    // that the discovery was saved and that coming back doesn't add it twice.
    EXPECT_THAT(Services::Instance->Player->DiscoveredAreas, testing::ElementsAre(World::AreaID::DuraruruvuVillage));
}
