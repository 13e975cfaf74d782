// Where things are kept, forged and boiled down.
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "game/character/Player.h"
#include "game/economy/BloodstoneCraftingView.h"
#include "game/economy/StorageView.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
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
    StationTests() {
        StartWorldWithInterface();
        SettleWorld();
        FinishFirstLesson();
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static Engine::Ref<UIManager> Interface() { return ::UIManager::Current(); }
    template <class T>
    Engine::Ref<T> Open() {
        Interface()->OpenView<T>();
        Frames(3);
        return Interface()->AccessView<T>();
    }
    static constexpr int Ring = 64;
};

TEST_F(StationTests, TheShelvesKeepWhatIsDroppedOnThem) {
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None);
    const auto storage = Open<UI::StorageView>();
    const auto cells = storage->Owner().FindAllBelow<UI::InventoryGridItem>(true);
    ASSERT_EQ(cells.size(), 50u);
    cells.back()->Drop(ring);
    EXPECT_EQ(Player().GetStorageItemAtIndex(29), ring);
    EXPECT_EQ(cells.back()->GetItem(), ring);
    cells.front()->Drop(ring);
    EXPECT_EQ(Player().GetInventoryItemAtIndex(0), ring);
    EXPECT_FALSE(cells.back()->GetItem());
}

TEST_F(StationTests, TheLastBoardsAreBoughtOnce) {
    const auto storage = Open<UI::StorageView>();
    storage->SelectTab(4);
    Player().AddResource(ResourceType::Shards, 7000, "Test");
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
    const int price = Formulas::GetRequiredBloodstonesForItemUpgrade(*ring->item, 0);
    forge->Forge();
    forge->Forge();
    EXPECT_EQ(Player().GetResource(ResourceType::BloodStone), 1000 - price);
    EXPECT_EQ(ring->ItemUpgradeLevel() + BloodstoneCraftingView::GetBloodstoneForgeFailureCount(Ring), 1);
    forge->CloseButtonClicked();
    EXPECT_TRUE(forge->Owner().IsActive());
    Seconds(6);
    forge->CloseButtonClicked();
    EXPECT_FALSE(forge->Owner().IsActive());
}

TEST_F(StationTests, AnotherItemTakesItsPlaceByTouchAndByPad) {
    const auto ring = Player().AddItemToInventory(Ring, ItemSlotType::None), helmet = Player().AddItemToInventory(61, ItemSlotType::None);
    const auto forge = Open<BloodstoneCraftingView>();
    const auto cards = forge->Owner().ChildByName("Anvil/Cards/Left");
    const auto shown = [&] { return cards->FindBelow<UI::CompareItemPopupEntry>()->PersistentItem(); };
    const auto tap = [this](const Engine::Ref<Engine::Object>& thing) {
        Tap(thing->Get<Engine::RectTransform>()->WorldBounds().Center());
        Frames(3);
    };
    const auto choose = [&](int cell) {
        tap(&forge->Owner().FindAllBelow<UI::InventoryGridItem>()[static_cast<std::size_t>(cell)]->Owner());
        for (const auto& button : Interface()->CompareItemPopup->Owner().FindAllBelow<Engine::Button>())
            if (button->Owner().Name() == "Select") return tap(&button->Owner());
        FAIL() << "nothing can be chosen";
    };
    tap(cards->ChildByName("Choose"));
    choose(ring->index);
    EXPECT_EQ(shown(), ring);
    tap(cards->ChildByName("Choose Other"));
    choose(helmet->index);
    EXPECT_EQ(shown(), helmet);

    TakeGamepad();
    Press(Engine::PadControl::X);  // the first cell, where the ring lies
    Press(Engine::PadControl::DPadLeft);
    Press(Engine::PadControl::DPadUp);
    Press(Engine::PadControl::DPadRight);  // from the left hand to the bag's first row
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
    ASSERT_EQ(cells.size(), 20u);
    EXPECT_EQ(cells[static_cast<std::size_t>(ring->index)]->GetItem(), ring);
    cauldron->CloseButtonClicked();
    EXPECT_TRUE(cauldron->Owner().IsActive());
}
