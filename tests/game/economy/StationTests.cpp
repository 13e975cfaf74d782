// Where things are kept, forged and boiled down.
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/economy/BloodstoneCraftingView.h"
#include "game/economy/StorageView.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CauldronView.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/ui/menus/CraftingItemSelectionPanel.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/util/Formulas.h"
#include "tests/game/FirstLesson.h"
#include "tests/game/ui/InterfaceTest.h"

using UI::Bloodstone_Crafting::BloodstoneCraftingView;
using Util::Formulas;

class StationTests : public InterfaceTest {
protected:
    // GoogleTest builds a new fixture for each test, so each one begins with a settled world and
    // the first lesson behind it.
    StationTests() {
        StartWorldWithInterface();
        SettleWorld();
        FinishFirstLesson();
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static Engine::Ref<UIManager> Interface() { return ::UIManager::Current(); }
    template <class T>
    Engine::Ref<T> Open() {
        // The frames let the page come up before the caller looks for cells and buttons in it.
        Interface()->OpenView<T>();
        Frames(3);
        return Interface()->AccessView<T>();
    }
    // Taps it, then the button on its card.
    void Choose(const Engine::Ref<UI::InventoryGridItem>& cell, std::string_view action) {
        TapOn(&cell->Owner());
        for (const auto& button : Interface()->CompareItemPopup->Owner().FindAllBelow<Engine::Button>())
            if (button->Owner().Name() == action) return TapOn(&button->Owner());
        FAIL() << "nobody offers " << action;
    }
    static constexpr int Ring = 64;
};

TEST_F(StationTests, TheShelvesKeepWhatIsDroppedOnThem) {
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None);
    const auto storage = Open<UI::StorageView>();
    // The bag and the shelves come in one list: 20 cells of the bag, then 30 of the shelves. So
    // the last cell is place 29 of the storage and the first is place 0 of the bag.
    const auto cells = storage->Owner().FindAllBelow<UI::InventoryGridItem>(true);
    ASSERT_EQ(cells.size(), 50u);
    cells.back()->Drop(ring);
    EXPECT_EQ(Player().GetStorageItemAtIndex(29), ring);
    EXPECT_EQ(cells.back()->GetItem(), ring);
    // Dropped back into the bag, the ring must also vanish from the cell it came from, or it would
    // be shown twice.
    cells.front()->Drop(ring);
    EXPECT_EQ(Player().GetInventoryItemAtIndex(0), ring);
    EXPECT_FALSE(cells.back()->GetItem());
}

TEST_F(StationTests, WhatAFingerStoresAPadNoLongerHolds) {
    constexpr int Potion = 34;
    const auto stored = Player().AddItemToInventory(Potion, ItemSlotType::None);
    // One potion lies on the shelf and a second of the same kind goes to the bag's first place, so
    // that storing the second joins the two into one stack.
    Player().TryMoveItemToStorage(stored, 0, -1, true);
    const auto potion = Player().AddItemToInventory(Potion, ItemSlotType::None);
    Player().TryMoveItemToInventory(potion, 0, true);
    const auto storage = Open<UI::StorageView>();
    TakeGamepad();
    // X takes up the potion in the first cell. The touch that follows stores that same potion
    // while the pad still has hold of it.
    Press(Engine::PadControl::X);
    Choose(storage->Owner().FindBelow<UI::InventoryGridItem>(), "MoveToStorage");
    ASSERT_EQ(stored->StackCount, 2);
    TakeGamepad();
    // The second X must not bring back the potion held before. Were it still held, it would turn
    // up in the bag although it already counts in the stack of 2.
    Press(Engine::PadControl::X);
    EXPECT_FALSE(Player().HasItemInInventory(Potion)) << "both lie on the shelf";
}

TEST_F(StationTests, TheLastBoardsAreBoughtOnce) {
    const auto storage = Open<UI::StorageView>();
    // Tabs count from 0, so this is the fifth, the first that he doesn't own yet.
    storage->SelectTab(4);
    // The boards cost 3000, so 2999 is one too few. With the 4001 added below he has 7000, and
    // 4000 are left after one purchase.
    Player().AddResource(ResourceType::Shards, 2999, "Test");
    storage->TryBuyStorageTab();
    Interface()->ConfirmPopup->Cancel();  // he is shown to the store instead
    EXPECT_EQ(Player().TotalStorageTabs(), 4);
    Player().AddResource(ResourceType::Shards, 4001, "Test");
    // The 4000 left would pay for the boards again, so it isn't a lack of shards that stops the
    // second try. That try need not ask anything, hence the check for the popup before confirming.
    for (int i = 0; i < 2; ++i) {
        storage->TryBuyStorageTab();
        if (Interface()->ConfirmPopup->IsShown()) Interface()->ConfirmPopup->Confirm();
    }
    EXPECT_EQ(Player().TotalStorageTabs(), 5);
    EXPECT_EQ(Player().GetResource(ResourceType::Shards), 4000);
}

TEST_F(StationTests, TheForgeTakesItsStonesEitherWay) {
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None);
    Player().AddResource(ResourceType::BloodStone, 1000, "Test");
    const auto forge = Open<BloodstoneCraftingView>();
    forge->ItemSelected(ring);
    // Worked out for level 0 before forging, since the ring's level may be different afterwards.
    const int price = Formulas::GetRequiredBloodstonesForItemUpgrade(*ring->item, 0);
    // Two calls without a frame between them, like a double tap. The second must not take stones
    // again while the first is at work.
    forge->Forge();
    forge->Forge();
    EXPECT_EQ(Player().GetResource(ResourceType::BloodStone), 1000 - price);
    // Success adds 1 to the level and failure adds 1 to the count of failures. The sum is 1 either
    // way, so the test doesn't depend on luck.
    EXPECT_EQ(ring->ItemUpgradeLevel() + BloodstoneCraftingView::GetBloodstoneForgeFailureCount(Ring), 1);
    // The page refuses to close while it forges, and obeys after six seconds, when the work is
    // done.
    forge->CloseButtonClicked();
    EXPECT_TRUE(forge->Owner().IsActive());
    Seconds(6);
    forge->CloseButtonClicked();
    EXPECT_FALSE(forge->Owner().IsActive());
}

// Below the gate he wears copies: each could be emptied there anew.
TEST_F(StationTests, TheForgeLeavesTheStonesInWhatWasTakenAlong) {
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None);
    ring->SetItemUpgradeLevel(10);
    const auto forge = Open<BloodstoneCraftingView>();
    // The flagged round comes first because it must leave the level at 10. The second round needs
    // those levels to take them out and arrive at 0.
    for (const auto flag : {PersistentItemFlags::BroughtIntoDungeon, PersistentItemFlags::None}) {
        ring->Flags = flag;
        forge->ItemSelected(ring);
        forge->Unbind();
        Interface()->ConfirmPopup->Confirm();
        EXPECT_EQ(ring->ItemUpgradeLevel(), flag == PersistentItemFlags::None ? 0 : 10);
    }
}

TEST_F(StationTests, TheForgeSellsStonesForExactlyEnoughShards) {
    const auto forge = Open<BloodstoneCraftingView>();
    const auto question = Interface()->ConfirmPopup;
    // Offer 1 gives 1 stone for 10 shards, offer 2 gives 10 stones for 100. Each is tried with one
    // shard too few, then with the exact price.
    for (const auto& [offer, shards, stones] : {std::tuple(1, 10, 1), {2, 100, 10}}) {
        Player().SetPremiumCurrency(shards - 1);
        Player().SetBloodstones(0);
        forge->ConvertShardsToBloodstones(offer);
        question->Cancel();
        EXPECT_EQ(Player().PremiumCurrency(), shards - 1);
        Player().SetPremiumCurrency(shards);
        // Asked twice and confirmed twice. With 10 shards this must end at 0 shards and 1 stone: a
        // second exchange would take shards that he doesn't have.
        for (int i = 0; i < 2; ++i) forge->ConvertShardsToBloodstones(offer);
        for (int i = 0; i < 2; ++i) question->Confirm();
        EXPECT_EQ(Player().PremiumCurrency(), 0);
        EXPECT_EQ(Player().Bloodstones(), stones);
        // Clears the question, so that nothing of this offer is left for the next one.
        question->ResetAndHide();
    }
}

TEST_F(StationTests, AnotherItemTakesItsPlaceByTouchAndByPad) {
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None), helmet = Player().AddItemToInventory(61, ItemSlotType::None);
    const auto forge = Open<BloodstoneCraftingView>();
    const auto cards = forge->Owner().ChildByName("Anvil/Cards/Left");
    // The card's entry is looked up at each call, so this tells what is shown now and not what was
    // shown when the page opened.
    const auto shown = [&] { return cards->FindBelow<UI::CompareItemPopupEntry>()->PersistentItem(); };
    // The item's index in the bag serves as the number of its cell. The cells are looked up anew
    // each time, because choosing opens and closes them.
    const auto cell = [&](int index) { return forge->Owner().FindAllBelow<UI::InventoryGridItem>()[static_cast<std::size_t>(index)]; };
    TapOn(cards->ChildByName("Choose"));
    Choose(cell(ring->index), "Select");
    EXPECT_EQ(shown(), ring);
    // With an item on the card another button leads to the choice, so the way there is tested for
    // the empty card and for the filled one.
    TapOn(cards->ChildByName("Choose Other"));
    Choose(cell(helmet->index), "Select");
    EXPECT_EQ(shown(), helmet);

    TakeGamepad();
    Press(Engine::PadControl::X);  // the first cell, where the ring lies
    Press(Engine::PadControl::DPadLeft);
    Press(Engine::PadControl::DPadUp);
    Press(Engine::PadControl::DPadRight);  // from the left hand to the bag's first row
    // Two presses where touch needs two taps: one for the cell, one for its card.
    Press(Engine::PadControl::A);
    Press(Engine::PadControl::A);
    EXPECT_EQ(shown(), ring);
}

TEST_F(StationTests, TheCauldronTakesOnlyWhatComesOutOfTales) {
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None);
    EXPECT_FALSE(UI::CauldronView::Takes(*ring));
    const auto cauldron = Open<UI::CauldronView>();
    cauldron->OpenSelectItemPanel();
    Frames(2);
    const auto cells = cauldron->Owner().FindAllBelow<UI::InventoryGridItem>();
    // The whole bag is shown and not just what fits, so the ring stands in its usual cell although
    // the cauldron doesn't take it.
    ASSERT_EQ(cells.size(), 20u);
    EXPECT_EQ(cells[static_cast<std::size_t>(ring->index)]->GetItem(), ring);
    // While the choice of items is open, the close button must leave the page behind it open.
    cauldron->CloseButtonClicked();
    EXPECT_TRUE(cauldron->Owner().IsActive());
}

// A duel opens over the page at any moment of its work, and goes again.
TEST_F(StationTests, WhatCoversThePageInTheMiddleOfItsWorkBlocksNothing) {
    constexpr int Mythic = 140, Stones = 1000;
    Player().AddResource(ResourceType::BloodStone, Stones, "Test");
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None);
    const auto other = Interface()->AccessView<CharacterView>();
    // Both sums are gathered round by round and compared at the end, so that a cost or a yield
    // lost or doubled by an interruption shows up in the totals.
    int spent = 0, boiled = 0;
    // The moments at which the other page comes: in the very frame the work begins, then later and
    // later up to 200 frames.
    for (const int frames : {0, 1, 20, 60, 90, 130, 200}) {
        SCOPED_TRACE(frames);
        // Opens another page over this one and closes it again. The covered page has to count as
        // closed in between and come back by itself.
        const auto interrupt = [&](const Engine::Ref<UI::Views::View>& page) {
            Frames(frames);
            other->OpenViaViewManager();
            Frames(3);
            EXPECT_FALSE(page->IsOpen());
            other->CloseViaViewManager();
            Frames(3);
            ASSERT_TRUE(page->IsOpen()) << "he goes on where he was";
        };
        const auto forge = Open<BloodstoneCraftingView>();
        forge->ItemSelected(ring);
        // Read before stones are added, so the cost is right whether they are taken when added or
        // when forging begins. It is measured, not calculated, because the same ring goes through
        // all rounds and its level changes.
        const int before = Player().Bloodstones();
        for (int i = 0; i < 50; ++i) forge->IncreaseBloodstones();  // it can't fail
        forge->Forge();
        spent += before - Player().Bloodstones();
        interrupt(forge);
        forge->ItemSelected(ring);
        Seconds(1);
        // The page at rest: no glow, no lava, and the bar fully visible. An animation cut off
        // halfway would leave some value in between.
        EXPECT_EQ(forge->Owner().ChildByName("Anvil/Cards/Left/Glow")->Get<Engine::Graphic>()->Alpha(), 0);
        EXPECT_EQ(forge->Owner().ChildByName("Anvil/Lava")->Get<Engine::Image>()->FillAmount(), 0);
        EXPECT_EQ(forge->Owner().ChildByName("Anvil/Bar/Interaction")->Get<Engine::CanvasGroup>()->Alpha(), 1);
        Press(Engine::Key::Escape);
        EXPECT_FALSE(forge->IsOpen());

        // A new one in each round, since the cauldron uses it up.
        const auto tale = Player().AddItemToInventory(Mythic, ItemSlotType::None);
        const auto cauldron = Open<UI::CauldronView>();
        cauldron->ItemSelected(tale);
        cauldron->Extract();
        // The yield can still be asked for after the extraction, because this shared pointer keeps
        // the item alive even if the bag has let it go.
        boiled += UI::CauldronView::GetExtractionYield(*tale);
        interrupt(cauldron);
        Seconds(1);
        EXPECT_EQ(cauldron->Owner().ChildByName("Kettle/Panels/Right/Runes")->Get<Engine::Image>()->FillAmount(), 0);
        EXPECT_EQ(cauldron->Owner().ChildByName("Kettle/Panels/Right/Complete")->Get<Engine::CanvasGroup>()->Alpha(), 0);
        Press(Engine::Key::Escape);
        EXPECT_FALSE(cauldron->IsOpen());
        EXPECT_FALSE(Player().HasItemInInventory(Mythic));
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
    }
    EXPECT_EQ(Player().Bloodstones(), Stones - spent);
    EXPECT_GT(spent, 0);
    // What is boiled down is paid in premium currency, and he began without any.
    EXPECT_EQ(Player().PremiumCurrency(), boiled);
}
