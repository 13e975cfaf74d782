// Ten depths, played in the real world from the gate to the first safe room.
#include "bench/dungeons/PlainFight.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Object.h"
#include "engine/object/Random.h"
#include "engine/sound/Sound.h"
#include "game/character/Damage.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/dungeons/DungeonHealthFountainHelper.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/world/areas/Belltower.h"
#include "game/world/areas/BelltowerBuff.h"
#include "game/world/objects/Chest.h"
#include "game/world/objects/Interactable.h"
#include "game/world/scripting/InteractableAction.h"
#include "tests/game/PlayerByHimself.h"
#include "tests/game/dungeons/BelowTheGate.h"

#include <algorithm>

using namespace World::Dungeons;

// Plays the game through its own interface: the base class brings the walking, fighting and
// waiting, BelowTheGate the access to the run. Loading takes time, so whatever changes the room is
// followed by Until with HasArrived or its counterpart for home before anything is looked at.
class DungeonDescentTests : public PlayerByHimself, protected BelowTheGate {
protected:
    // All three are needed: he may count as being in the dungeon while a room is still loading,
    // and a loaded room is of no use before he can act.
    static bool HasArrived() { return DungeonManager::IsInDungeon() && !DungeonManager::IsLoadingOrUnloadingDungeon() && IsFree(); }

    // Skips enemies that are gone or dead and gives an empty Ref if none is left. Of two at the
    // same distance the earlier in the list stays, because only a smaller distance replaces it.
    Engine::Ref<Character::Enemy> Nearest() {
        Engine::Ref<Character::Enemy> nearest;
        const auto distance = [](const auto& enemy) { return Engine::Vector2::Distance(enemy->Owner().Position(), Place()); };
        for (const auto& enemy : Room().Enemies)
            if (enemy && enemy->Health() > 0 && (!nearest || distance(enemy) < distance(nearest))) nearest = enemy;
        return nearest;
    }
    // The nearest is chosen anew after each fight, since he has moved and others may have come.
    // The loop relies on the exit being open once the last enemy is dead. It asks whether he is
    // still in the dungeon before it touches the room, as a defeat takes him out of it.
    void ClearRoom() {
        while (DungeonManager::IsInDungeon() && !Room().IsExitOpen()) Fight(Nearest());
        ASSERT_TRUE(DungeonManager::IsInDungeon()) << "he was beaten";
    }
    // What the run has brought him so far.
    static std::string Belongings() {
        // A text and not a number, so that a failed comparison shows at once what differs. The
        // items stand in the order of the inventory, which therefore has to survive saving too.
        const auto& diver = *Services::Instance->DungeonPlayer;
        std::string list = std::to_string(diver.PrimaryCurrency()) + " gold, " + std::to_string(diver.XP()) + " XP, items";
        for (const auto& item : diver.Inventory) list += " " + std::to_string(item->ItemID);
        return list;
    }
    void KillAndContinue(const std::string& saved);
    // Gives the first thing of this type, or the first of that name; an empty name fits all. It
    // throws if there is none, which ends the test instead of sending him to a wrong place.
    template <class Thing>
    static Engine::Vector2 PlaceOf(const char* name = "") {
        for (const auto& thing : Room().Owner().FindAllBelow<Thing>())
            if (!*name || thing->Owner().Name() == name) return thing->Owner().Position();
        throw std::runtime_error(std::string("it isn't in this room: ") + name);
    }
    void UseWhatIsInTheSafeRoom();
    void UseWayOut(const char* picture);
    // No bad luck kills him.
    static void HealAtOnce(Character::Damage) { Diver()->SetHealth(Diver()->MaxHealth()); }
    void GoDownWellArmed();
};

// The game is killed, started again, and goes on at the entrance of the same room.
void DungeonDescentTests::KillAndContinue(const std::string& saved) {
    // Depth and seed are noted by value, because the manager they come from goes with the old
    // scene. The same seed is what makes the rooms further down the same again.
    const int depth = Dungeons().CurrentRunData->CurrentDepth, seed = Dungeons().CurrentRunData->Seed;
    OpenScene("objects: {Nothing: }");
    Begin();
    Until("he comes back", &HasArrived);
    EXPECT_EQ(Dungeons().CurrentDungeonDepth(), depth);
    EXPECT_EQ(Dungeons().CurrentRunData->Seed, seed);
    // Kills in the room are forgotten, and so is what they brought: the caller passes the
    // belongings he had at the entrance, not those of the moment.
    EXPECT_EQ(Room().CurrentKills, 0);
    EXPECT_EQ(Belongings(), saved);
}

void DungeonDescentTests::UseWhatIsInTheSafeRoom() {
    auto& diver = *Services::Instance->DungeonPlayer;
    // Nearly dead, so that a fountain that does nothing can't pass for one that heals.
    diver.SetHealth(1);
    UseAt(PlaceOf<DungeonHealthFountainHelper>(), 1.3f);
    EXPECT_EQ(diver.Health(), diver.MaxHealth()) << "the fountain";
    UseAt(PlaceOf<World::Belltower>(), 1.3f);
    EXPECT_NE(diver.BelltowerBuff, World::BelltowerBuff::None);
    const std::string before = Belongings();
    UseAt(PlaceOf<World::Chest>("Rack"), 1.3f);
    EXPECT_NE(Belongings(), before) << "a weapon of three";
    TalkTo("Huur", {"huur-below-show-me"});
    const auto interface = Services::Instance->UIManager();
    for (const auto& thing : Room().Owner().FindAllBelow<World::Interactable>()) {
        if (!thing->Owner().ChildByName("Glow")) continue;  // the forge's
        GoTo(thing->Owner().Position(), 1.3f);
        // The action is offered only some time after he has come near, so front() must wait until
        // the list holds something.
        Until("there is something to forge", [&] { return !interface->InteractableActions().empty(); }, 10);
        interface->InteractableActions().front()->Invoke();
        EXPECT_TRUE(interface->HasOpenView());
    }
    Until("he has looked at it", &PlayerByHimself::IsFree);
}

// A ladder leads home for a while, an arch for good.
void DungeonDescentTests::UseWayOut(const char* picture) {
    for (const auto& thing : Room().Owner().FindAllBelow<World::Interactable>()) {
        // Ways out are told apart by the end of their picture's name. Things without a renderer
        // are passed over; if nothing fits, he stays below and the wait at the end fails.
        const auto look = thing->Owner().Get<Engine::SpriteRenderer>();
        if (!look || !look->Picture()->Name().ends_with(picture)) continue;
        UseAt(thing->Owner().Position(), 1.3f);
        // Using it starts to unload the room, so the loop must not go on to the other things in
        // it.
        break;
    }
    Until("he is home", [] { return !DungeonManager::IsInDungeon() && !DungeonManager::IsLoadingOrUnloadingDungeon() && IsFree(); });
}

void DungeonDescentTests::GoDownWellArmed() {
    BeginAt(8);
    using enum DungeonPermanentUpgrade;
    // As in other lists of this kind, the first pair fixes the type. The levels are set before he
    // enters, so the run has them from its first room on.
    for (const auto& [upgrade, level] :
        {std::pair(MaxHealth, 5), {Damage, 5}, {BloodPotHeal, 4}, {BloodFountainHeal, 5}, {BellBuff, 1}, {WeaponChest, 1}})
        Dungeons().SetDungeonPermanentUpgradeLevel(upgrade, level);
    using Slot = ItemSlotType;
    // Each piece goes into the inventory without a slot first, and what that returns is then put
    // on.
    for (const auto& [piece, slot] : {std::pair(208, Slot::HandHeldRight), {209, Slot::Body}, {210, Slot::Feet}})
        Services::Instance->Player->EquipItem(Services::Instance->Player->AddItemToInventory(piece, Slot::None), slot, false);
    // This only sets out; each caller has to wait for HasArrived itself.
    Dungeons().EnterDungeon();
}

TEST_F(DungeonDescentTests, TenDepthsCanBePlayed) {
    GoDownWellArmed();
    for (int depth = 1; depth <= 10; ++depth) {
        Until("he arrives at depth " + std::to_string(depth), &HasArrived);
        ASSERT_EQ(Dungeons().CurrentDungeonDepth(), depth);
        EXPECT_LT(Engine::Vector2::Distance(Place(), Room().EntranceDoor->EntryPoint()), 0.1f) << "nobody pushes him out of the room";
        // Taken at the entrance, since this is the state to which a killed game must return.
        const std::string saved = Belongings();
        // Three moments to be killed at: here in the middle of a fight, at depth 7 right on
        // arrival, and at depth 5 after the room is cleared and its chest opened.
        if (depth == 2) {
            Room().TauntEnemies();
            Wait(5);
            KillAndContinue(saved);
        }
        if (depth == 7) KillAndContinue(saved);
        // Sounds from before are thrown away, so that a step found later belongs to this room. At
        // depth 10 none is asked for, as the safe room has no enemies to walk to.
        Engine::Sound::TakeLog();
        ClearRoom();
        const auto isStep = [](const std::string& sound) { return sound.starts_with("play sounds/OwnStepStone"); };
        if (depth < 10) EXPECT_TRUE(std::ranges::any_of(Engine::Sound::TakeLog(), isStep)) << "one hears him walk";
        if (Room().ExitDoor->Chest()) UseAt(Room().ExitDoor->Chest()->Owner().Position());
        if (depth == 5) {
            // Without a gain in this room the return to the old belongings would prove nothing.
            // The room has to be cleared a second time, because its exit is closed again.
            EXPECT_NE(Belongings(), saved);
            KillAndContinue(saved);
            ClearRoom();
        }
        if (depth < 10) UseAt(Room().ExitDoor->Owner().Position());
    }
    UseWhatIsInTheSafeRoom();

    const std::string before = Belongings();
    // Looks the puppet up at each call, since he changes between the world above and below in the
    // meantime.
    const auto hidesInMenus = [] { return Services::Instance->UIManager()->UiPlayerPuppet->HideHelmet; };
    Diver()->SetHideHelmet(true);
    UseWayOut("ladder");
    EXPECT_FALSE(hidesInMenus()) << "above he wears it";
    EXPECT_EQ(Services::Instance->Player->Essence(), 0) << "nothing is paid before the end";
    // This room has a Dungeon but no doors, so it can't be entered. Loading it has to bring him
    // back to the gate and leave the run as it was, which the next entry shows by his belongings.
    AddContent("scenes/NoDoor.yaml", "objects: {Room: {Dungeon: }}\n");
    Dungeons().LoadDungeon(10, "NoDoor");
    Until("he is back at the gate", [] { return !DungeonManager::IsLoadingOrUnloadingDungeon() && IsFree(); });
    Dungeons().EnterDungeon();
    Until("he comes back", &HasArrived);
    EXPECT_TRUE(hidesInMenus());
    EXPECT_EQ(Belongings(), before);
    UseWayOut("arch_open");
    // The ladder left the run open, so he could enter it again; the arch closes it, and only now
    // is the essence paid.
    EXPECT_FALSE(DungeonManager::HasOngoingDungeonRun());
    EXPECT_GE(Services::Instance->Player->Essence(), 90);
}

TEST_F(DungeonDescentTests, AGeodeIsThereForWhoHasBoughtIt) {
    BeginAt(8);
    const auto enter = [this] {
        // The same room each time, so that a difference between two visits comes from the upgrade
        // or from what he did there.
        Dungeons().LoadDungeon(3, "dungeons/cellars/Vault");
        Until("he arrives", &HasArrived);
    };
    // Only the end of the name is compared, so "geode" doesn't count a picture called
    // "geode_broken".
    const auto seen = [](const char* picture) {
        std::vector<Engine::Vector2> places;
        for (const auto& thing : Room().Owner().FindAllBelow<Engine::SpriteRenderer>())
            if (thing->Picture() && thing->Picture()->Name().ends_with(picture)) places.push_back(thing->Owner().Position());
        return places;
    };
    enter();
    EXPECT_TRUE(seen("geode").empty());
    Dungeons().SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::BloodstoneGeode, 1);
    enter();
    const std::size_t grown = seen("geode").size();
    ASSERT_GT(grown, 0u);
    const int before = Diver()->Bloodstones();
    // The room is won first, so that no enemy comes between him and the geode.
    WinAgainst(Room().Enemies.size());
    UseAt(seen("geode").front(), 1.3f);
    EXPECT_GT(Diver()->Bloodstones(), before);
    enter();
    // The room has been loaded anew, so the broken one must have been remembered by the run and
    // not by the scene.
    EXPECT_EQ(seen("geode").size(), grown - 1);
    EXPECT_EQ(seen("geode_broken").size(), 1u);
}

// Whoever tunes the tables by plain fights may trust them: real ones, fought by the game itself, are as long and as dear.
TEST_F(DungeonDescentTests, RealFightsAreLikePlainOnes) {
    Engine::Random::SetState(Engine::RandomState::FromSeed(8));  // not the luck that another test has left
    BeginAt(8);
    Dungeons().SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::MaxHealth, 5);
    Dungeons().EnterDungeon();
    Until("he arrives", &HasArrived);
    const Engine::Ref<Character::Player> diver = Services::Instance->DungeonPlayer;
    diver->Skills[Skills::SkillID::Smite] = 1;  // what everybody begins with
    Core::Signals::Signals::Get<Core::Signals::OnCharacterTookDamage>().AddListener(Engine::Bind<&DungeonDescentTests::HealAtOnce>());
    float cost = 0, plainCost = 0, allTurns = 0, allPlainTurns = 0;
    // He gains experience in steps of 20 until his level is that of the depth, so he meets each
    // room about as strong as a player who has walked there.
    for (const int depth : {1, 4, 8}) {
        while (diver->Level() < depth) diver->SetXP(diver->XP() + 20);
        Dungeons().LoadDungeon(depth);
        Until("he arrives", &HasArrived);
        // A copy, so the list stays the same for both rounds of plain fights and the real ones
        // between them, whatever the room does with its own.
        const std::vector enemies(Room().Enemies);
        float plainTurns = 0;
        // Before and after, since he learns meanwhile.
        const auto fightPlainly = [&] {
            // Each enemy is fought 50 times before and 50 times after, and each fight adds a
            // hundredth. If the first ones take 6 turns and the later ones 4, the sum is 3 + 2 =
            // 5, the mean of both.
            constexpr int Repeats = 50;
            for (const auto& enemy : enemies)
                for (int i = 0; i < Repeats; ++i) {
                    // Set anew for each repeat, so no fight begins with what the one before has
                    // left.
                    int health = 1'000'000, potions = 0;
                    const PlainFight fight = PlainFight::Between(diver, enemy, health, potions);
                    plainTurns += static_cast<float>(fight.Turns) / (2 * Repeats);
                    plainCost += fight.Cost / (2 * Repeats);
                }
        };
        fightPlainly();
        // The list of fights runs on through all depths; only those from this index on belong to
        // this room.
        const std::size_t fought = Fights().size();
        const int damageBefore = Dungeons().CurrentRunData->DamageTaken;
        for (const auto& enemy : enemies) {
            if (enemy->Health() > 0) Fight(enemy);  // some come by themselves
            ASSERT_TRUE(DungeonManager::IsInDungeon()) << "he was beaten";
        }
        fightPlainly();
        float turns = 0;
        for (std::size_t i = fought; i < Fights().size(); ++i) turns += static_cast<float>(Fights()[i].Turns);
        // A single room has few fights and much luck, so half is allowed here; over the three
        // depths together the limit is a third.
        EXPECT_NEAR(turns, plainTurns, plainTurns / 2) << "depth " << depth << ", where one long fight may weigh much";
        allTurns += turns, allPlainTurns += plainTurns;
        // Counted in full healths, as the cost of the plain fights is: 60 damage at a maximum of
        // 120 adds 0.5. The maximum is read here because it may have grown with his level.
        cost += static_cast<float>(Dungeons().CurrentRunData->DamageTaken - damageBefore) / static_cast<float>(diver->MaxHealth());
    }
    EXPECT_NEAR(allTurns, allPlainTurns, allPlainTurns / 3);
    EXPECT_NEAR(cost, plainCost, plainCost / 3);
}

TEST_F(DungeonDescentTests, WhoStandsBeforeTheChestWhenTheLastOneFallsOpensIt) {
    GoDownWellArmed();
    Until("he arrives", &HasArrived);
    const auto chest = Room().ExitDoor->Chest();
    // He is put there before the fight ends and doesn't move afterwards, so the chest must offer
    // itself without his coming near again.
    Diver()->Owner().SetPosition(chest->Owner().Position() - Engine::Vector3(0, 0.9f, 0));
    Wait(0.2);
    WinAgainst(Room().Enemies.size());
    // Exactly one action, and an assertion that stops the test, because front() needs a list that
    // isn't empty.
    ASSERT_EQ(Interface().InteractableActions().size(), 1u);
    Interface().InteractableActions().front()->Invoke();
    EXPECT_TRUE(chest->HasBeenOpened());
}
