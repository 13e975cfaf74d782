/*
 * Plays through a trade the way a player would, by taps, keys and gamepad, with some direct calls
 * into the view where a rule must hold without its button. What counts is read back from three
 * places: the resources, the bag, and the cells found below the shop's object. A cell's position
 * is its identity here, and a trade moves the later cells up, so prices, items and lists have to
 * be read before the trade that changes them. Frames or seconds pass between an action and its
 * check where the interface needs time to follow.
 */
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/scene/SceneLoader.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/ShopView.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "tests/game/economy/TradeTest.h"

using Owned = Engine::Shared<PersistentItem>;

// The village's merchant in the world as players get it.
class ShopViewTests : public TradeTest {
protected:
    static Engine::Ref<UI::ShopView> Shop() { return Interface()->AccessView<UI::ShopView>(); }
    // AddResource takes a difference, so the wished amount is turned into one: with 30 in the
    // purse, SetGold(100) adds 70 and SetGold(0) adds -30.
    static void SetGold(int amount) { Player().AddResource(ResourceType::Gold, amount - Gold(), "Test"); }
    static int Gold() { return Player().GetResource(ResourceType::Gold); }
    void Open() {
        Shop()->OpenShop("VillageShop");
        Frames(3);
    }
    using InterfaceTest::TapOn;
    // The path counts from the shop's own object. This overload would hide the inherited ones,
    // which is why the using declaration stands above it.
    void TapOn(const char* path) { TapOn(Shop()->Owner().ChildByName(path)); }
    static std::vector<Engine::Ref<UI::ShopInventoryItem>> Cells() { return Shop()->Owner().FindAllBelow<UI::ShopInventoryItem>(); }
    // The IDs come in the order of the cells, so an index into this list fits Cells() too, as long
    // as no trade lies between the two calls.
    static std::vector<int> Wares() {
        std::vector<int> ids;
        for (const auto& cell : Cells()) ids.push_back(cell->GetItem()->ItemID);
        return ids;
    }
    // The one on the scale; -1 without one.
    static int Inspected() {
        // The view isn't asked for its choice. The first cell whose Highlight child is active
        // counts, so this tests what the player sees.
        const auto cells = Cells();
        for (std::size_t i = 0; i < cells.size(); ++i)
            if (cells[i]->Owner().ChildByName("Highlight")->IsActive()) return static_cast<int>(i);
        return -1;
    }

    // Paths below the shop's object. The same Trade button buys on one tab and sells on the other.
    static constexpr const char *Trade = "Panels/Inspected/Buttons/Trade", *SellTab = "Tabs/Sell", *Gift = "Panels/Counter/Gift/Button";
    // Item IDs as AddItemToInventory takes them. 0 is a real item here and doesn't mean "none".
    static constexpr int Sword = 0, SetPiece = 200;
};

TEST_F(ShopViewTests, WhatWasBoughtIsHisAndGoneForTheDay) {
    SetGold(100);
    Open();
    const auto wares = Wares();
    ASSERT_EQ(wares.size(), 12u);
    // The second ware is taken, so that one neighbour lies before it and others after. Had he
    // bought the first, a choice that falls back to the start would look the same as one that
    // stays in place.
    TapOn(&Cells()[1]->Owner());
    // Read before the purchase: afterwards the cell at index 1 holds the ware that moved up.
    const int price = Cells()[1]->GetPrice();
    TapOn(Trade);
    EXPECT_EQ(Gold(), 100 - price);
    EXPECT_TRUE(Player().HasItemInInventory(wares[1]));
    auto left = wares;
    left.erase(left.begin() + 1);
    EXPECT_EQ(Wares(), left);
    EXPECT_EQ(Inspected(), 1) << "the next thing takes its place";

    Press(Engine::Key::Escape);
    Frames(2);
    EXPECT_FALSE(Shop()->IsOpen());
    Seconds(2);  // saved by itself: tomorrow there are other wares
    // From here on everything comes out of the save: the bought item must be in it, and so must
    // the gap on the counter.
    LoadWorld();
    EXPECT_TRUE(Player().HasItemInInventory(wares[1]));
    Open();
    EXPECT_EQ(Wares(), left);
    Shop()->CloseViaViewManager();
    // 86400 seconds are one day. The record of what was bought is emptied as well, and then twelve
    // wares are expected again. Their number alone is compared, since other wares may lie there.
    Clock.Advance(86400);
    ::Core::SaveManager::Instance->SaveDataDTO->shopBoughtInventories->Clear();
    Open();
    EXPECT_EQ(Wares().size(), 12u);
}

TEST_F(ShopViewTests, WhatOneThumbTouchesTheOtherDoesntBuy) {
    SetGold(1000);
    Open();
    TapOn(&Cells()[1]->Owner());
    auto& screen = *Engine::Input::CurrentTouchscreen();
    const auto other = PlaceOf(&Cells()[0]->Owner()), buy = PlaceOf(Shop()->Owner().ChildByName(Trade));
    // Both fingers go down before a frame passes: one on the first ware, one on Trade, while the
    // second ware is still the chosen one. The choice may change, but the press on Trade must buy
    // neither of the two.
    screen.PutDown(0, other);
    screen.PutDown(1, buy);
    Frames(3);
    screen.Lift(0, other);
    screen.Lift(1, buy);
    Frames(3);
    ASSERT_EQ(Inspected(), 0);
    EXPECT_EQ(Gold(), 1000) << "he hasn't seen it yet";
    TapOn(Trade);
    EXPECT_LT(Gold(), 1000) << "and needn't wait";
}

TEST_F(ShopViewTests, AfterAPurchaseTheListMovesNoFurtherThanToTheNextWare) {
    SetGold(10000);
    Open();
    const auto list = Shop()->Owner().ChildByName("Panels/Counter/Goods")->Get<Engine::ScrollView>();
    // Chooses a ware by a call, scrolls away, buys, and returns by how much the list's offset
    // shrank. 0 means that it stood still, a positive number that it moved back towards its start,
    // where the offset is 0.
    const auto buy = [&](std::size_t ware) {
        Shop()->InspectShopInventoryItem(Cells()[ware]);
        list->SetVerticalPosition(0);  // he looks on before he decides
        Frames(2);
        const float before = list->ContentOffset().Y;
        TapOn(Trade);
        return before - list->ContentOffset().Y;
    };
    // The ware that takes index 8 is still visible from where he scrolled to, so nothing moves.
    // Index 2 lies above that, so the second purchase has to bring the list back, though not as
    // far as offset 0.
    EXPECT_EQ(buy(8), 0) << "in sight";
    EXPECT_EQ(Wares().size(), 11u);
    Seconds(1);
    const float up = buy(2);
    EXPECT_EQ(Wares().size(), 10u);
    EXPECT_GT(up, 0) << "above";
    EXPECT_GT(list->ContentOffset().Y, 0) << "not to the top";
}

TEST_F(ShopViewTests, NobodyBuysWithoutMoneyOrRoom) {
    Open();
    const int price = Cells()[0]->GetPrice();
    SetGold(price - 1);
    TapOn(&Cells()[0]->Owner());
    TapOn(Trade);
    // This goes past the button, so the purse must be checked in TryBuy itself and not just by a
    // disabled button.
    Shop()->TryBuy(Cells()[0]);
    EXPECT_EQ(Gold(), price - 1);
    EXPECT_EQ(Wares().size(), 12u);

    SetGold(price);
    while (Player().GetFreeInventorySlotsCount() > 0) Player().AddItemToInventory(Sword, ItemSlotType::None);
    // Counted once the bag is full, so that a purchase slipping through would show as one item
    // more.
    const std::size_t owned = Player().Inventory.size();
    TapOn(&Cells()[0]->Owner());
    TapOn(Trade);
    // The money suffices now, and the missing slot leads to a question. Declining it must leave
    // gold, wares and bag as they were.
    EXPECT_TRUE(Interface()->ConfirmPopup->IsShown());
    Interface()->ConfirmPopup->Cancel();
    EXPECT_EQ(Gold(), price);
    EXPECT_EQ(Wares().size(), 12u);
    EXPECT_EQ(Player().Inventory.size(), owned);
}

TEST_F(ShopViewTests, HeSellsWhatHeDoesNotWearAndIsAskedForWhatIsPrecious) {
    const Owned worn = Player().AddItemToInventory(Sword, ItemSlotType::HandHeldRight),
                plain = Player().AddItemToInventory(Sword, ItemSlotType::None),
                forged = Player().AddItemToInventory(Sword, ItemSlotType::None),
                rare = Player().AddItemToInventory(SetPiece, ItemSlotType::None);
    // Forging sets this sword apart from the plain one with the same ID: it is sold after a
    // question, the plain one without.
    forged->SetItemUpgradeLevel(2);
    SetGold(0);
    Open();
    TapOn(SellTab);
    // Four items were added, but three are offered, because the sword in his hand is left out.
    ASSERT_EQ(Wares(), (std::vector{Sword, Sword, SetPiece}));
    int earned = plain->GetSellPrice();
    TapOn(&Cells()[0]->Owner());
    TapOn(Trade);
    EXPECT_EQ(Gold(), earned);
    // What is sold leaves the list, so the next item is found in the first cell again: the forged
    // sword, then the set piece.
    for (const Owned& item : {forged, rare}) {
        ASSERT_EQ(Cells()[0]->GetItem(), item);
        // He declines first and agrees afterwards. Until he agrees the gold must stay the same,
        // which the check inside this loop sees both times.
        for (const bool agrees : {false, true}) {
            Seconds(0.6);  // the next ware slid under the finger
            TapOn(Trade);
            ASSERT_TRUE(Interface()->ConfirmPopup->IsShown());
            EXPECT_EQ(Gold(), earned);
            Interface()->ConfirmPopup->FinishInput(agrees);
            Frames(2);
        }
        // The expectation raises the running sum as well, so the next round starts from the new
        // amount.
        EXPECT_EQ(Gold(), earned += item->GetSellPrice());
    }
    EXPECT_TRUE(Wares().empty());
    EXPECT_EQ(worn->equippedInSlot, ItemSlotType::HandHeldRight);
    EXPECT_FALSE(Shop()->Owner().ChildByName(Trade)->Get<Engine::Button>()->IsInteractable());
}

TEST_F(ShopViewTests, TheCollectorTradesPiecesOfSetsForEssence) {
    Player().AddItemToInventory(Sword, ItemSlotType::None);
    const Owned piece = Player().AddItemToInventory(SetPiece, ItemSlotType::None);
    // He knows a single piece of a set and owns it, so there is nothing for him to buy. Once it is
    // sold, the same piece turns up on the buying side.
    Player().DiscoveredSetItems = {SetPiece};
    SetGold(0);
    Shop()->OpenShop("DungeonSetItemShop");
    Frames(3);
    EXPECT_TRUE(Wares().empty()) << "he has all that he knows";
    TapOn(SellTab);
    // The sword in his bag isn't listed: this shop takes the set piece and not the common item.
    ASSERT_EQ(Wares(), std::vector{SetPiece});
    Shop()->TrySell(Cells()[0]);
    EXPECT_EQ(Player().GetResource(ResourceType::Essence), piece->GetEssenceSellPrice());
    Shop()->BuyTabPressed();
    ASSERT_EQ(Wares(), std::vector{SetPiece});
    const int price = Cells()[0]->GetPrice();
    // Fills the essence up to exactly the price, whatever the sale brought in, so that 0 must be
    // left after the purchase.
    Player().AddResource(ResourceType::Essence, price - Player().GetResource(ResourceType::Essence), "Test");
    Shop()->TryBuy(Cells()[0]);
    EXPECT_TRUE(Player().HasItemInInventory(SetPiece));
    EXPECT_EQ(Player().GetResource(ResourceType::Essence), 0);
    EXPECT_EQ(Gold(), 0);
}

TEST_F(ShopViewTests, AGamepadWalksAlongTheCounter) {
    SetGold(1000);
    // The pad is taken before the shop opens, and so the first ware is chosen without a tap.
    TakeGamepad();
    Open();
    EXPECT_EQ(Inspected(), 0);
    using enum Engine::PadControl;
    // The wares stand in two columns, so a step down adds 2: right 0 to 1, down to 3, left to 2,
    // up to 0. The second step up has nowhere to go and stays at 0. Three steps down then lead to
    // 2, 4 and 6.
    for (const auto& [button, expected] :
        {std::pair(DPadRight, 1), {DPadDown, 3}, {DPadLeft, 2}, {DPadUp, 0}, {DPadUp, 0}, {DPadDown, 2}, {DPadDown, 4}, {DPadDown, 6}}) {
        Press(button);
        Frames(2);
        EXPECT_EQ(Inspected(), expected);
    }
    const int ware = Wares()[6];  // behind the potions, which go to his belt
    Press(X);
    Frames(2);
    EXPECT_TRUE(Player().HasItemInInventory(ware));
    Press(RightShoulder);
    Frames(2);
    // The shoulder button has changed to the selling side, where what he just bought is the one
    // thing on offer.
    EXPECT_EQ(Wares(), std::vector{ware});
    Press(B);
    Frames(2);
    EXPECT_FALSE(Shop()->IsOpen());
}

TEST_F(ShopViewTests, SomeGoldIsFreeAFewTimesADay) {
    SetGold(0);
    // Five gifts of 15 make 15, 30, 45, 60 and 75 gold. The 600 seconds between them bring the
    // button back four times, but after the fifth gift the same wait no longer does.
    for (int use = 0; use < 5; ++use) {
        Open();
        TapOn(Gift);
        EXPECT_EQ(Gold(), 15 * (use + 1));
        EXPECT_FALSE(Shop()->Owner().ChildByName(Gift)->IsActive()) << "not at once again";
        Shop()->CloseViaViewManager();
        Clock.Advance(600);
    }
    Open();
    EXPECT_FALSE(Shop()->Owner().ChildByName(Gift)->IsActive()) << "five times a day";
}
