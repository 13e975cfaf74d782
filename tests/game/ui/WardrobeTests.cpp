// Looks that are worn over the real gear.
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/RelicsPanel.h"
#include "tests/game/ui/InterfaceTest.h"

#include <gmock/gmock.h>

class WardrobeTests : public InterfaceTest {
protected:
    // Two different items: the gear that he holds, and the look that the purchase adds as a relic.
    static constexpr int BarrowCrown = 130, BarrowCrownLook = 310;

    WardrobeTests() {
        StartWorldWithInterface();
        SettleWorld();
        // He must hold the crown before the page is shown, so that there is something to list.
        // First takes the front of that list, which must not be empty.
        Player().AddItemToInventory(BarrowCrown, ItemSlotType::None);
        const auto menu = ::UIManager::Current()->AccessView<CharacterView>();
        menu->OpenView(&menu->RelicsPanel()->Owner());
        ::UIManager::Current()->OpenView(menu);
        Wardrobe = menu->RelicsPanel();
        Frames(3);
        ShowPage("Heads");
    }
    // Asked anew at each use, because a test may start the world again and get another player.
    static Character::Player& Player() { return *Character::Player::Current(); }
    // Goes through the page's button just as a tap would. A name that no button bears changes
    // nothing and isn't reported.
    void ShowPage(const std::string& name) {
        for (const auto& button : Wardrobe->Owner().FindAllBelow<Engine::Button>(true))
            if (button->Owner().Name() == name) Wardrobe->ButtonForSubMenuPressed(button);
        Frames(2);
    }
    Engine::Ref<UI::InventoryGridItem> First() { return Wardrobe->Owner().FindAllBelow<UI::InventoryGridItem>(true).front(); }
    Engine::Ref<UI::RelicsPanel> Wardrobe;
};

TEST_F(WardrobeTests, TheLookOfWhatHeHasHeldIsBoughtOnceAndWorn) {
    // Stops the test here, as the next line reads the price through this item.
    ASSERT_TRUE(First()->GetItem());
    const int price = First()->GetItem()->GetPrice();
    Player().SetPrimaryCurrency(price - 1);
    Wardrobe->OnClickItem(First()->InventoryItem());
    Wardrobe->TryBuyTransmog();
    EXPECT_FALSE(Player().HasRelic(BarrowCrownLook)) << "a coin too little";
    Player().SetPrimaryCurrency(2 * price);
    // With a price of 100 he starts with 200 and must end with 100. A second charge would leave 0,
    // so the later try has to be turned away although he could pay.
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
    // Two separate questions: whether he owns a look now, and whether one is still on his head.
    EXPECT_TRUE(Player().Relics.empty());
    EXPECT_FALSE(Player().GetRelicInSlot(ItemSlotType::Head));
}

// What is seen comes from the topmost layer that is there: the preview, then the relic, then the
// gear, then his own head. The steps lay the layers on and take them off again.
TEST_F(WardrobeTests, APreviewHidesARelicAndARelicHidesGear) {
    static constexpr int RareLook = 312, UniqueLook = 317;
    const auto head = [&] {
        // The visuals follow a change some frames later. A slot that is missing and one that is
        // empty both count as his own head.
        Frames(5);
        const auto worn = Player().EquippedItemVisuals.find(ItemSlotType::Head);
        return worn == Player().EquippedItemVisuals.end() || !worn->second ? "his own" : worn->second->Name();
    };
    const auto crown = *std::ranges::find(Player().Inventory, BarrowCrown, [](const auto& item) { return item->ItemID; });
    const auto preview = Engine::MakeShared<PersistentItem>(Services::Instance->ItemRepository()->GetItem(UniqueLook));
    // Set by hand, since the preview is neither in his inventory nor equipped, yet must say which
    // slot it is for.
    preview->equippedInSlot = ItemSlotType::Head;
    // Each step builds on the one before, so their order matters.
    const std::pair<std::function<void()>, const char*> steps[] = {
        {[] {}, "his own"},
        {[&] { Player().EquipItem(crown, ItemSlotType::Head, false); }, "helmet_legendary"},
        {[&] { Player().AddRelic(RareLook, ItemSlotType::Head); }, "helmet_rare"},
        {[&] { Player().SetPreviewItem(preview); }, "helmet_unique"},
        {[&] { Player().SetPreviewItem(nullptr); }, "helmet_rare"},
        {[&] {
             ::Core::SaveManager::Instance->SaveData(true, false);
             // The world is started anew from what was saved, and the relic must still lie over
             // the crown. The crown held above belongs to the player before that, which is why the
             // later steps look up what he wears by its slot.
             StartWorldWithInterface();
             SettleWorld();
         },
            "helmet_rare"},
        {[&] { Player().UnequipItem(Player().GetRelicInSlot(ItemSlotType::Head), false, false); }, "helmet_legendary"},
        {[&] { Player().UnequipItem(Player().GetInventoryItemInSlot(ItemSlotType::Head), false, false); }, "his own"},
    };
    for (const auto& [change, shown] : steps) {
        change();
        // Just the end of the name is compared, so whatever stands before it doesn't matter.
        EXPECT_THAT(head(), testing::EndsWith(shown));
    }
}

TEST_F(WardrobeTests, TheLookOfAWeaponAsksForTheHand) {
    const auto& items = Services::Instance->ItemRepository()->Items();
    const auto look = std::ranges::find_if(
        items, [](const auto& item) { return item->ItemType == ItemType::Relic && item->GetEquipmentType() == EquipmentType::HandHeld; });
    // The search may find nothing, and the iterator is read right after.
    ASSERT_NE(look, items.end());
    const auto relic = Player().AddRelic(*look, ItemSlotType::None, true);
    const auto popup = ::UIManager::Current()->CompareItemPopup;
    // Starts with no action, so that the check further down proves that the callback was called.
    auto chosen = UI::CompareItemPopupEntryAction::None;
    const auto open = [&] {
        popup->InspectItem(relic, &Player(), UI::CompareEntryContext::RelicsNotEquipped,
            {Wardrobe, [&](UI::CompareItemPopupEntryAction action, auto) { chosen = action; }}, false);
        Frames(2);
        return popup->Owner().FindBelow<UI::CompareItemPopupEntry>();
    };
    const auto card = open();
    // The first A opens the choice of hands, B takes it back without closing the popup, and the
    // next A opens it again. From there one step down leads to the lower button, which is the left
    // hand.
    TakeGamepad();
    Press(Engine::PadControl::DPadRight);
    Press(Engine::PadControl::A);
    EXPECT_EQ(card->GetSubMenuButtons().size(), 2u);
    Press(Engine::PadControl::B);
    EXPECT_FALSE(card->IsInSubMenu());
    ASSERT_TRUE(popup->Owner().IsActive()) << "the press only closed the hands";
    Press(Engine::PadControl::A);
    Press(Engine::PadControl::DPadRight);  // leads nowhere: the hands stand one above the other
    Press(Engine::PadControl::DPadDown);
    Press(Engine::PadControl::A);
    EXPECT_EQ(chosen, UI::CompareItemPopupEntryAction::EquipLeft);
    EXPECT_FALSE(popup->Owner().IsActive());
    // The same popup is opened again, and the choice of hands from last time must not still be
    // open in it.
    EXPECT_FALSE(open()->IsInSubMenu()) << "at the second visit";
}

TEST_F(WardrobeTests, PricesAreShort) {
    // From 1000 on it is thousands with one decimal, left out when it is zero: 12345 is 12.345
    // thousand and becomes 12.3k, 1000 becomes 1k.
    const std::pair<int, const char*> cases[] = {{950, "950"}, {1000, "1k"}, {1500, "1.5k"}, {12345, "12.3k"}};
    for (const auto& [price, text] : cases) EXPECT_EQ(UI::RelicsPanel::GetTransmogPriceString(price), text);
}

TEST_F(WardrobeTests, WhatIsSaidOfArmourMakesWayForHisLargeHead) {
    const auto hint = Wardrobe->Owner().ChildByName("Panels/Figure/Hint");
    // Tattoos are shown on the large head, so the hint is hidden there; the page of chests must
    // bring it back.
    ShowPage("Tattoos");
    EXPECT_FALSE(hint->IsActive());
    ShowPage("Chests");
    EXPECT_TRUE(hint->IsActive());
}

// Apart from WardrobeTests, whose constructor would already have started the usual world and
// opened the wardrobe.
class WardrobeBelowTests : public InterfaceTest {};

// There he has a body of his own, but it's the one in the world that is saved.
TEST_F(WardrobeBelowTests, AColourThatHeChoosesBelowTheGateIsKept) {
    Hero = "template: characters/Player";
    StartWorldWithInterface(WayBelow);
    SettleWorld();
    const auto diver = Engine::FindFirst<Character::DungeonPlayer>(true);
    // He is made active and current by hand, as if he had gone below. The choice of colour then
    // meets a current player who is not the one that is saved.
    diver->Owner().SetActive(true);
    Services::Instance->CurrentPlayer = diver;
    const auto wardrobe = ::UIManager::Current()->AccessView<CharacterView>()->RelicsPanel();
    const auto button = Engine::Object::Create("Green")->Add<Engine::Button>();
    const Engine::Color green{0.2f, 0.8f, 0.2f, 1};
    // The colour is given nowhere else: SetHairColor receives just the button and has to take it
    // from the image there.
    button->Owner().Add<Engine::Image>()->SetColor(green);
    wardrobe->SetHairColor(button);
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));
    // Read from the data of the save itself, as the diver's own look would prove nothing about
    // what is kept.
    EXPECT_EQ(Core::SaveManager::Instance->SaveDataDTO->characterAppearanceData._hairColor, green);
}
