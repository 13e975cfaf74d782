// Chests of a live event: where they lie, what they remember, and what an ambush leaves behind.
#include "game/backend/EventEntry.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/world/objects/EventChest.h"
#include "game/world/objects/EventChestManager.h"
#include "tests/game/ui/InterfaceTest.h"

using World::EventChest;
using World::EventChestManager;

class EventChestTests : public InterfaceTest {
protected:
    void Enter(float rewardChance) {
        StartWorldWithInterface(R"(
  Pools: {PoolManager: {_parentlessTransform: Pools}}
  Lanterns:
    World.EventChestManager:
      _eventId: HalloweenEvent
      _eventChestPrefab: world/LanternChest
      _simultaneousSpawns: 3
      _spawnPoints: [{SpawnPointsRoot: Places}]
      _randomRewards: [{rewardType: PrimaryCurrency, amount: 10}]
      _randomEnemies: [enemies/PumpkinHead]
      _rewardChance: )" +
            Engine::ToText(rewardChance) + R"(
    children:
      Places:
        children: {A: {position: 10 0}, B: {position: 20 0}, C: {position: 30 0}, D: {position: 40 0}, E: {position: 50 0}}
)");
        SettleWorld();
        _event = Engine::MakeShared<Backend::EventEntry>();
        _event->Id = "halloween-event";
        _event->StartDateUTC = "2024-01-01T00:00:00Z";
        _event->EndDateUTC = "2024-12-31T00:00:00Z";
        _event->Setup();
        Frames(2);
    }
    static Engine::Ref<EventChestManager> Lanterns() { return Find<EventChestManager>(); }
    static std::string Places() {
        std::string places;
        for (const auto& data : Lanterns()->Chests())
            places += std::to_string(static_cast<int>(data.Chest->Owner().Position().X)) +
                (data.Chest->Owner().ChildByName("Opened")->IsActive() ? "! " : " ");
        return places;
    }

    Engine::Shared<Backend::EventEntry> _event;
};

TEST_F(EventChestTests, LieWhereTheyLayUntilTheirTimeIsOver) {
    Enter(1);
    const std::string before = Places();
    ASSERT_EQ(Lanterns()->Chests().size(), 3u);
    const int gold = Services::Instance->Player->PrimaryCurrency();
    Lanterns()->Chests()[1].Chest->Open();
    EXPECT_EQ(Services::Instance->Player->PrimaryCurrency(), gold + 10);
    const std::string opened = Places();
    EXPECT_NE(opened, before);
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));

    Enter(1);
    EXPECT_EQ(Places(), opened) << "the same places, and the one that was opened stays open";
    Clock.SetUtcTicks(Clock.UtcTicks() + 31 * 60 * Engine::TimeSpan::TicksPerSecond);
    Frames(3);
    EXPECT_EQ(Lanterns()->Chests().size(), 3u);
    EXPECT_EQ(Places().find('!'), std::string::npos) << "new ones are closed";
}

TEST_F(EventChestTests, AnAmbushThatIsBrokenOffGivesEverythingBack) {
    Enter(0);
    Lanterns()->Chests()[0].Chest->Open();
    EXPECT_TRUE(Util::InputBlocking::ShouldBlockInput());
    EXPECT_TRUE(Character::StateMachine::StateMachine::GlobalPause());
    Seconds(0.7);
    EXPECT_TRUE(Lanterns()->Chests()[0].Enemy) << "somebody came out";
    Lanterns()->Owner().SetActive(false);
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput());
    EXPECT_FALSE(Character::StateMachine::StateMachine::GlobalPause());
}
