// What a player owns, after thousands of moves: nothing is lost, doubled or out of sight, and his money only changes by what was paid.
#include "engine/scene/SceneLoader.h"
#include "engine/ui/Button.h"
#include "game/character/Player.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/BloodstoneCraftingView.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingOption.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/ShopView.h"
#include "game/economy/StorageView.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/menus/CauldronView.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/RelicsPanel.h"
#include "game/util/Formulas.h"
#include "game/world/objects/LootBag.h"
#include "tests/game/FirstLesson.h"
#include "tests/game/economy/TradeTest.h"

#include <functional>
#include <random>
#include <set>

using Owned = Engine::Shared<PersistentItem>;
using UI::Crafting::CraftingEntry;

// Plays random moves through the real views and keeps books beside them. Each move returns the
// change it ought to make, the test adds it to its own totals, and Everything counts the world
// again to compare. A move that merely carries things about returns an empty Outcome.
class ManyMovesTests : public TradeTest {
public:
    ManyMovesTests() { GetReady(); }
    void LoadAgain() {
        LoadWorld();
        GetReady();
    }
    // Needed after each load as well as at the start, because the loaded world has a new player
    // whose safe area flag must be set again.
    void GetReady() {
        FinishFirstLesson();
        Player().IsInSafeArea = true;
    }
    template <class T>
    static Engine::Ref<T> Open() {
        Interface()->OpenView<T>();
        return Interface()->AccessView<T>();
    }

    // Gives 0 to count - 1. The count must be at least 1, since the distribution needs a range
    // that is not empty.
    int Below(int count) { return std::uniform_int_distribution(0, count - 1)(_dice); }
    template <class List>
    auto OneOf(const List& list) {
        // An empty list gives an empty value, a null reference for items and bags, and throws no
        // dice. Callers whose list may be empty check for it.
        return list.empty() ? typename List::value_type() : list[static_cast<std::size_t>(Below(static_cast<int>(list.size())))];
    }

    // --- what there is ---

    static std::vector<Engine::Ref<CraftingEntry>> Slots() {
        // Searched anew on each call, because saving and loading replaces the whole interface.
        return Interface()->HUD->CraftingPanel()->Owner().FindAllBelow<CraftingEntry>(true);
    }
    static std::vector<Engine::Ref<World::LootBags::LootBag>> Bags() { return Engine::FindAll<World::LootBags::LootBag>(); }
    // How many of each kind, wherever they are.
    static std::map<int, int> Everything() {
        std::map<int, int> counts;
        // Holds the objects themselves, not their kinds. Two rings of one kind are fine, but the
        // same ring found in both bag and storage is an error even if the totals happen to agree.
        std::set<const PersistentItem*> seen;
        const auto add = [&](const Owned& item) {
            counts[item->ItemID] += item->StackCount;
            EXPECT_TRUE(seen.insert(item.Get()).second) << item->Name() << " is in two places";
        };
        for (const auto* items : {&Player().Inventory, &Player().Storage, &Player().Relics})
            for (const Owned& item : *items) add(item);
        for (const auto& bag : Bags())
            for (const Owned& item : bag->Content().Loot) add(item);
        // Bottles count from the moment a brew begins, finished or not. Brew books them at once,
        // so taking them later is a mere change of place.
        for (const auto& slot : Slots())
            if (slot->GetCraftingAmount() > 0) counts[Potion] += slot->GetCraftingAmount();
        // A kind with zero pieces would make this map differ from the expected one, where used-up
        // kinds are erased.
        std::erase_if(counts, [](const auto& entry) { return entry.second == 0; });
        return counts;
    }
    static void ExpectAllInSight() {
        // A number that cannot be inserted a second time reveals two things on one place. Worn
        // items are checked by slot, the rest of the bag by cell, and storage by shelf.
        std::set<int> cells, shelves;
        std::set<ItemSlotType> slots;
        for (const Owned& item : Player().Inventory) {
            EXPECT_EQ(item->StackCount, 1) << item->Name();
            if (item->equippedInSlot != ItemSlotType::None) EXPECT_TRUE(slots.insert(item->equippedInSlot).second) << item->Name();
            else
                EXPECT_TRUE(item->index >= 0 && item->index < Character::Player::MaxInventorySize && cells.insert(item->index).second)
                    << item->Name() << " in cell " << item->index;
        }
        for (const Owned& item : Player().Storage)
            EXPECT_TRUE(item->StackCount > 0 && item->index >= 0 && item->index < Player().TotalStorageSlots() &&
                shelves.insert(item->index).second)
                << item->Name() << " on shelf " << item->index;
    }

    // --- what he does. Each move tells what it adds to his things and to his money ---

    struct Outcome {
        // Count decides whether there is a change. Kind 0 alone says nothing, as 0 is also the
        // number of a real item that Discover hands out.
        int Kind = 0, Count = 0;
        int Gold = 0, Bloodstones = 0, Shards = 0;
    };
    Outcome Carry() {
        const auto storage = Open<UI::StorageView>();
        storage->SelectTab(Below(5));
        const auto cells = storage->Owner().FindAllBelow<UI::InventoryGridItem>(true);
        for (int i = 0; i < 15; ++i) {
            // Three times in four the item comes from a cell of the open tab, which may be empty,
            // otherwise from anywhere in the bag, worn things included.
            const Owned item = Below(4) ? OneOf(cells)->GetItem() : OneOf(Player().Inventory);
            if (const auto there = OneOf(cells); item && there->CanDrop(item)) there->Drop(item);
        }
        storage->CloseViaViewManager();
        return {};
    }
    Outcome Wear() {
        const Owned item = OneOf(Player().Inventory);
        // The + 1 lets Talisman itself be drawn. A slot that does not suit the item turns the move
        // into taking it off.
        const auto slot = static_cast<ItemSlotType>(Below(static_cast<int>(ItemSlotType::Talisman) + 1));
        if (item && slot != ItemSlotType::None && item->CanBeEquippedInSlot(slot)) Player().EquipItem(item, slot, false);
        else Player().UnequipItem(item, true, false);
        return {};
    }
    Outcome Discover() {
        const int kind = OneOf(std::vector{0, 34, 35, 60, 61, 64, 65, 110, 122, Mythic});
        Player().AddItemToInventory(kind, ItemSlotType::None);
        // Counts one more without asking for room. If the bag is full, the item must still turn up
        // somewhere that Everything looks.
        return {.Kind = kind, .Count = 1};
    }
    Outcome Throw() {
        if (const Owned item = OneOf(Player().Inventory)) {
            // Taken out of the bag first and dropped afterwards, so it is never in both. The total
            // stays the same, because loot bags are counted too.
            Player().RemoveItemFromInventory(item);
            Character::Player::DropInLootBag(item);
        }
        return {};
    }
    Outcome PickUp() {
        const auto bag = OneOf(Bags());
        if (!bag) return {};
        const auto popup = Interface()->LootBagPopup;
        popup->OpenLootBag(bag);
        if (Below(2)) popup->TakeAll();
        else if (const auto entry = OneOf(popup->Owner().FindAllBelow<UI::LootBagPopupEntry>())) entry->Take();
        // Taking the last thing may already have closed the popup.
        if (popup->IsOpen()) popup->Close();
        return {};
    }
    Outcome Trade() {
        const auto shop = Interface()->AccessView<UI::ShopView>();
        shop->OpenShop("VillageShop");
        const bool sells = Below(2);
        if (sells) shop->SellTabPressed();
        Outcome outcome;
        if (const auto cell = OneOf(shop->Owner().FindAllBelow<UI::ShopInventoryItem>()); cell && cell->GetItem()) {
            // Price and kind are read before the trade, as the cell may show something else
            // afterwards.
            const int kind = cell->GetItem()->ItemID, price = cell->GetPrice(), before = Everything()[kind];
            sells ? shop->TrySell(cell) : shop->TryBuy(cell);
            const int traded = Everything()[kind] - before;
            // The trade may be refused, so its size is measured and not assumed. For a price of
            // 30, buying gives 1 and -30 gold, selling gives -1 and +30, and a refusal changes
            // nothing.
            outcome = {.Kind = kind, .Count = traded, .Gold = -traded * price};
            EXPECT_TRUE(traded == 0 || traded == (sells ? -1 : 1));
        }
        shop->CloseViaViewManager();
        return outcome;
    }
    Outcome Forge() {
        const Owned item = OneOf(Player().Inventory);
        if (!item || item->item->ItemType != ItemType::Equipment || item->ItemUpgradeLevel() >= PersistentItem::MaxUpgradeLevel) return {};
        // The cost depends on the current level, so it has to be worked out before forging raises
        // it.
        const int stones = ::Util::Formulas::GetRequiredBloodstonesForItemUpgrade(*item->item, item->ItemUpgradeLevel());
        const bool canPay = Player().Bloodstones() >= stones;
        const auto forge = Open<UI::Bloodstone_Crafting::BloodstoneCraftingView>();
        forge->ItemSelected(item);
        forge->Forge();
        if (Interface()->ConfirmPopup->IsShown()) Interface()->ConfirmPopup->Confirm();
        Interface()->CloseView<UI::Bloodstone_Crafting::BloodstoneCraftingView>();  // in the middle of the work
        // Closing the view in mid-work must not change the bill: the stones are gone if he had
        // enough, and untouched if not.
        return {.Bloodstones = canPay ? -stones : 0};
    }
    Outcome Boil() {
        const Owned item = OneOf(Player().Inventory);
        if (!item || !UI::CauldronView::Takes(*item)) return {};
        const int shards = UI::CauldronView::GetExtractionYield(*item);
        const auto cauldron = Open<UI::CauldronView>();
        cauldron->ItemSelected(item);
        cauldron->Extract();
        // The second call must neither yield shards again nor take another item.
        cauldron->Extract();
        Interface()->CloseView<UI::CauldronView>();
        return {.Kind = item->ItemID, .Count = -1, .Shards = shards};
    }
    Outcome Brew() {
        const auto slot = OneOf(Slots());
        if (slot->GetCraftingAmount() == 0) {
            // One of the first two options is drawn. Their bottles are booked as Potion, the
            // number under which Everything counts what stands in the slots.
            const auto option = slot->Owner().FindAllBelow<UI::Crafting::CraftingOption>(true)[static_cast<std::size_t>(Below(2))];
            slot->CraftingOptionSelected(option);
            return {.Kind = Potion, .Count = option->CraftingData().Amount};
        }
        if (slot->IsCraftingFinished()) slot->Take();
        else slot->ForceComplete();
        return {};
    }
    Outcome Dress() {
        const auto menu = Interface()->AccessView<CharacterView>();
        const auto wardrobe = menu->RelicsPanel();
        menu->OpenView(&wardrobe->Owner());
        Interface()->OpenView(menu);
        std::vector<Engine::Ref<Engine::Button>> pages;
        // Of the wardrobe's buttons only those directly under "Kinds" choose a page.
        for (const auto& button : wardrobe->Owner().FindAllBelow<Engine::Button>())
            if (button->Owner().Parent()->Name() == "Kinds") pages.push_back(button);
        wardrobe->ButtonForSubMenuPressed(OneOf(pages));
        Outcome outcome;
        if (const auto cell = wardrobe->Owner().FindAllBelow<UI::InventoryGridItem>()[static_cast<std::size_t>(Below(3))];
            cell->GetItem()) {
            const Owned look = cell->GetItem();
            wardrobe->OnClickItem(cell->InventoryItem());
            if (wardrobe->HasPurchaseTransmogPopupOpen()) {
                // Whether he can pay is settled before buying, while the gold is still there. The
                // two calls that follow must charge and deliver once.
                if (Player().PrimaryCurrency() >= look->GetPrice()) outcome = {.Kind = look->ItemID, .Count = 1, .Gold = -look->GetPrice()};
                for (int i = 0; i < 2; ++i) wardrobe->TryBuyTransmog();
            } else if (const auto card = Interface()->CompareItemPopup->Owner().FindAllBelow<UI::CompareItemPopupEntry>(); !card.empty())
                card.back()->Report(
                    static_cast<int>(look->equippedInSlot == ItemSlotType::None ? UI::CompareItemPopupEntryAction::Equip
                                                                                : UI::CompareItemPopupEntryAction::Unequip));
        }
        menu->CloseViaViewManager();
        return outcome;
    }
    Outcome Drink() {
        const Owned item = OneOf(Player().Inventory);
        if (!item || !Character::Player::CanConsume(*item)) return {};
        Player().ConsumeItem(item, Below(2));
        // Gives the drinking time to end before the item is counted as gone.
        Seconds(3);
        return {.Kind = item->ItemID, .Count = -1};
    }
    Outcome GoAndComeBack() {
        // The totals of the test live outside the world and are not reset, so the save has to
        // bring back everything, even what lies in loot bags.
        EXPECT_TRUE(::Core::SaveManager::Instance->SaveData(true, false));
        LoadAgain();
        return {};
    }

    static constexpr int Potion = 34, Mythic = 140;
    // The fixed seed makes a failing run repeatable with the same standard library. Adding a throw
    // of the dice anywhere changes all moves after it.
    std::mt19937 _dice{7};
};

TEST_F(ManyMovesTests, NothingIsLostDoubledOrOutOfSight) {
    Player().AddResource(ResourceType::Gold, 20000, "Test");
    Player().AddResource(ResourceType::BloodStone, 400, "Test");
    struct Move {
        const char* Name;
        int Weight;
        Outcome (ManyMovesTests::*Do)();
    };
    static constexpr Move Moves[] = {
        {"carry", 40, &ManyMovesTests::Carry},
        {"wear", 25, &ManyMovesTests::Wear},
        {"find", 6, &ManyMovesTests::Discover},
        {"throw", 6, &ManyMovesTests::Throw},
        {"pick up", 9, &ManyMovesTests::PickUp},
        {"trade", 10, &ManyMovesTests::Trade},
        {"forge", 3, &ManyMovesTests::Forge},
        {"boil", 2, &ManyMovesTests::Boil},
        {"brew", 6, &ManyMovesTests::Brew},
        {"drink", 2, &ManyMovesTests::Drink},
        {"dress", 7, &ManyMovesTests::Dress},
    };
    std::vector<const Move*> choice;
    // Enters each move as often as its weight, so an even draw follows the weights. They add up to
    // 116, which gives carrying 40 chances in 116.
    for (const Move& move : Moves) choice.insert(choice.end(), static_cast<std::size_t>(move.Weight), &move);
    static constexpr Move Restart{"save and load", 0, &ManyMovesTests::GoAndComeBack};

    auto expected = Everything();
    int gold = Player().PrimaryCurrency(), bloodstones = Player().Bloodstones(), shards = Player().PremiumCurrency();
    // Counting from 1 puts the restarts at moves 125, 250, 375 and 500. The loop ends at the first
    // failure, since the books would be wrong from there on and hide which move did it.
    for (int i = 1; i <= 500 && !HasFailure(); ++i) {
        const Move& move = i % 125 == 0 ? Restart : *OneOf(choice);
        const Outcome outcome = (this->*move.Do)();
        Frames(1);
        // A question left open by one move would stand in the way of the next.
        if (Interface()->ConfirmPopup->IsShown()) Interface()->ConfirmPopup->Cancel();
        // Erases a kind that falls to zero, to match the map from Everything.
        if (outcome.Count != 0 && (expected[outcome.Kind] += outcome.Count) == 0) expected.erase(outcome.Kind);
        EXPECT_EQ(Everything(), expected) << "move " << i << ", " << move.Name;
        EXPECT_EQ(Player().PrimaryCurrency(), gold += outcome.Gold) << "move " << i << ", " << move.Name;
        EXPECT_EQ(Player().Bloodstones(), bloodstones += outcome.Bloodstones) << "move " << i << ", " << move.Name;
        EXPECT_EQ(Player().PremiumCurrency(), shards += outcome.Shards) << "move " << i << ", " << move.Name;
        ExpectAllInSight();
    }
}
