// Chests of a live event: where they lie, what they remember, and what an ambush leaves behind.
#include "engine/object/Format.h"
#include "game/backend/EventEntry.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/world/objects/EventChest.h"
#include "game/world/objects/EventChestManager.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/HUD.h"
#include "tests/game/battles/FightTest.h"

using World::EventChestManager;

// Builds a world with a manager that lays three lantern chests on five possible places, and an
// event that brings them out. It extends the fight fixture because a chest may hold an ambush
// instead of a reward.
class EventChestTests : public FightTest {
protected:
    EventChestTests() : FightTest(0) {}
    // The chance decides what a chest does: 1 gives the ten gold, 0 starts an ambush. The slot
    // chooses the save, so a new one knows of no opened chests.
    void Enter(float rewardChance, int slot = 1) {
        StartWorldWithInterface(R"(
  Pools: {PoolManager: {_parentlessTransform: Pools}}
  Fights: {template: templates/Fights}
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
)",
            "", slot);
        SettleWorld();
        _event = Engine::MakeShared<Backend::EventEntry>();
        _event->Id = "halloween-event";
        _event->StartDateUTC = "2024-01-01T00:00:00Z";
        _event->EndDateUTC = "2024-12-31T00:00:00Z";
        // Has to follow the dates, which are given as text; the ambush test changes the end and
        // calls it again for the same reason.
        _event->Setup();
        // The chests appear only after the manager has seen the event, and the tests reach for
        // them right after Enter.
        Frames(2);
        // Both belong to the world just started and must be set again at each Enter.
        Fight = Battles::BattleController::PVEInstance;
        Player = Services::Instance->Player;
    }
    static Engine::Ref<EventChestManager> Lanterns() { return Engine::FindFirst<EventChestManager>(); }
    // Writes each chest as its X position, with a mark if it is open, in the manager's order: "10
    // 30! 50 ". Comparing two such texts compares places, order and state in one go.
    static std::string Places() {
        std::string places;
        for (const auto& data : Lanterns()->Chests())
            places += std::to_string(static_cast<int>(data.Chest->Owner().Position().X)) +
                (data.Chest->Owner().ChildByName("Opened")->IsActive() ? "! " : " ");
        return places;
    }

    // An ambush blocks input, pauses everybody and hides the HUD. The world is his again only when
    // all three are undone; the HUD uses a counter, which has to be back at exactly 0.
    static bool IsWorldHis() {
        return !Util::InputBlocking::ShouldBlockInput() && !Character::StateMachine::StateMachine::GlobalPause() &&
            UIManager::Current()->HUD->HideHudCounter() == 0;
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
    // 31 minutes, given in ticks. After that the chests are replaced, again by three.
    Clock.SetUtcTicks(Clock.UtcTicks() + 31 * 60 * Engine::TimeSpan::TicksPerSecond);
    Frames(3);
    EXPECT_EQ(Lanterns()->Chests().size(), 3u);
    EXPECT_EQ(Places().find('!'), std::string::npos) << "new ones are closed";
}

TEST_F(EventChestTests, AnAmbushIsWonLostOrOutlivesItsEvent) {
    int slot = 0;
    for (const bool wins : {true, false})
        for (const bool isOver : {false, true}) {
            SCOPED_TRACE(testing::Message() << (wins ? "won" : "lost") << (isOver ? ", and over" : ""));
            // Each of the four cases gets its own slot, or the chests opened in one would be
            // remembered in the next.
            Enter(0, ++slot);  // somebody who hasn't had them
            const std::string before = Places();
            Player->SetCharacterStat(Character::CharacterStat::MaxHealth, 500);
            Player->SetHealth(500);
            // Read at each call, as the enemy is there only after the ambush has begun.
            const auto enemy = [] { return Lanterns()->Chests().at(0).Enemy; };
            Lanterns()->Chests()[0].Chest->Open();
            Seconds(2);
            ASSERT_TRUE(Fight->IsBattleActive() && enemy());
            if (isOver) {
                // The event is ended in the middle of the fight. The enemy has to stay until the
                // fight is decided; only then may the chests go.
                _event->EndDateUTC = "2024-01-02T00:00:00Z";
                _event->Setup();
                Seconds(1);
                ASSERT_TRUE(enemy()) << "never below a fight";
            }
            (wins ? Engine::Ref<Character::Character>(enemy()) : Player)->SetHealth(1);
            // One side was just left with a single point of health, which settles who loses when
            // the fight is played out.
            FightOn();
            // The slot is new, so the count of deaths starts at 0.
            EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->playerDeaths, wins ? 0 : 1);
            Seconds(4);
            UIManager::Current()->ConfirmPopup->ResetAndHide();  // what one is told of his first death
            EXPECT_TRUE(IsWorldHis());
            // An ended event takes its chests along whoever won. Otherwise a victory opens the
            // chest, and a defeat leaves it as it was, to be tried again.
            if (isOver) EXPECT_TRUE(Lanterns()->Chests().empty());
            else if (wins) EXPECT_NE(Places(), before) << "it counts as opened";
            else EXPECT_EQ(Places(), before) << "closed, and in its place";
        }
}

// By the time that it takes: smoke, an enemy, his look.
TEST_F(EventChestTests, AnAmbushThatIsBrokenOffGivesEverythingBack) {
    // The first moment lies before the enemy appears, the other two after it, so the ambush is
    // broken off at different stages.
    for (const double moment : {0.1, 0.7, 1.3}) {
        SCOPED_TRACE(moment);
        Enter(0);
        Lanterns()->Chests()[0].Chest->Open();
        Seconds(moment);
        EXPECT_TRUE(Util::InputBlocking::ShouldBlockInput());
        EXPECT_TRUE(Character::StateMachine::StateMachine::GlobalPause());
        // Exactly one: the ambush hides the HUD once, so a single release is enough to show it
        // again.
        EXPECT_EQ(UIManager::Current()->HUD->HideHudCounter(), 1);
        EXPECT_EQ(static_cast<bool>(Lanterns()->Chests()[0].Enemy), moment > 0.5);
        // Deactivating the manager cuts the ambush short, and what it took must be given back at
        // that moment, with no frame in between.
        Lanterns()->Owner().SetActive(false);
        EXPECT_TRUE(IsWorldHis());
    }
}

TEST_F(EventChestTests, AnAmbushThatFailsGivesEverythingBack) {
    Enter(0);
    Lanterns()->Chests()[0].Chest->Open();
    // The chest vanishes right after it was opened, so the ambush already under way runs into an
    // error. Input, pause and HUD must be released on that path too.
    Lanterns()->Chests()[0].Chest->Owner().Destroy();
    ExpectError("none was used");
    Seconds(1);
    EXPECT_TRUE(IsWorldHis());
}
