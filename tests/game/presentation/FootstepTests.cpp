/*
 * Checks which footstep a pair of boots leaves on overlapping grounds, and how a print fades and
 * returns to use. The fixture defines boots that know Ice and Earth, then lays out round trigger
 * areas and a pool for the prints. Step adds one footstep and tells the new one apart by comparing
 * what exists before and after.
 */
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Scene.h"
#include "game/core/Services.h"
#include "game/presentation/Footstep.h"
#include "game/presentation/FootstepManager.h"
#include "game/presentation/TextureFootsteps.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Character::Footstep;

class FootstepTests : public WorldTest {
protected:
    void SetUp() override {
        WorldTest::SetUp();
        AddContent("feet/Boots.yaml", R"(
type: TextureFootsteps
_footstepsByTag:
  - {Tag: Ice, FootstepWalk: characters/person/steps/Stone}
  - {Tag: Earth, FootstepWalk: characters/person/steps/Earth, FootstepRun: characters/person/steps/Grass}
)");
        OpenScene(R"(
objects:
  Pools: {PoolManager: {_parentlessTransform: Loose}, children: {Loose: }}
  Steps: {FootstepManager: }
  Carpet: {CircleCollider: {_isTrigger: true, _radius: 9}, FootstepSurface: {_footstepTag: Carpet}}
  Pond: {position: 5 0, CircleCollider: {_isTrigger: true, _radius: 1}, FootstepSurface: {_footstepTag: Ice}}
  Path: {CircleCollider: {_isTrigger: true, _radius: 7}, FootstepSurface: {_footstepTag: Earth}}
)");
        Frames(2);
        // This flag is shared by all tests, so the destructor sets it back to true.
        Services::IsStarting = false;
    }
    ~FootstepTests() override { Services::IsStarting = true; }
    // The ground that is heard.
    static std::string Step(float x, bool isRunning) {
        const auto before = Engine::FindAll<Footstep>();
        Character::FootstepManager::Instance->AddFootstepAt(
            {x, 0}, isRunning, nullptr, Engine::LoadAsset<Character::TextureFootsteps>("feet/Boots"));
        for (const auto& step : Engine::FindAll<Footstep>())
            if (std::ranges::find(before, step) == before.end()) return step->Name();
        return "nothing";
    }
};

TEST_F(FootstepTests, TheFirstGroundThatTheFeetKnowIsHeard) {
    const struct {
        float X;
        bool IsRunning;
        const char* Heard;
    } cases[] = {
        {0, false, "Earth"}, {0, true, "Grass"}, {5, false, "Stone"}, {5, true, "Grass"}, {8, false, "nothing"}, {20, false, "nothing"}};
    for (const auto& each : cases) EXPECT_THAT(Step(each.X, each.IsRunning), testing::StartsWith(each.Heard)) << each.X << each.IsRunning;
}

TEST_F(FootstepTests, APrintFadesAndTheNextOneIsFresh) {
    Step(0, false);
    const auto print = Engine::FindAll<Footstep>().at(0)->Owner().FindBelow<Engine::SpriteRenderer>();
    const float fresh = print->Alpha();
    EXPECT_GT(fresh, 0);
    // A print is still there after 5.5 seconds and gone after 6.5, so changing its lifetime means
    // changing these waits.
    Seconds(5.5);
    EXPECT_LT(print->Alpha(), fresh);
    EXPECT_TRUE(print->Owner().IsActiveInHierarchy());
    Seconds(1);
    EXPECT_FALSE(print->Owner().IsActiveInHierarchy());
    Step(0, false);
    EXPECT_TRUE(print->Owner().IsActiveInHierarchy()) << "the same one, used again";
    EXPECT_EQ(print->Alpha(), fresh);
}
