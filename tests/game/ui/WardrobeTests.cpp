// Looks that are worn over the real gear.
#include "engine/ui/Button.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/RelicsPanel.h"
#include "tests/game/ui/InterfaceTest.h"

class WardrobeTests : public InterfaceTest {
protected:
    static constexpr int BarrowCrown = 130, BarrowCrownLook = 310;

    WardrobeTests() {
        StartWorldWithInterface();
        SettleWorld();
        Player().AddItemToInventory(BarrowCrown, ItemSlotType::None);
        const auto menu = ::UIManager::Current()->AccessView<CharacterView>();
        menu->OpenView(&menu->RelicsPanel()->Owner());
        ::UIManager::Current()->OpenView(menu);
        Wardrobe = menu->RelicsPanel();
        Frames(3);
        ShowPage("Heads");
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    void ShowPage(const std::string& name) {
        for (const auto& button : Wardrobe->Owner().FindAllBelow<Engine::Button>(true))
            if (button->Owner().Name() == name) Wardrobe->ButtonForSubMenuPressed(button);
        Frames(2);
    }
    Engine::Ref<UI::InventoryGridItem> First() { return Wardrobe->Owner().FindAllBelow<UI::InventoryGridItem>(true).front(); }
    Engine::Ref<UI::RelicsPanel> Wardrobe;
};

TEST_F(WardrobeTests, TheLookOfWhatHeHasHeldIsBoughtOnceAndWorn) {
    ASSERT_TRUE(First()->GetItem());
    const int price = First()->GetItem()->GetPrice();
    Player().SetPrimaryCurrency(price - 1);
    Wardrobe->OnClickItem(First()->InventoryItem());
    Wardrobe->TryBuyTransmog();
    EXPECT_FALSE(Player().HasRelic(BarrowCrownLook)) << "a coin too little";
    Player().SetPrimaryCurrency(2 * price);
    for (int i = 0; i < 2; ++i) Wardrobe->TryBuyTransmog();
    EXPECT_EQ(Player().PrimaryCurrency(), price);
    EXPECT_TRUE(Player().HasRelic(BarrowCrownLook));
    EXPECT_EQ(Player().GetRelicInSlot(ItemSlotType::Head)->ItemID, BarrowCrownLook);
    EXPECT_FALSE(Wardrobe->HasPurchaseTransmogPopupOpen());
}

TEST_F(WardrobeTests, WhoOnlyTriesOnLeavesNoTrace) {
    Wardrobe->OnClickItem(First()->InventoryItem());
    EXPECT_TRUE(Wardrobe->HasPurchaseTransmogPopupOpen());
    ::UIManager::Current()->AccessView<CharacterView>()->CloseViaViewManager();
    Frames(3);
    EXPECT_FALSE(Wardrobe->HasPurchaseTransmogPopupOpen());
    EXPECT_TRUE(Player().Relics.empty());
    EXPECT_FALSE(Player().GetRelicInSlot(ItemSlotType::Head));
}

TEST_F(WardrobeTests, PricesAreShort) {
    const std::pair<int, const char*> cases[] = {{950, "950"}, {1000, "1k"}, {1500, "1.5k"}, {12345, "12.3k"}};
    for (const auto& [price, text] : cases) EXPECT_EQ(UI::RelicsPanel::GetTransmogPriceString(price), text);
}
