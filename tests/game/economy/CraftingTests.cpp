// Bottles that fill while one waits.
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "engine/ui/RectTransform.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/DaySignals.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingOption.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/IapShopView.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/HUD.h"
#include "tests/game/ui/InterfaceTest.h"

using UI::Crafting::CraftingData;
using UI::Crafting::CraftingEntry;
using UI::Crafting::CraftingOption;
using UI::Crafting::CraftingPanel;
using UI::Crafting::CraftingType;

// Most tests here load a made-up save into the drawer with Continue and then read the first slot,
// so hours of brewing pass without waiting for them. The others press keys and pad buttons and
// look at what the drawer lets through.
class CraftingTests : public InterfaceTest {
protected:
    CraftingTests() {
        StartWorldWithInterface();
        SettleWorld();
        Core::SaveManager::Instance->SetValue("$craftingUnlocked", true);
        // A brew runs at double speed in a safe area, and several of the numbers below count on
        // that.
        Player().IsInSafeArea = true;
        Drawer = Interface()->HUD->CraftingPanel();
        Slots = Drawer->Owner().FindAllBelow<CraftingEntry>(true);
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static Engine::Ref<UIManager> Interface() { return ::UIManager::Current(); }
    // The game was closed for so long.
    void Continue(const CraftingData& made, double secondsAway) {
        const auto save = Engine::MakeShared<SaveDataDTO>();
        // The values of a brew are, in order, its kind, the number of bottles, the seconds it
        // needs, when it began, and the seconds already done at the moment of saving.
        save->crafting = {made};
        // Negative seconds put the moment of saving into the future, which is how a clock that was
        // set back is played.
        save->saveTime = Ago(secondsAway).Ticks();
        Drawer->LoadSaveData(save);
        Frames(2);
    }
    static Engine::DateTime Ago(double seconds) { return Engine::DateTime::UtcNow() - Engine::TimeSpan::FromSeconds(seconds); }
    // In belt, bag and on the shelves.
    static int Potions() {
        // Adds up stack sizes and not items, because bottles on a shelf may share one stack. 34 is
        // the item that a HealthFull brew turns into.
        int potions = 0;
        for (const auto* items : {&Player().Inventory, &Player().Storage})
            for (const auto& item : *items) potions += item->ItemID == 34 ? item->StackCount : 0;
        return potions;
    }
    // Drawer and Slots are fetched once and belong to the world of the constructor. A test that
    // changes the scene has to look them up again.
    Engine::Ref<CraftingPanel> Drawer;
    std::vector<Engine::Ref<CraftingEntry>> Slots;
};

TEST_F(CraftingTests, ABottleFillsTwiceAsFastInSafetyAndIsTakenOnce) {
    Drawer->Open();
    Slots[0]->Click();
    EXPECT_TRUE(Slots[0]->AreOptionsOpen());
    Slots[0]->CraftingOptionSelected(Slots[0]->Owner().FindAllBelow<CraftingOption>(true).front());
    EXPECT_FALSE(Slots[0]->AreOptionsOpen());
    Seconds(10);
    // The brew needs 300 seconds, and ten seconds at double speed leave 300 - 2 x 10 = 280.
    EXPECT_NEAR(Slots[0]->GetTimeLeft().TotalSeconds(), 280, 2);
    const int before = Potions();
    Slots[0]->ForceComplete();
    Slots[0]->Take();
    // The second call finds an empty slot and must give nothing, so the count below rises by one
    // and not by two.
    Slots[0]->Take();
    EXPECT_EQ(Potions(), before + 1);
    EXPECT_EQ(Slots[0]->GetCraftingType(), CraftingType::None);
}

TEST_F(CraftingTests, BloodstonesGrowFasterForWhoKnowsHow) {
    const auto options = Slots[0]->Owner().FindAllBelow<CraftingOption>(true);
    // Reads the durations anew on each call, so the same lambda serves before and after the skill
    // is learnt.
    const auto seconds = [&] {
        std::vector<int> all;
        for (const auto& option : options) all.push_back(option->GetDurationInSeconds());
        return all;
    };
    auto expected = seconds();
    Player().ItemSkills[Skills::SkillID::BloodDiamonds] = 2;
    int stones = 0;
    for (std::size_t i = 0; i < options.size(); ++i)
        if (options[i]->CraftingData().CraftingType == CraftingType::BloodStone) {
            // Two points take six percent off, rounded down to whole seconds: 99 would become 93.
            // Other kinds keep their time, which the comparison of the whole list proves.
            expected[i] = expected[i] * 94 / 100;
            ++stones;
        }
    EXPECT_EQ(seconds(), expected);
    // Without a bloodstone option in the list the comparison would hold and prove nothing.
    EXPECT_GT(stones, 0);
}

TEST_F(CraftingTests, TheTimeThatTheGameWasClosedCounts) {
    // It began 2400 seconds ago and needs 3600, so plain time would not be enough. 600 done before
    // saving and 1800 away at double speed make 4200.
    Continue({CraftingType::HealthFull, 1, 3600, Ago(2400), 600}, 1800);
    EXPECT_TRUE(Slots[0]->IsFinishedAndUnclaimed()) << "600 + 2 x 1800 seconds";
    const int before = Potions();
    Slots[0]->Take();
    EXPECT_EQ(Potions(), before + 1);
}

TEST_F(CraftingTests, InTheVillageTheTimeAwayCountsDouble) {
    // Looked up at each use, because EnterSquare and EnterWorld change the scene and the Slots of
    // the fixture belong to the earlier one.
    const auto bottle = [] { return Interface()->HUD->CraftingPanel()->Owner().FindAllBelow<CraftingEntry>(true).front(); };
    EnterSquare();
    bottle()->CraftingOptionSelected(bottle()->Owner().FindAllBelow<CraftingOption>(true).front());
    const double before = bottle()->GetTimeLeft().TotalSeconds();
    Seconds(3);  // saved by itself: he puts it on and goes to bed
    // Moves the clock by 100 seconds without playing them, so they can only be counted as time
    // away when the world is entered.
    Clock.SetUtcTicks(Clock.UtcTicks() + Engine::TimeSpan::FromSeconds(100).Ticks);
    EnterWorld();
    // 100 seconds away count as 200. The margin of 15 takes in what runs while the scenes are
    // played, such as the three seconds above.
    EXPECT_NEAR(before - bottle()->GetTimeLeft().TotalSeconds(), 200, 15);
}

TEST_F(CraftingTests, ABottleIsCorkedOnceHoweverOftenHeLeavesTheGame) {
    Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Sound"));
    // Counts the lines about corks since the last call. Taking the log also empties it, which is
    // why one call below is made just to drop earlier sounds.
    const auto corks = [] {
        const auto log = Engine::Sound::TakeLog();
        return std::ranges::count_if(log, [](const auto& line) { return line.find("Cork") != line.npos; });
    };
    corks();
    // 1190 of 1200 seconds were done at the time of saving, so the bottle becomes full during the
    // ten seconds away and one cork is due.
    Continue({CraftingType::HealthFull, 1, 1200, Ago(1200), 1190}, 10);
    EXPECT_EQ(corks(), 1);
    for (int i = 0; i < 2; ++i)
        Core::Signals::Signals::Get<Core::Signals::OnElapsedTimeDuringPause>().Dispatch(Engine::TimeSpan::FromSeconds(60));
    // This one was full before the save, 1210 of 1200, so its cork belongs to the past. The two
    // pauses above must add no sound either, as the zero covers them too.
    Continue({CraftingType::HealthFull, 1, 1200, Ago(1200), 1210}, 10);
    EXPECT_EQ(corks(), 0);
}

TEST_F(CraftingTests, AClockSetForwardFillsNoBottle) {
    // The save claims 25 hours away, but the brew began just a minute ago. No more than that
    // minute may count, and doubled it still leaves 58 of the 60 minutes.
    Continue({CraftingType::HealthFull, 1, 3600, Ago(60), 0}, 90000);
    const int before = Potions();
    Slots[0]->Take();
    EXPECT_EQ(Potions(), before);
    EXPECT_GT(Slots[0]->GetTimeLeft().TotalMinutes(), 50);

    // Now with three bottles and three tries to drink. One of them may go, the amount falls from 3
    // to 2, and none may reach the bag. The earlier count still holds, since Take gave nothing.
    Continue({CraftingType::HealthFull, 3, 3600, Ago(60), 0}, 90000);
    for (int i = 0; i < 3; ++i) {
        Slots[0]->Drink();
        Seconds(5);
    }
    EXPECT_EQ(Potions(), before);
    EXPECT_EQ(Slots[0]->GetCraftingAmount(), 2) << "one sip, and the others still need their time";
}

TEST_F(CraftingTests, AClockSetBackCostsNoMoreThanWhatIsDone) {
    // The save lies more than three years ahead. The 600 seconds already done are lost, but the
    // brew must not need longer than its full 3600.
    Continue({CraftingType::HealthFull, 1, 3600, Ago(600), 600}, -1e8);
    EXPECT_EQ(Slots[0]->GetTimeLeft().TotalSeconds(), 3600);
    Slots[0]->ApplyElapsedTime(3600, false);
    EXPECT_TRUE(Slots[0]->IsFinishedAndUnclaimed());
}

TEST_F(CraftingTests, WhatBeganInAYearToComeIsTakenAfterItsTime) {
    // All 3600 seconds are done according to the save, yet the start lies almost a year ahead.
    // Take must refuse until one full duration has passed.
    Continue({CraftingType::HealthFull, 1, 3600, Ago(-3e7), 3600}, 1);
    const int before = Potions();
    Slots[0]->Take();
    EXPECT_EQ(Potions(), before);
    // Both are moved by the same hour: the clock that dates are compared with, and the progress of
    // the slot itself.
    Clock.Advance(3600);
    Slots[0]->ApplyElapsedTime(3600, false);
    Slots[0]->Take();
    EXPECT_EQ(Potions(), before + 1);
}

TEST_F(CraftingTests, WhoDrinksOneOfThreeKeepsTheOthers) {
    Continue({CraftingType::HealthFull, 3, 1200, Ago(9000), 1200}, 1);
    const int before = Potions();
    Slots[0]->Drink();
    // The sum of bag and slot leaves open where the other two bottles are kept. It just says that
    // one of three is gone.
    EXPECT_EQ(Potions() + Slots[0]->GetCraftingAmount(), before + 2);
}

TEST_F(CraftingTests, WhatFindsNoRoomWaitsOnItsShelf) {
    // Fills bag, belt and storage in turn, each until it takes no more. Rings and item 35 are used
    // because neither is the potion, which could otherwise join a stack.
    const int ring = 64;
    while (Player().GetFreeInventorySlotsCount() > 0) Player().AddItemToInventory(ring, ItemSlotType::None);
    while (Player().GetFreeConsumableSlot() != ItemSlotType::None) Player().AddItemToInventory(35, Player().GetFreeConsumableSlot());
    const auto definition = Player().GetItemInInventory(ring)->item;
    // Each try needs an item of its own, since one object may lie in one place only. The loop ends
    // with the first refusal.
    while (Player().TryMoveItemToStorage(Engine::MakeShared<PersistentItem>(definition), -1, -1, false)) {}
    Continue({CraftingType::HealthFull, 3, 1200, Ago(9000), 1200}, 1);
    Slots[0]->Take();
    EXPECT_EQ(Slots[0]->GetCraftingAmount(), 3);
    EXPECT_TRUE(Slots[0]->IsCraftingFinished());
    // One free shelf is enough for three potions, because they lie there as one stack.
    Player().Storage.pop_back();
    Slots[0]->Take();
    EXPECT_EQ(Slots[0]->GetCraftingAmount(), 0) << "a stack takes all three";
}

TEST_F(CraftingTests, WhoCantWaitPaysWhatIsLeft) {
    Continue({CraftingType::HealthFull, 1, 300, Ago(0), 0}, 0);
    Player().AddResource(ResourceType::Shards, 5, "Test");
    EXPECT_EQ(Slots[0]->GetFinishShardCost(), 5);
    // Asks to pay twice and answers the question if there is one. The price of 5 may be taken
    // once, which leaves nothing of the five shards.
    for (int i = 0; i < 2; ++i) {
        Slots[0]->TryPayToFinish();
        if (Interface()->ConfirmPopup->IsShown()) Interface()->ConfirmPopup->Confirm();
    }
    EXPECT_EQ(Player().PremiumCurrency(), 0);
    const int before = Potions();
    Slots[0]->Take();
    EXPECT_EQ(Potions(), before + 1) << "what was paid for is ready at once";
}

TEST_F(CraftingTests, APadMovesOnlyInTheDrawerAlsoAfterTheStore) {
    Drawer->Open();
    Frames(2);
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
    // The pad is taken while the drawer is already open, so the block has to follow a change of
    // device and not just the opening.
    TakeGamepad();
    Frames(2);
    EXPECT_TRUE(Util::InputBlocking::ShouldBlockInput(false));
    UI::IapShopView::OpenAt(UI::IapShopView::Shards);  // he had too few for a bottle
    Frames(3);
    // The first B belongs to the store on top. The drawer below stays open and must still hold
    // back the world's input; the second B closes it and lets go.
    Press(Engine::PadControl::B);
    Frames(3);
    ASSERT_TRUE(Drawer->IsOpen());
    EXPECT_TRUE(Util::InputBlocking::ShouldBlockInput(false));
    Press(Engine::PadControl::B);
    EXPECT_FALSE(Drawer->IsOpen());
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
}

TEST_F(CraftingTests, APadGoesWhereTheBrewsStand) {
    using enum Engine::PadControl;
    using enum Engine::DeviceOrientation;
    Engine::Screen::SetAllowedSides({});
    TakeGamepad();
    const struct {
        Engine::DeviceOrientation Held;
        // The presses between opening the options and choosing one. The same press may lead
        // elsewhere when the device is turned, as the options are laid out differently.
        std::vector<Engine::PadControl> Way;
        CraftingType Brew;
    } cases[] = {{LandscapeLeft, {DPadDown}, CraftingType::HealthFull}, {LandscapeLeft, {DPadDown, DPadLeft}, CraftingType::None},
        {Portrait, {DPadRight}, CraftingType::FocusFull}, {Portrait, {DPadDown, DPadRight, DPadUp}, CraftingType::FocusFull},
        {Portrait, {DPadDown, DPadLeft}, CraftingType::None}};
    for (const auto& [held, way, brew] : cases) {
        Engine::Screen::Simulate(Engine::Screen::Device{1080, 2400, {}, held});
        // Empties the slot, so that a brew from the case before is not taken for the result of
        // this one.
        Slots[0]->TryReset();
        Drawer->Open();
        Frames(2);
        Press(A);
        for (const auto button : way) Press(button);
        // With the options already closed by the way taken, another A would go to the slot itself.
        if (Slots[0]->AreOptionsOpen()) Press(A);
        EXPECT_EQ(Slots[0]->GetCraftingType(), brew) << (held == Portrait ? "upright " : "lying ") << way.size();
        if (Interface()->ConfirmPopup->IsShown()) Interface()->ConfirmPopup->Confirm();
        Drawer->Close();
        Frames(2);
    }
}

TEST_F(CraftingTests, AnOpenDrawerLooksOpenAlsoAfterTheBag) {
    const auto place = [this] { return Engine::RectTransform::Of(Drawer->Owner())->WorldBounds().X; };
    const float closed = place();
    Drawer->Open();
    Seconds(1);
    const float open = place();
    // Open lies to the right of closed. One second is given to each slide, so that resting places
    // are compared.
    EXPECT_GT(open, closed);
    const auto bag = Interface()->AccessView<CharacterView>();
    bag->OpenViaViewManager();
    Frames(3);
    bag->CloseViaViewManager();
    Frames(3);
    // Compared exactly: the drawer must return to the same place, not merely near it.
    EXPECT_EQ(place(), open);
    Press(Engine::Key::Escape);
    Seconds(1);
    EXPECT_EQ(place(), closed);
    EXPECT_FALSE(bag->IsOpen()) << "one press does one thing";
}

TEST_F(CraftingTests, KeysAreTheWorldsBesideAnOpenDrawer) {
    const auto bag = Interface()->AccessView<CharacterView>();
    Drawer->Open();
    Frames(2);
    Press(Engine::Key::I);
    Frames(2);
    EXPECT_TRUE(bag->IsOpen());
    bag->CloseViaViewManager();
    Frames(2);
    Press(Engine::PadControl::Y);
    Frames(2);
    EXPECT_FALSE(bag->IsOpen()) << "a pad's buttons work in the drawer";
}

TEST_F(CraftingTests, NobodyTakesAnOpenDrawerBelow) {
    using World::Dungeons::DungeonManager;
    TakeGamepad();
    Drawer->Open();
    const auto dungeons = Engine::Object::Create("Dungeons")->Add<DungeonManager>();
    // Setting a current dungeon is all it takes to be below. The drawer has to notice by itself
    // within two frames, close, and release the pad.
    dungeons->CurrentDungeon = Engine::Object::Create("Room")->Add<World::Dungeons::Dungeon>();
    Frames(2);
    EXPECT_FALSE(Drawer->IsOpen());
    EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
}

TEST_F(CraftingTests, WhatASaveCallsByAStrangeNameIsNothing) {
    // 77 is no known kind and the amount is negative. Loading must leave the slot empty instead of
    // keeping either.
    Continue({static_cast<CraftingType>(77), -4, 10, {}, 1}, 5);
    EXPECT_EQ(Slots[0]->GetCraftingType(), CraftingType::None);
}
