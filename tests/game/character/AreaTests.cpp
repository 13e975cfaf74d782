#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "engine/text/Localization.h"
#include "game/character/Player.h"
#include "game/world/areas/Area.h"
#include "game/world/areas/AreaID.h"
#include "game/world/scripting/Condition.h"
#include "tests/game/WorldTest.h"

namespace {

// Safe as long as the test says so.
class Peace : public World::ConditionalEvents::Condition {
public:
    static inline bool Holds = true;
    static inline Peace* Last = nullptr;
    Peace() { Last = this; }
    void Change(bool holds) {
        Holds = holds;
        Reevaluate();
    }

protected:
    bool IsConditionMetInternal() override { return Holds; }
};

}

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
    player.Owner().Add<Engine::Body>()->SetGravityScale(0);
    player.Owner().Add<Engine::CircleCollider>();
    player.Owner().SetPosition({0, 0, 0});
    Frames(3);
    EXPECT_TRUE(player.IsInSafeArea);
    Peace::Last->Change(false);
    EXPECT_FALSE(player.IsInSafeArea);
    EXPECT_FALSE(player.IsInNoMapArea);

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
    EXPECT_EQ(World::Area::GetArea(World::AreaID::Cemetery)->Name(), "Der Friedhof");
}
