// Whole fights, from the first growl to the loot.
#include "tests/game/battles/FightTest.h"

#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/Damage.h"
#include "game/character/statemachine/DisabledState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/items/HandHeldMechanicType.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"

using Battles::BattleController, Battles::BattlePhase;
using Character::CharacterStat;

class SingleFightTests : public FightTest {
protected:
    SingleFightTests() : FightTest(5) {
        // The maximum goes up first, so that 200 isn't above it when the health is set.
        Player->SetCharacterStat(CharacterStat::MaxHealth, 200);
        Player->SetHealth(200);
    }
    // In the next turn of the player he does nothing more.
    void EndWith(const std::function<void()>& change) {
        // A failed ASSERT leaves this helper alone; the test that called it goes on.
        ASSERT_TRUE(WaitForPlayersTurn());
        change();
        Fight->SkipTurn();
        // Bounded, so that a fight without an end fails the next check instead of hanging the
        // test.
        for (int i = 0; i < 1000 && Fight->IsBattleActive(); ++i) Frames(1);
        EXPECT_FALSE(Fight->IsBattleActive());
        Seconds(2);
    }
};

TEST_F(SingleFightTests, AVictoryBringsExperienceAndFreesTheWorld) {
    const int experience = Player->XP();
    const auto place = Player->Owner().Position();
    Fight->StartEnemyFight(Wolf());
    EXPECT_EQ(Fight->BattlePhase(), BattlePhase::Setup);
    // From the setup on nothing may be saved; the same question is asked again after the loot,
    // when it must be allowed.
    EXPECT_FALSE(Core::SaveManager::Instance->CanSave());
    FightOn();
    Seconds(3);
    // The 5 is the _experience that FightTest writes for each wolf.
    EXPECT_EQ(Player->XP(), experience + 5);
    EXPECT_EQ(Wolf()->TimesKilled, 1);
    EXPECT_FALSE(Wolf()->Owner().IsActive());
    EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
    // The fight may move him about, but has to bring him back to within half a unit.
    EXPECT_LT((Player->Owner().Position() - place).Length(), 0.5f);
}

TEST_F(SingleFightTests, EachEndPaysAndPlacesEverybody) {
    // Flight and defeat take him here; the other ends leave him at -1 1 0, where he is put before
    // each case.
    const auto spawn = Engine::Vector3(12, -3, 0);
    Player->SetXP(100);  // level 2: a death costs 20
    // A mark in the table and not a health: it stands for whatever his maximum is when the case
    // has ended.
    constexpr int Healed = -1;
    const struct {
        const char* Name;
        std::function<void(Character::Enemy& wolf)> Change;
        bool AtSpawn;
        // Deaths run on from case to case, as all share one save: 0, 0, 1, 2, 2. Gold and
        // Experience belong to the single case, since the gold is set to 1000 and the experience
        // noted before each fight.
        int Health, Gold, Deaths, Experience;
    } cases[] = {
        {"flight", [this](auto&) { Fight->PlayerFleeing = true; }, true, 150, 1000, 0, 0},
        {"nobody shall lose", [this](auto&) { Fight->PlayerWon = Fight->OpponentWon = true; }, false, 150, 1000, 0, 0},
        {"defeat", [this](auto&) { Player->SetHealth(0); }, true, Healed, 980, 1, 0},
        {"both dead, the player first",
            [this](auto& wolf) {
                // The order of the two lines is what is tested: he falls first, so it counts as a
                // defeat, with 980 gold, the spawn and no experience.
                Player->SetHealth(0);
                wolf.SetHealth(0);
            },
            true, Healed, 980, 2, 0},
        {"both dead, the wolf first",
            [this](auto& wolf) {
                // Turned round, it is a victory: he stays where he was with 1 health, keeps his
                // 1000 gold and gets the wolf's 5 experience, and the deaths stay at 2.
                wolf.SetHealth(0);
                Player->SetHealth(0);
            },
            false, 1, 1000, 2, 5},
    };
    int number = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Name);
        // A new wolf for each case, as the one before may be dead; the five cases use up the five
        // wolves of the fixture.
        const auto wolf = Wolf(++number);
        const auto home = wolf->Owner().Position();
        Player->Owner().SetPosition({-1, 1, 0});
        Player->SetHealth(150);
        Player->SetPrimaryCurrency(1000);
        const int experience = Player->XP();
        Fight->StartFight(Player, wolf);
        EndWith([&] { c.Change(*wolf); });
        const auto place = c.AtSpawn ? spawn : Engine::Vector3(-1, 1, 0);
        EXPECT_LT((Player->Owner().Position() - place).Length(), 0.5f);
        EXPECT_EQ(Player->Health(), c.Health == Healed ? Player->MaxHealth() : c.Health);
        EXPECT_EQ(Player->PrimaryCurrency(), c.Gold);
        EXPECT_EQ(Player->XP() - experience, c.Experience);
        const auto saved = Core::SaveManager::Instance->LastSavedDataDTO();  // whoever closes the game now goes on with this
        EXPECT_EQ(saved->playerDeaths, c.Deaths);
        EXPECT_EQ(saved->playerPrimaryCurrency, c.Gold);
        EXPECT_EQ(saved->playerTotalXP - experience, c.Experience);
        // True for the first two cases, in which the wolf lives on and has to be back at his own
        // place.
        if (c.Deaths == 0) {
            EXPECT_LT((wolf->Owner().Position() - home).Length(), 0.5f);
        }
        EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
    }
}

TEST_F(SingleFightTests, ADamagedSaveCountsNoFurther) {
    // One more would overflow an int, so both counters have to stay where they are.
    constexpr int Most = std::numeric_limits<int>::max();
    const auto save = Core::SaveManager::Instance->SaveDataDTO;
    save->wonPveFights = save->playerDeaths = Most;
    Fight->StartFight(Player, Wolf(1));
    // The first fight is won and would raise wonPveFights, the second is lost and would raise
    // playerDeaths.
    EndWith([&] { Wolf(1)->SetHealth(0); });
    Fight->StartFight(Player, Wolf(2));
    EndWith([&] { Player->SetHealth(0); });
    EXPECT_EQ(save->wonPveFights, Most);
    EXPECT_EQ(save->playerDeaths, Most);
}

namespace {
// Fails the first time it has to work, and at its end.
class BrokenEffect : public Battles::StatusEffects::StatusEffect {
public:
    explicit BrokenEffect(Engine::Ref<Character::Character> target) : StatusEffect(target, target, 20) {}
    Battles::StatusEffects::StatusEffectId StatusEffectId() const override { return Battles::StatusEffects::StatusEffectId::Trap; }
    Battles::StatusEffects::StatusEffectType StatusEffectType() const override {
        return Battles::StatusEffects::StatusEffectType::Negative;
    }
    std::string StatusEffectName() const override { return ""; }
    std::string StatusEffectDescription() const override { return ""; }

protected:
    Engine::Routine TickTurnsInternal() override {
        // exchange returns the old value and sets the flag before the throw. So the first tick
        // fails, and each later one finds true and ends quietly; otherwise more errors would come
        // than the test expects.
        if (!std::exchange(_hasFailed, true)) throw Engine::InvalidOperationError("a broken effect");
        co_return;
    }
    // No flag here: it fails at each call, and the effect has to be gone from the list all the
    // same.
    void CleanUpInternal() override { throw Engine::InvalidOperationError("a broken end"); }

private:
    bool _hasFailed = false;
};

// Each listens until it has failed once.
template <class Signal, auto Listener>
void Listen() {
    // Bound from the same template argument as in Break, so that Break finds exactly this listener
    // again.
    Core::Signals::Signals::Get<Signal>().AddListener(Engine::Bind<Listener>());
}
template <class Signal, auto Listener>
void Break(const char* text) {
    // Leaves before it throws; the other way round it would stay and fail at each later signal.
    Core::Signals::Signals::Get<Signal>().RemoveListener(Engine::Bind<Listener>());
    throw Engine::InvalidOperationError(text);
}
// Passes itself as the listener to be removed, which is why it can't be a lambda.
void BreakPhase(Engine::Ref<BattleController>, BattlePhase) {
    Break<Core::Signals::OnBattlePhaseChanged, &BreakPhase>("a broken listener");
}
void BreakBlow(Character::Damage) { Break<Core::Signals::OnCharacterTookDamage, &BreakBlow>("a broken blow"); }
Engine::Routine BreakRoutine(void*) {
    throw Engine::InvalidOperationError("a broken interruption");
    // Never reached, but it makes the function a coroutine: the error then arises within the
    // routine and not in a plain call.
    co_return;
}
void Interrupt(Engine::Ref<BattleController>, BattlePhase, Core::Signals::Collector<Core::Signals::InterruptBattleFlowFunc> collect) {
    // Removed at the first signal, so that a single interruption is handed in.
    Core::Signals::Signals::Get<Core::Signals::OnInterruptBattleFlow>().RemoveListener(Engine::Bind<&Interrupt>());
    // Nothing fails yet; the error comes when the collected routine is run.
    collect({nullptr, nullptr, &BreakRoutine});
}
}

TEST_F(SingleFightTests, ErrorsDoNotFreezeAFight) {
    // Enough health to outlast the blows of this test; it is set to 1 further down, when the fight
    // shall end.
    Wolf()->SetCharacterStat(CharacterStat::MaxHealth, 1000);
    Wolf()->SetHealth(1000);
    Fight->StartEnemyFight(Wolf());
    ASSERT_TRUE(WaitForPlayersTurn());
    // Added only now that he may decide, so that the phases before his turn don't use them up.
    Listen<Core::Signals::OnBattlePhaseChanged, &BreakPhase>();
    Listen<Core::Signals::OnCharacterTookDamage, &BreakBlow>();
    Listen<Core::Signals::OnInterruptBattleFlow, &Interrupt>();
    // Each is expected once, since each listener is gone after its first failure.
    for (const char* error : {"a broken listener", "a broken blow", "a broken interruption"}) ExpectError(error);
    Strike();
    ASSERT_TRUE(WaitForPlayersTurn());
    // Only the flag is set, with no blow behind it. The wait below refuses a turn as long as the
    // flag is true, so the fight itself has to take it back or move on.
    Fight->PlayerHasChosenActionThisTurn = true;  // and what he chose fails before it begins
    Frames(2);
    ASSERT_TRUE(WaitForPlayersTurn());

    // This one fails twice, in its first tick and in its clean-up; the list of his effects must be
    // empty at the end nevertheless.
    Player->AddStatusEffect(Engine::MakeShared<BrokenEffect>(Player));
    ExpectError("a broken effect");
    ExpectError("a broken end");
    Strike();
    ASSERT_TRUE(WaitForPlayersTurn());
    Wolf()->SetHealth(1);
    FightOn();
    Seconds(2);
    EXPECT_TRUE(Player->StatusEffects().empty());
    EXPECT_EQ(Player->XP(), 5);
    EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
}

// Whenever an opponent vanishes, the next one steps in, and the fight ends in order.
TEST_F(SingleFightTests, AVanishedOpponentIsNotWaitedFor) {
    const double moments[] = {0.5, 1.7, 2.6, 4, 4.6, 5.4, 6.5};  // from the first growl to the blows
    // The neighbour with the next number has to exist, so five wolves make four rounds.
    for (int number = 1; number + 1 <= 5; ++number) {
        // Steps through the list by two and wraps: wolves 1 to 4 vanish after 2.6, 4.6, 6.5 and
        // 1.7 seconds.
        const double moment = moments[(number * 2) % std::size(moments)];
        SCOPED_TRACE(moment);
        const auto first = Wolf(number), second = Wolf(number + 1);
        Fight->StartFight(Player, first);
        // Only in the last round somebody waits his turn; in the others the fight has nobody left
        // and just has to end.
        if (number == 4) Fight->QueueOpponent({second, 1});
        for (double passed = 0; passed < moment; passed += 0.02) {
            // For the moments after 4 he strikes on the way, so that the wolf vanishes in the
            // midst of the blows. For the earlier ones he leaves his turn undecided.
            if (Fight->BattlePhase() == BattlePhase::Decision && !Fight->PlayerHasChosenActionThisTurn && moment > 4 &&
                Fight->TurnManager()->GetTurnCharacter() == Player)
                Strike();
            Frames(1);
        }
        first->Owner().Destroy();
        // Beats the one who stepped in, or returns as soon as the fight is over.
        FightOn();
        EXPECT_FALSE(Fight->IsBattleActive());
        Seconds(2);
        EXPECT_TRUE(Core::SaveManager::Instance->CanSave());
    }
}

TEST_F(SingleFightTests, RareTreatsWorkOnWhoTheyAreMeantFor) {
    using Battles::StatusEffects::StatusEffectId;
    const struct {
        ConsumableType Treat;
        StatusEffectId Effect;
        bool OnOpponent;
        // How many there are after two of the same treat: 1 where the second adds none, 2 where
        // they pile up.
        int CountAfterTwo;
    } cases[] = {
        {ConsumableType::PrismaticPotion, StatusEffectId::PrismaticPotion, false, 1},
        {ConsumableType::WatchersEye, StatusEffectId::WatchersEye, true, 1},
        {ConsumableType::WitchFinger, StatusEffectId::WitchFinger, true, 1},
        {ConsumableType::MoonfangCandy, StatusEffectId::MoonfangCandy, false, 1},
        {ConsumableType::CursedCandyApple, StatusEffectId::CursedCandyApple, false, 2},
    };
    const auto use = [&](ConsumableType treat) {
        // Takes the first item of that kind. The qualified call goes straight to the version of
        // Character, past an override in Player, and a kind that no item has fails the test
        // instead of passing unnoticed.
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->GetConsumableType() == treat) return Player->Character::ConsumeItem(Engine::MakeShared<PersistentItem>(item), false);
        ADD_FAILURE() << "no such treat";
    };
    // Outside a fight there is no opponent, so the effect may settle neither on the wolf nor on
    // the player himself.
    use(ConsumableType::WatchersEye);
    EXPECT_EQ(Wolf()->StatusEffects().size() + Player->StatusEffects().size(), 0u) << "there is nobody to look at";

    Fight->StartEnemyFight(Wolf());
    ASSERT_TRUE(WaitForPlayersTurn());
    // No frame passes within this loop, so no effect can run out between the eating and the
    // counting.
    for (const auto& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.Treat));
        use(c.Treat);
        use(c.Treat);
        EXPECT_EQ(Player->GetStatusEffectCount(c.Effect), c.OnOpponent ? 0 : c.CountAfterTwo);
        EXPECT_EQ(Wolf()->GetStatusEffectCount(c.Effect), c.OnOpponent ? c.CountAfterTwo : 0);
    }
}

// Whom he was to fight may be gone when the talk before it ends.
TEST_F(SingleFightTests, AFightThatIsCalledOffHoldsNobody) {
    // Queues Wolf 2 and a behaviour. Being queued alone pauses him already, whether a fight runs
    // or not.
    const auto prepare = [this] {
        Fight->BattleBehavioursToLoad.insert(Battles::Behaviours::BattleBehaviourType::BattleTutorial);
        Fight->QueueOpponent({Wolf(2), 1});
        ASSERT_TRUE(Wolf(2)->StateMachine()->Paused());
    };
    prepare();
    // Whatever may be prepared for a fight is set, so that the call without an opponent has all of
    // it to undo.
    Fight->OpponentActsFirst = Fight->IsBattleScheduled = true;
    Fight->StartFight(Player, nullptr);
    EXPECT_FALSE(Wolf(2)->StateMachine()->Paused());
    // Being unpaused isn't enough: he must have left the disabled state, too.
    EXPECT_FALSE(Engine::SharedCast<Character::StateMachine::DisabledState>(Wolf(2)->StateMachine()->CurrentState()));
    EXPECT_TRUE(Fight->QueuedOpponents.empty() && Fight->BattleBehavioursToLoad.empty() && !Fight->OpponentActsFirst);
    EXPECT_TRUE(Core::SaveManager::Instance->CanSave());

    Fight->StartFight(Player, Wolf(1));
    prepare();
    // The same call while Wolf 1 is being fought: now the queue has to survive it, with Wolf 2
    // still in it.
    Fight->StartFight(Player, nullptr);
    EXPECT_EQ(Fight->QueuedOpponents.size(), 1u) << "one that runs keeps its own";
}

// Three moments: both stop short, he thinks, they run to their places.
class VanishedPlayerTests : public FightTest, public testing::WithParamInterface<double> {};
INSTANTIATE_TEST_SUITE_P(Moments, VanishedPlayerTests, testing::Values(0.5, 1.5, 5));

TEST_P(VanishedPlayerTests, WithoutThePlayerAFightEnds) {
    Fight->StartEnemyFight(Wolf());
    Seconds(GetParam());
    // Were the fight over by now, the player's vanishing would prove nothing.
    ASSERT_TRUE(Fight->IsBattleActive());
    Player->Owner().Destroy();
    Seconds(6);
    EXPECT_FALSE(Fight->IsBattleActive());
    EXPECT_FALSE(Wolf()->StateMachine()->Paused());
}

class QueueTests : public FightTest {
protected:
    QueueTests() : FightTest(4) {
        // Enough for several opponents in a row.
        Player->SetCharacterStat(CharacterStat::MaxHealth, 500);
        Player->SetHealth(500);
    }
};

TEST_F(QueueTests, OpponentsStepInOneAfterTheOtherWhileTheWorldWaits) {
    // Wolf 4 is not queued; he shows that the others stand still during the fight and are let go
    // after it.
    const auto bystander = Wolf(4)->StateMachine();
    Fight->StartFight(Player, Wolf(1));
    Fight->QueueOpponent({Wolf(2), 1});
    Fight->QueueOpponent({Wolf(3), 5});
    // Wolf 3 a second time: the count of 3, Wolf 1 included, shows that he isn't taken twice.
    Fight->QueueOpponent({Wolf(3), 5});
    EXPECT_EQ(Fight->GetTotalOpponentsCount(), 3);
    const auto& items = Services::Instance->ItemRepository()->Items();
    const auto potion = std::ranges::find(items, ConsumableType::HealthPotion, [](const auto& item) { return item->GetConsumableType(); });
    ASSERT_TRUE(WaitForPlayersTurn());
    // Leaves the potion room to work: ending above 300 takes more than 200 of healing.
    Player->SetHealth(100);
    // The potion is given to the controller directly here, so the turn has to be marked as used by
    // hand.
    Fight->PlayerHasChosenActionThisTurn = true;
    Fight->ConsumeConsumable(Player, Engine::MakeShared<PersistentItem>(*potion));
    Seconds(1);
    EXPECT_GT(Player->Health(), 300);
    std::vector<std::string> opponents;
    while (WaitForPlayersTurn()) {
        EXPECT_TRUE(bystander->Paused());
        // Notes a name only when it changes: many turns against one wolf give one entry, and a
        // wolf who came back would appear a second time.
        if (opponents.empty() || opponents.back() != Fight->Opponent->Name()) opponents.push_back(Fight->Opponent->Name());
        Strike();
    }
    EXPECT_EQ(opponents, (std::vector<std::string>{"Wolf 1", "Wolf 2", "Wolf 3"}));
    Seconds(2);
    EXPECT_EQ(Player->XP(), 15);
    EXPECT_FALSE(bystander->Paused());
}

namespace {
void FallBeforeHisTurn(Engine::Ref<BattleController> fight, BattlePhase phase) {
    // Lets the other phases and the player's own turns pass and keeps listening until the
    // opponent's turn starts.
    if (phase != BattlePhase::TurnStart || fight->TurnManager()->GetTurnCharacter() != fight->Opponent) return;
    // Leaves before the health changes, so that Wolf 1 falls and Wolf 2, who steps in for him,
    // does not.
    Core::Signals::Signals::Get<Core::Signals::OnBattlePhaseChanged>().RemoveListener(Engine::Bind<&FallBeforeHisTurn>());
    fight->Opponent->SetHealth(0);
}
void BreakCount(Engine::Ref<Character::Character>) { Break<Core::Signals::OnStatusEffectCountChanged, &BreakCount>("a broken count"); }
}

TEST_F(QueueTests, TheNextOneStepsInWhateverFails) {
    Fight->StartFight(Player, Wolf(1));
    Fight->QueueOpponent({Wolf(2), 1});
    ASSERT_TRUE(WaitForPlayersTurn());
    // Done before the listeners are added, so that this call can't use up the broken count.
    Wolf(2)->AddBuildup(Player, HandHeldMechanicType::Stun, 0, 50);
    Listen<Core::Signals::OnBattlePhaseChanged, &FallBeforeHisTurn>();
    Listen<Core::Signals::OnStatusEffectCountChanged, &BreakCount>();
    ExpectError("a broken count");
    // The player strikes nobody here; it is the listener that brings Wolf 1 down.
    Fight->SkipTurn();
    ASSERT_TRUE(WaitForPlayersTurn());
    EXPECT_EQ(Fight->Opponent, Wolf(2));
    EXPECT_EQ(Player->Health(), 500) << "the dead strike nobody";
    FightOn();
    Seconds(2);
    // 5 for Wolf 1, though no blow felled him, and 5 for Wolf 2.
    EXPECT_EQ(Player->XP(), 10);
}

TEST_F(QueueTests, WhoseTimeIsOverBeforeHisTurnIsNotWaitedFor) {
    Fight->StartFight(Player, Wolf(1));
    Fight->QueueOpponent({Wolf(2), 1});
    Fight->QueueOpponent({Wolf(3), 2});
    ASSERT_TRUE(WaitForPlayersTurn());
    // Goes while he still waits in the queue; the 10 experience below are those of wolves 1 and 3.
    Wolf(2)->TryDespawn();
    FightOn();
    EXPECT_FALSE(Fight->IsBattleActive());
    Seconds(2);
    EXPECT_EQ(Player->XP(), 10);
    // Brought back to see that his time in the queue doesn't hold him any more.
    Wolf(2)->ForceRespawn(0, false);
    EXPECT_FALSE(Wolf(2)->StateMachine()->Paused());
}

class RingTests : public WorldTest {};

// From the ring that he steps into to the last of eight rats: six of them at a time, and a breath between two fights.
TEST_F(RingTests, WhoeverIsCaughtFightsAllAroundHim) {
    std::string world =
        "  Fights: {template: templates/Fights}\n  People: {NPCManager: }\n  Pools: {PoolManager: {_parentlessTransform: Pools}}\n";
    // Three in a row, 0.6 apart, and 0.5 between the rows. Rat 7 has 7 % 3 = 1 and 7 / 3 = 2, so
    // it stands at 30.6 31.
    for (int i = 0; i < 8; ++i)
        world += "  Rat " + std::to_string(i) +
            ": {template: enemies/Rat, Enemy: {_characterStats: {_maxHealth: 1}}, position: " + std::to_string(30 + i % 3 * 0.6f) + " " +
            std::to_string(30 + i / 3 * 0.5f) + "}\n";
    StartWorld(1, world);
    SettleWorld();
    Seconds(2);
    const auto fight = BattleController::PVEInstance;
    const auto player = Services::Instance->Player;
    player->SetCharacterStat(CharacterStat::MaxHealth, 1000);
    player->SetHealth(1000);
    // Without gravity he stays where SetPosition puts him.
    player->Owner().Add<Engine::Body>()->SetGravityScale(0);
    player->Owner().Add<Engine::CircleCollider>();
    EXPECT_FALSE(fight->IsBattleActive());
    // Half a unit beyond the last row of rats, which stands at y = 31.
    player->Owner().SetPosition({31, 31.5f, 0});
    int beaten = 0;
    // He takes no further step: the two who are left over have to begin the second fight by
    // themselves.
    for (const int expected : {6, 2}) {
        const double start = Engine::Time::UnscaledNow();
        for (int i = 0; i < 300 && !fight->IsBattleActive(); ++i) Frames(1);
        // beaten is 0 in the first round, where any wait will do. Before the second fight more
        // than 1.9 seconds must pass.
        EXPECT_GT(Engine::Time::UnscaledNow() - start, beaten == 0 ? 0 : 1.9);
        ASSERT_EQ(fight->GetTotalOpponentsCount(), expected);
        // Farthest first: the distances fall towards the end of the queue.
        EXPECT_TRUE(std::ranges::is_sorted(fight->QueuedOpponents, std::ranges::greater(), &BattleController::QueuedOpponent::Distance));
        // The same as FightOn, written out because this fixture has only the WorldTest beneath it.
        while (fight->IsBattleActive()) {
            if (fight->BattlePhase() == BattlePhase::Decision && !fight->PlayerHasChosenActionThisTurn &&
                fight->TurnManager()->GetTurnCharacter() == player)
                fight->ChooseAttack(HeldInHand::Right, 0);
            Frames(1);
        }
        beaten += expected;
    }
    Seconds(3);
    EXPECT_FALSE(fight->IsBattleActive());
    // Once each: nobody was left out, and nobody was fought in both rounds.
    for (const auto& rat : Engine::FindAll<Character::Enemy>(true)) EXPECT_EQ(rat->TimesKilled, 1);
}
