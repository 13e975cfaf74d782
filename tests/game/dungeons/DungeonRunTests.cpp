/*
 * Plays dungeon runs through the whole interface: going down, fighting, saving and resuming, being
 * paid, and spending what was won. Two players are involved, the one in the world and the diver
 * who takes his place below, and many checks compare their purses to see what passes from one to
 * the other. A test starts with Begin, and after entering, changing or leaving a room it calls
 * Travel, which steps frames until the manager has finished loading. The save manager's data
 * carries a run from one Begin to the next.
 */
#include "engine/cloud/Cloud.h"
#include "engine/object/Error.h"
#include "engine/object/Object.h"
#include "engine/sound/Sound.h"
#include "engine/store/Value.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattlePhase.h"
#include "game/core/InputBlocking.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonEndScreen.h"
#include "game/dungeons/DungeonLootOffer.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradesView.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/economy/ShopInventoryItem.h"
#include "game/economy/ShopView.h"
#include "game/items/HandHeldType.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/DiceRollPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/world/environment/EnvironmentHazard.h"
#include "tests/game/WorldTest.h"
#include "tests/game/dungeons/BelowTheGate.h"

#include <algorithm>
#include <functional>

using namespace World::Dungeons;
using Character::Player;

// The game's own rooms, below a small world with the whole interface.
class DungeonRunTests : public WorldTest, protected BelowTheGate {
protected:
    // The argument is scene text that is appended to WayBelow, so it must keep that text's
    // indentation and end its line. The default gives a bare controller; a test that fights real
    // turns passes the template instead.
    void Begin(const std::string& fights = "  Fight: {BattleController: }\n") {
        StartWorldWithInterface(WayBelow + fights);
        Services::Instance->DungeonPlayer = Engine::FindFirst<Character::DungeonPlayer>(true);
        SettleWorld();
    }
    // Until he has arrived.
    void Travel() {
        // The limit turns a journey that never ends into a failure and not a hanging test. The
        // assertion leaves only this helper, so a caller that can't go on without the room has to
        // check IsInDungeon itself.
        for (int frame = 0; frame < 1500 && DungeonManager::IsLoadingOrUnloadingDungeon(); ++frame) Frames(1);
        ASSERT_FALSE(DungeonManager::IsLoadingOrUnloadingDungeon());
    }
    static Engine::Ref<Player> World() { return Services::Instance->Player; }
    static void ExpectFreeInTheWorld() {
        EXPECT_EQ(Player::Current(), World());
        EXPECT_TRUE(World()->Owner().IsActiveInHierarchy());
        EXPECT_FALSE(DungeonManager::IsInDungeon());
        EXPECT_FLOAT_EQ(World()->Owner().Position().X, 7);
    }
};

TEST_F(DungeonRunTests, HeGoesDownRoomByRoomAndComesHomeRicher) {
    Begin();
    World()->SetPrimaryCurrency(100);
    World()->SetXP(5000);
    Dungeons().SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::MaxHealth, 1);
    Dungeons().EnterDungeon();
    Dungeons().EnterDungeon();  // two presses are one run
    EXPECT_TRUE(Util::InputBlocking::ShouldBlockInput());
    Travel();
    ASSERT_TRUE(DungeonManager::IsInDungeon());
    EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->dungeonSaveData->TimesEntered, 1);
    EXPECT_EQ(Player::Current(), Diver());
    EXPECT_EQ(Diver()->Level(), 0);
    EXPECT_EQ(Diver()->PrimaryCurrency(), 0);
    EXPECT_EQ(Diver()->Health(), Diver()->MaxHealth());
    EXPECT_TRUE(Interface().DungeonLootPopup->Owner().IsActive()) << "nobody goes down with empty hands";
    Interface().DungeonLootPopup->Close();
    Frames(2);
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput());

    const auto isExitHeard = [&] {
        Frames(2);
        return std::ranges::any_of(
            Engine::Sound::TakeLog(), [](const std::string& sound) { return sound.starts_with("play sounds/DungeonExit"); });
    };
    // Of five enemies four are beaten first, so the exit must stay silent and TryMoveToNextDungeon
    // must leave the depth at 1. The fifth victory opens the door.
    ASSERT_EQ(Room().Enemies.size(), 5u);
    WinAgainst(4);
    EXPECT_FALSE(isExitHeard());
    Dungeons().TryMoveToNextDungeon();
    EXPECT_EQ(Dungeons().CurrentDungeonDepth(), 1) << "one is left";
    const Engine::Vector3 place = Diver()->Owner().Position();
    // He stands 9 units from the exit door while the last fight ends and the sound is listened
    // for, and is put back before the hint is awaited.
    Diver()->Owner().SetPosition(Room().ExitDoor->Owner().Position() - Engine::Vector3(0, 9, 0));
    WinAgainst(5);
    EXPECT_TRUE(isExitHeard());
    Diver()->Owner().SetPosition(place);
    EXPECT_TRUE(Room().IsExitOpen());
    const auto isToldWhere = [] {
        return std::ranges::any_of(
            Engine::FindAll<Engine::UiText>(), [](const auto& text) { return text->Text().find("in the north.") != std::string::npos; });
    };
    for (int frame = 0; frame < 500 && !isToldWhere(); ++frame) Frames(1);
    EXPECT_TRUE(isToldWhere());
    EXPECT_EQ(Dungeons().CurrentRunData->Kills, 5);
    Diver()->SetPrimaryCurrency(30);
    Diver()->SetEssence(9);
    Dungeons().MoveToNextDungeon();
    Travel();
    EXPECT_EQ(Dungeons().CurrentDungeonDepth(), 2);
    EXPECT_EQ(Diver()->PrimaryCurrency(), 30) << "the same player goes on";

    // With no health left and no enemy beaten, the fight counts as lost and the run ends at depth
    // 2.
    Diver()->SetHealth(0);
    WinAgainst(0);
    const auto end = Interface().AccessView<UI::Dungeon::DungeonEndScreen>();
    for (int frame = 0; frame < 1500 && !end->IsOpen(); ++frame) Frames(1);
    Press(Engine::Key::Escape);  // it is still dark
    Travel();
    ExpectFreeInTheWorld();
    EXPECT_EQ(World()->PrimaryCurrency(), 130);
    EXPECT_EQ(World()->Essence(), 9 + 30) << "and what depth 2 pays";
    EXPECT_FALSE(DungeonManager::HasOngoingDungeonRun());
    ASSERT_TRUE(end->IsOpen()) << "he hasn't seen it yet";
    end->CloseViaViewManager();
    Frames(2);
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput());
}

// Who is beaten or runs away goes home. It costs nothing of what he has up there.
TEST_F(DungeonRunTests, EachEndOfAFightLeadsOnOrHome) {
    Begin("  Fights: {template: templates/Fights}\n");
    World()->SetPrimaryCurrency(1000);
    const auto fight = Battles::BattleController::PVEInstance;
    const struct {
        const char* Name;
        std::function<void(Character::Character& enemy)> Change;
        bool StaysBelow;
        // Both are read only where he stays below. Kills add up over the shared run: the first
        // case makes 1, the second adds none and the third makes 2.
        int Health, Kills;
    } cases[] = {
        {"victory", [](auto& enemy) { enemy.SetHealth(0); }, true, 20, 1},
        {"nobody shall lose", [&](auto&) { fight->PlayerWon = fight->OpponentWon = true; }, true, 20, 1},
        {"both dead, the enemy first",
            [](auto& enemy) {
                // The order decides. With the enemy at zero first the fight is won, and he stays
                // below with 1 health; the last case swaps the two lines and sends him home.
                enemy.SetHealth(0);
                Diver()->SetHealth(0);
            },
            true, 1, 2},
        {"flight", [&](auto&) { fight->PlayerFleeing = true; }, false, 0, 0},
        {"defeat", [](auto&) { Diver()->SetHealth(0); }, false, 0, 0},
        {"both dead, he first",
            [](auto& enemy) {
                Diver()->SetHealth(0);
                enemy.SetHealth(0);
            },
            false, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Name);
        // The first three cases and the flight share one run. Only after a case that sent him home
        // is a new one entered, so the six cases need three descents: before the first, the fifth
        // and the sixth.
        if (!DungeonManager::IsInDungeon()) {
            Dungeons().EnterDungeon();
            Travel();
            Interface().DungeonLootPopup->Close();
            Seconds(1);
        }
        Diver()->SetHealth(20);
        // Earlier cases have left beaten enemies in the list, so the first with health left is
        // taken. At least one must be left, since the iterator is used at once.
        const auto enemy = std::ranges::find_if(Room().Enemies, [](const auto& other) { return other->Health() > 0; });
        fight->StartFight(Diver(), *enemy);
        // The change is made while the fight waits for a decision. SkipTurn then lets it run on,
        // so it meets the new state in its own course.
        for (int i = 0; i < 1000 && fight->BattlePhase() != Battles::BattlePhase::Decision; ++i) Frames(1);
        c.Change(**enemy);
        fight->SkipTurn();
        for (int i = 0; i < 1000 && fight->IsBattleActive(); ++i) Frames(1);
        Seconds(2);
        EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->playerDeaths, 0);
        if (c.StaysBelow) {
            ASSERT_TRUE(DungeonManager::IsInDungeon());
            EXPECT_EQ(Diver()->Health(), c.Health);
            EXPECT_EQ(Dungeons().CurrentRunData->Kills, c.Kills);
            EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput());
            continue;
        }
        Travel();
        ExpectFreeInTheWorld();
        EXPECT_GE(World()->PrimaryCurrency(), 1000);
        Interface().AccessView<UI::Dungeon::DungeonEndScreen>()->CloseViaViewManager();
        Frames(2);
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput());
    }
}

TEST_F(DungeonRunTests, WhoClosesTheGameGoesOnInTheSameRoom) {
    Begin();
    Dungeons().EnterDungeon();
    Core::SaveManager::Instance->SaveData(true, false);  // on the stairs: there is nobody yet who could be saved
    Travel();
    Diver()->SetPrimaryCurrency(33);
    const int seed = Dungeons().CurrentRunData->Seed;
    const auto place = Room().EntranceDoor->EntryPoint();
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));

    // The first pass resumes a run that was saved while he was below, so Travel alone brings him
    // back. That pass ends with a pause and a save in the world, so the second one finds the run
    // waiting and has to enter it.
    for (const bool isPaused : {false, true}) {
        Begin();
        ASSERT_TRUE(DungeonManager::HasOngoingDungeonRun());
        if (isPaused) Dungeons().EnterDungeon();
        Travel();
        ASSERT_TRUE(DungeonManager::IsInDungeon());
        EXPECT_EQ(Dungeons().CurrentRunData->Seed, seed);
        EXPECT_EQ(Room().EntranceDoor->EntryPoint(), place);
        EXPECT_EQ(Diver()->PrimaryCurrency(), 33);
        Dungeons().PauseDungeon();
        Travel();
        ExpectFreeInTheWorld();
        EXPECT_EQ(World()->PrimaryCurrency(), 0) << "nothing is paid yet";
        ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));
    }
}

TEST_F(DungeonRunTests, ARoomThatIsMissingLetsHimGo) {
    Begin();
    ExpectError("nowhere");
    Dungeons().LoadDungeon(1, "dungeons/nowhere");
    Travel();
    ExpectFreeInTheWorld();
    // The failed load only pauses the run. That keeps it open, and the next EnterDungeon leads
    // into a real room.
    EXPECT_EQ(Dungeons().CurrentRunData->State, DungeonState::Paused);
    Dungeons().EnterDungeon();
    Travel();
    EXPECT_TRUE(DungeonManager::IsInDungeon());
}

TEST_F(DungeonRunTests, WhoCantBePaidKeepsHisRunAndIsPaidLater) {
    Begin();
    Dungeons().EnterDungeon();
    Travel();
    Interface().DungeonLootPopup->Close();
    for (const auto& enemy : Room().Enemies) enemy->Owner().Destroy();
    Frames(2);
    EXPECT_TRUE(Room().IsExitOpen()) << "whoever has vanished keeps no door shut";

    Diver()->SetPrimaryCurrency(30);
    // An item with no kind behind it makes the payment fail. The payment is all or nothing: the 30
    // coins beside it aren't paid either, and the run stays open so that they can be paid later.
    Diver()->Inventory.push_back(Engine::MakeShared<PersistentItem>());  // a thing that no version knows any more
    Dungeons().LeaveDungeon();
    Travel();
    ExpectFreeInTheWorld();
    EXPECT_EQ(World()->PrimaryCurrency(), 0);
    ASSERT_TRUE(DungeonManager::HasOngoingDungeonRun());

    Dungeons().EnterDungeon();
    Travel();
    Dungeons().LeaveDungeon();
    Travel();
    ExpectFreeInTheWorld();
    EXPECT_EQ(World()->PrimaryCurrency(), 30);
    EXPECT_FALSE(DungeonManager::HasOngoingDungeonRun());
}

TEST_F(DungeonRunTests, ThreeThingsAreOfferedWhateverTheDieSays) {
    Begin();
    Dungeons().CurrentRunData = Engine::MakeShared<DungeonRunData>();
    const auto describe = [](const std::vector<Engine::Shared<PersistentItem>>& offer) {
        std::string text;
        for (const auto& item : offer) text += std::to_string(item->ItemID) + " ";
        return text;
    };
    // Also to who owns one of everything already.
    for (const int depth : {1, 9, 40, 90, 200'000, 2, 10, 41, 91}) {
        // The first five depths are tried with what he owns at the start. From depth 2 on his
        // storage holds one of each item, so the last four show that owning everything doesn't
        // shorten an offer.
        if (depth == 2)
            for (const auto& item : Services::Instance->ItemRepository()->Items())
                Player::Current()->Storage.push_back(Engine::MakeShared<PersistentItem>(item));
        Dungeons().SetCurrentDungeonDepth(depth);
        for (int die = 1; die <= 20; ++die) {
            const auto offer = DungeonLootOffer::ForRoll(die);
            ASSERT_EQ(offer.size(), 3u) << "depth " << depth << ", die " << die;
            // Rolling the same number twice at one depth must give the same items in the same
            // order, since the text lists the IDs as they come.
            EXPECT_EQ(describe(DungeonLootOffer::ForRoll(die)), describe(offer));
            const auto best = std::ranges::max(offer, {}, [](const auto& item) { return item->item->Rarity; })->item->Rarity;
            if (depth == 9) EXPECT_EQ(DungeonLootOffer::BestRarityOf(die), best) << "the board says so before";
        }
        EXPECT_EQ(DungeonLootOffer::ForSetChest().size(), 3u);
    }
    EXPECT_THROW(Interface().DungeonLootPopup->PerformRoll(21), Engine::OutOfRangeError);
}

// The strongest weapon of a set is better than what else lies at its depth, but doesn't end the run's fights for him.
TEST_F(DungeonRunTests, ASetChestFitsItsDepth) {
    Begin();
    Dungeons().CurrentRunData = Engine::MakeShared<DungeonRunData>();
    const auto find = [](const ItemFilter& filter) {
        std::vector<Engine::Shared<const Item>> found;
        Services::Instance->ItemRepository()->GetItems(filter, found);
        return found;
    };
    // Gives the highest damage among the things held in hand, or 0 if there are none. A depth
    // whose ordinary loot held no weapon would fail the check below, because no damage found here
    // is less than twice 0.
    const auto strongest = [](const std::vector<Engine::Shared<const Item>>& items) {
        float damage = 0;
        for (const auto& item : items)
            if (item->GetHandHeldType() != HandHeldType::None)
                damage = std::max(damage, Engine::MakeShared<PersistentItem>(item)->GetWeaponDamage());
        return damage;
    };
    for (int depth = 5; depth <= 30; ++depth) {
        SCOPED_TRACE(depth);
        const auto pieces = find(Dungeons().GetItemFilterForSetChestSetItem(depth, 0));
        EXPECT_GE(pieces.size(), 10u);
        EXPECT_LT(strongest(pieces), 2 * strongest(find(Dungeons().GetItemFilterForDungeonRollLoot(depth, 0))));
    }
}

TEST_F(DungeonRunTests, HuurSellsToThoseWhoHavePaidInBlood) {
    Begin();
    Dungeons().EnterDungeon();
    Travel();
    Interface().DungeonLootPopup->Close();
    Dungeons().LoadDungeon(4, "dungeons/cellars/Vault");
    Travel();

    // Spears guard the hoard: once each time, and never to death.
    for (const auto& enemy : Room().Enemies) enemy->Owner().Destroy();
    Frames(2);
    const auto spears = Room().Owner().FindAllBelow<::World::EnvironmentHazard>();
    ASSERT_FALSE(spears.empty());
    // Puts him on the spears for ten frames and then back at the entrance for ten more, and gives
    // the health lost. Leaving them each time makes the next call a new tread.
    const auto treadOnThem = [&] {
        const int before = Diver()->Health();
        Diver()->Owner().SetPosition(spears.front()->Owner().Position());
        Frames(10);
        Diver()->Owner().SetPosition(Room().EntranceDoor->EntryPoint());
        Frames(10);
        return before - Diver()->Health();
    };
    EXPECT_GT(treadOnThem(), 0);
    // With 2 health he loses just 1, however much the spears took from him before: they leave him
    // the last point.
    Diver()->SetHealth(2);
    EXPECT_EQ(treadOnThem(), 1);
    // Health goes up to 50 so that the zero below comes from the upgrade and not from the rule
    // that spares his last point.
    Diver()->SetHealth(50);
    Dungeons().SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::ReduceEnvironmentHazardDamage, 3);
    EXPECT_EQ(treadOnThem(), 0);

    Diver()->SetPrimaryCurrency(500);
    const auto shop = Interface().AccessView<UI::ShopView>();
    // The shop is opened anew on each call, so the list shows what is on offer after the last
    // purchase.
    const auto wares = [&] {
        shop->OpenShop("HuursShop");
        Frames(3);
        return shop->Owner().FindAllBelow<UI::ShopInventoryItem>();
    };
    const std::size_t offered = wares().size();
    const int price = wares().front()->GetPrice(), potion = wares().front()->GetItem()->ItemID;
    shop->TryBuy(wares().front());
    EXPECT_EQ(Diver()->PrimaryCurrency(), 500 - price);
    EXPECT_TRUE(Diver()->HasItemInInventory(potion));
    EXPECT_EQ(wares().size(), offered - 1) << "he remembers it for the depth";
    EXPECT_EQ(World()->PrimaryCurrency(), 0);
    Dungeons().MoveToNextDungeon();
    Travel();
    EXPECT_TRUE(DungeonManager::GetBoughtItems("HuursShop").empty()) << "and forgets it with the next";
}

TEST_F(DungeonRunTests, AnOfferIsRolledAnewAsOftenAsThatWasBought) {
    Begin();
    Dungeons().SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::Reroll, 1);
    Dungeons().EnterDungeon();
    Travel();
    const auto popup = Interface().DungeonLootPopup;
    const auto button = [&](const char* name) {
        return popup->Owner().ChildByName(std::string("Frame/Page/Again/") + name)->Get<Engine::Button>();
    };
    const auto offered = [&] {
        std::string names;
        for (const auto& item : popup->Owner().FindAllBelow<UI::InventoryGridItem>()) names += item->GetItem()->Name() + ", ";
        return names;
    };
    EXPECT_FALSE(button("Roll")->Owner().IsActiveInHierarchy()) << "the first weapon is no matter of luck";
    popup->Close();

    popup->PerformRoll(9);
    // The set keeps each offer seen so far. An insert that fails means that a new roll brought
    // back one of them.
    std::set<std::string> offers = {offered()};
    // The flag tells whether the button can still be pressed after its use: the plain roll is
    // spent after once, while the free one stays pressable.
    for (const auto& [name, isLeft] : {std::pair("Roll", false), {"Free Roll", true}}) {
        button(name)->Click();
        ASSERT_TRUE(Interface().DiceRollPopup->Owner().IsActive()) << name;
        Interface().DiceRollPopup->StartRoll();
        while (!popup->Owner().IsActive()) Frames(1);
        EXPECT_TRUE(offers.insert(offered()).second) << name;
        EXPECT_EQ(button(name)->IsInteractable(), isLeft) << name;
    }
    // Two rolls were made anew, but only the free one counts against the upgrade. At level 1 that
    // one was the last, so the next call must leave the popup open as it is.
    EXPECT_EQ(Dungeons().CurrentRunData->RerollsUsed, 1);
    popup->RerollWithPermanentUpgrade();
    EXPECT_TRUE(popup->Owner().IsActive()) << "none is left";
}

TEST_F(DungeonRunTests, TheAltarSellsForEssenceAndTakesBackForShards) {
    Begin();
    using enum DungeonPermanentUpgrade;
    World()->SetEssence(600);
    Interface().OpenView<UI::Dungeon::DungeonPermanentUpgradesView>();
    Frames(3);
    const auto view = Interface().AccessView<UI::Dungeon::DungeonPermanentUpgradesView>();
    const auto rerolls = view->Owner().ChildByName("Page/List/Window/Content/Reroll")->Get<UI::Dungeon::DungeonPermanentUpgradesEntry>();
    const auto level = [] { return Dungeons().GetDungeonPermanentUpgradeLevel(Reroll); };
    const auto question = Interface().ConfirmPopup;
    // Answers an open question. If none is shown the assertion leaves the lambda, so FinishInput
    // is never called on a closed popup.
    const auto answer = [&](bool yes) {
        ASSERT_TRUE(question->IsShown());
        question->FinishInput(yes);
        Frames(2);
    };
    rerolls->TryUpgrade();
    answer(false);
    EXPECT_EQ(level(), 0);
    for (int bought = 1; bought <= 2; ++bought) {
        rerolls->TryUpgrade();
        answer(true);
        EXPECT_EQ(level(), bought);
    }
    EXPECT_EQ(World()->Essence(), 0) << "100 and 500";
    rerolls->TryUpgrade();
    EXPECT_FALSE(question->IsShown()) << "he can't pay for a third";

    // Taking back costs shards, and he has none. The first yes therefore changes no level but
    // leads to a second question, which is refused.
    rerolls->TryReset();
    answer(true);
    EXPECT_EQ(level(), 2);
    answer(false);  // the store, which has shards
    // The reset costs 60 shards, so 1 of 61 is left, and it gives back the full 100 + 500 essence.
    World()->SetPremiumCurrency(61);
    rerolls->TryReset();
    answer(true);
    EXPECT_EQ(level(), 0);
    EXPECT_EQ(World()->Essence(), 600);
    EXPECT_EQ(World()->PremiumCurrency(), 1);

    Dungeons().CurrentRunData = Engine::MakeShared<DungeonRunData>();
    rerolls->TryUpgrade();
    answer(true);  // he is only told why not
    EXPECT_EQ(level(), 0);
    EXPECT_EQ(World()->Essence(), 600);
}

TEST_F(DungeonRunTests, ARunPaysForCourageAndFeasts) {
    Begin();
    Engine::Object::Create("Town")->Add<Backend::FirebaseWrapper>();
    Frames(2);
    using enum DungeonModifier;
    constexpr int most = std::numeric_limits<int>::max();
    const struct {
        const char* Name;
        std::vector<DungeonModifier> Dangers;  // one level each
        double Event;
        // The sum is what he carried plus what the depth pays, raised by 5% for each danger and by
        // the event's share. At depth 3 with 40 carried that is 40 + 60 = 100; three dangers and
        // 0.5 make it 100 * 1.65 = 165. An event below zero is left out, and a purse that would
        // pass the largest int stops there.
        int Depth, Carried, Before, After;
        bool IsDead;
    } runs[] = {
        {"in and out again", {}, 0, 1, 0, 0, 0, false},
        {"three dangers and a feast", {EnemyHealth, EnemyDamage, VendorCost}, 0.5, 3, 40, 0, 165, false},
        {"a feast that would take", {}, -5, 3, 40, 0, 100, false},
        {"the dead are paid as well", {EnemyHealth}, 0, 3, 40, 100, 205, true},
        {"more than a purse holds", {EnemyHealth}, 0.5, 3, most - 5, most - 5, most, false},
    };
    for (const auto& run : runs) {
        SCOPED_TRACE(run.Name);
        // The answer reads this pass's event value and has to be in place before the data is asked
        // for, and that before the run is entered.
        Engine::Cloud::Simulated.Answer = [&](const std::string&, const Engine::Value&) {
            return Engine::Value::MapOf({{"events",
                Engine::Value::MapOf({{"events",
                    Engine::Value::List{Engine::Value::MapOf({{"Id", "feast"}, {"Name", "The Feast"}, {"StartDateUTC", "2020-01-01"},
                        {"EndDateUTC", "2030-01-01"}, {"EventTypeModifier", "extra_essence"}, {"ModifierValue", run.Event}})}}})}});
        };
        Backend::FirebaseWrapper::Instance->GetClientBootstrapData({}, {});
        auto& levels = *Core::SaveManager::Instance->SaveDataDTO->dungeonSaveData->DungeonModifiers;
        levels.Clear();
        for (const DungeonModifier danger : run.Dangers) levels[danger] = 1;
        World()->SetEssence(run.Before);
        Dungeons().EnterDungeon();
        Travel();
        Interface().DungeonLootPopup->Close();
        Dungeons().SetCurrentDungeonDepth(run.Depth);
        Diver()->SetEssence(run.Carried);
        // Death and leaving are two ways to the same payment: 100 before plus 100 * 1.05 make 205
        // for the dead.
        if (run.IsDead) {
            Diver()->SetHealth(0);
            WinAgainst(0);
        } else Dungeons().LeaveDungeon();
        Travel();
        EXPECT_EQ(World()->Essence(), run.After);
        Interface().AccessView<UI::Dungeon::DungeonEndScreen>()->CloseViaViewManager();
        Frames(2);
    }
}
