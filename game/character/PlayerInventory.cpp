/*
 * Moves things between the bag, the storage and the relics, and writes them to the save. Where a
 * thing lies is told by the list that holds it together with its own index and equippedInSlot, not
 * by its position in the list. Worn things stay in Inventory but take up no cell, and relics have
 * a list without cells. Every move must therefore keep list and index in step, and
 * PlaceItemsWithoutCell afterwards finds room for unworn things left without one. Additions to the
 * bag and the relics are announced once the thing is in its place.
 */
#include "engine/object/Error.h"
#include "engine/object/Guid.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"

#include <algorithm>
#include <set>

// What the player owns.
namespace Character {

using ::Core::Signals::Signals;
using OwnedItem = Player::OwnedItem;
using OwnedItems = std::vector<OwnedItem>;

// Hands back a handle of its own, so the result outlives an erasure from the list, or an empty one
// if nothing fits. The test receives the thing itself, so the lists must hold no empty entries.
template <class Test>
static OwnedItem First(const OwnedItems& items, Test test) {
    const auto found = std::find_if(items.begin(), items.end(), [&](const OwnedItem& item) { return test(*item); });
    return found == items.end() ? OwnedItem() : *found;
}
static OwnedItem WithId(const OwnedItems& items, int itemId) {
    return First(items, [itemId](const PersistentItem& item) { return item.ItemID == itemId; });
}
// Searches by the index stored in the thing. A worn one with -1 matches no cell.
static OwnedItem InCell(const OwnedItems& items, int index) {
    return First(items, [index](const PersistentItem& item) { return item.index == index; });
}
static bool Contains(const OwnedItems& items, const OwnedItem& item) { return std::find(items.begin(), items.end(), item) != items.end(); }
static bool IsRelic(const Item& item) { return item.ItemType == ItemType::Relic; }

// --- getting and losing ---

// Quests wait for things, also for those that he fetches from his shelves.
static void AnnounceNewItem(const Player& owner, const OwnedItem& item) {
    if (Player::Current() == &owner) Signals::Get<::Core::Signals::OnPlayerItemAdded>().Dispatch(item);
}

OwnedItem Player::AddItemToInventory(int itemId, ItemSlotType slot) {
    return AddItemToInventory(Services::Instance->ItemRepository()->GetItem(itemId), slot, false);
}

OwnedItem Player::AddItemToInventory(const Engine::Shared<const Item>& item, ItemSlotType slot, bool hasBeenSeen) {
    if (!item) return {};
    // Relics are sent to AddRelic, which sends everything else back here. The two tests are
    // opposites, so a thing is passed on once at most.
    if (IsRelic(*item)) return AddRelic(item, slot, hasBeenSeen);
    // A health potion given no slot tries the belt before the bag. If no slot is free the answer
    // stays None and it is treated like any other thing.
    if (slot == ItemSlotType::None && item->GetConsumableType() == ConsumableType::HealthPotion) slot = GetFreeConsumableSlot();
    const auto owned = Engine::MakeShared<PersistentItem>(item);
    owned->HasBeenSeen = hasBeenSeen;
    return AddPersistentItemToInventory(owned, slot);
}

OwnedItem Player::AddPersistentItemToInventory(const OwnedItem& item, ItemSlotType slot) {
    // An occupied slot counts as needing a cell too, because two things then compete for it and
    // one has to lie in the bag.
    const bool needsCell = slot == ItemSlotType::None || (IsItemSlotUnlocked(slot) && GetInventoryItemInSlot(slot));
    if (needsCell && GetFreeInventorySlotsCount() < 1) {
        // With a full bag, a consumable that can be equipped may still escape into a free
        // consumable slot, even if another slot was asked for.
        const bool isConsumable = item->item && item->item->ItemType == ItemType::Consumable &&
            ConsumableTypeExtensions::IsEquippable(item->item->GetConsumableType());
        slot = isConsumable ? GetFreeConsumableSlot() : ItemSlotType::None;
        if (slot == ItemSlotType::None) {
            ::Util::CoroutineManager::CoroutineManager::ExecuteInFrames([] {
                if (const auto services = Services::Instance; services && services->NotificationsManager)
                    services->NotificationsManager->AddNotification(
                        ::Localization::LocalizationHelper::GetLocalizedString("Player/InventoryFull"));
            });
            // The thing ends up in the world instead of the bag, and the empty result tells the
            // caller that the player doesn't have it.
            DropInLootBag(item);
            return {};
        }
    }
    // The cell is chosen before the thing joins the list; otherwise an old index of its own could
    // make a free cell look taken.
    item->index = slot == ItemSlotType::None ? GetFirstFreeInventoryIndex() : -1;
    Inventory.push_back(item);
    if (slot != ItemSlotType::None) EquipItem(item, slot, true);
    // Announced after equipping, so that listeners find it where it will stay.
    AnnounceNewItem(*this, item);
    TryDiscoverTransmogRelic(item);
    return item;
}

OwnedItem Player::AddPersistentItemCopyToInventory(const OwnedItem& item, ItemSlotType slot, bool cloneGuid) {
    return item ? AddPersistentItemToInventory(item->GetClone(false, cloneGuid), slot) : OwnedItem();
}

OwnedItem Player::AddRelic(int itemId, ItemSlotType slot) {
    return AddRelic(Services::Instance->ItemRepository()->GetItem(itemId), slot, false);
}

OwnedItem Player::AddRelic(const Engine::Shared<const Item>& item, ItemSlotType slot, bool hasBeenSeen) {
    if (!item) return {};
    if (!IsRelic(*item)) return AddItemToInventory(item, slot, hasBeenSeen);
    // A relic is owned once. A second one is turned away with an empty result, neither stacked nor
    // dropped.
    if (HasRelic(item->ID)) return {};
    const auto relic = Engine::MakeShared<PersistentItem>(item);
    relic->HasBeenSeen = hasBeenSeen;
    return AddPersistentRelicToRelics(relic, slot);
}

// Takes the relic as it is, without asking whether he has it already; AddRelic does that
// beforehand. No cell is needed, so a full bag doesn't matter.
OwnedItem Player::AddPersistentRelicToRelics(const OwnedItem& relic, ItemSlotType slot) {
    Relics.push_back(relic);
    if (slot != ItemSlotType::None) EquipItem(relic, slot, true);
    AnnounceNewItem(*this, relic);
    return relic;
}

bool Player::RemoveItemFromInventory(const OwnedItem& item) {
    if (!item || !Contains(Inventory, item)) return false;
    const OwnedItem kept = item;  // the caller's may be the very entry that goes
    // Taken off while it is still in the list, then erased. The cell that comes free may then go
    // to something waiting without one.
    UnequipItem(kept, false, false);
    std::erase(Inventory, kept);
    PlaceItemsWithoutCell();
    if (IsCurrent()) Signals::Get<::Core::Signals::OnPlayerItemRemoved>().Dispatch(kept);
    return true;
}
// Removes the first match only, worn or not. If there is none, nothing happens.
void Player::RemoveItemFromInventory(int itemId) { RemoveItemFromInventory(GetItemInInventory(itemId)); }

// From a stack of 3 one is split off and 2 stay where they are. The last one is taken out of the
// bag as a whole, with everything RemoveItemFromInventory does.
OwnedItem Player::TakeOneOf(const OwnedItem& item) {
    if (item->StackCount > 1) return item->SplitStack(1);
    const OwnedItem only = item;
    RemoveItemFromInventory(only);
    return only;
}

void Player::DropInLootBag(const OwnedItem& item) {
    using ::World::LootBags::LootBagManager;
    ::World::LootBags::LootBagContent content;
    content.Loot = {item};
    LootBagManager::Instance->SpawnLootBag(LootBagManager::Instance->GetSuggestedLootBagSpawnPosition(), std::move(content));
}

// --- the cells of the bag ---

OwnedItem Player::GetInventoryItemAtIndex(int index) const {
    // Throws on a bad index, so the moves below check the range before they ask.
    if (index < 0 || index >= MaxInventorySize) throw Engine::OutOfRangeError("index", index);
    return InCell(Inventory, index);
}

int Player::GetFirstFreeInventoryIndex() const {
    for (int i = 0; i < MaxInventorySize; ++i)
        if (!InCell(Inventory, i)) return i;
    // Full. The same -1 marks a thing without a cell, so it can be stored as an index unchanged.
    return -1;
}

int Player::GetEquippedInventorySlotsCount() const {
    return static_cast<int>(std::count_if(
        Inventory.begin(), Inventory.end(), [](const OwnedItem& item) { return item->equippedInSlot != ItemSlotType::None; }));
}
int Player::GetFreeInventorySlotsCount() const {
    // With 20 cells, 25 things in the list and 7 of them worn, 18 lie in cells and 2 are free.
    return MaxInventorySize - (static_cast<int>(Inventory.size()) - GetEquippedInventorySlotsCount());
}

void Player::SortInventoryByIndex() {
    // Worn things share -1 and come first; the stable sort keeps their order among themselves.
    std::stable_sort(Inventory.begin(), Inventory.end(), [](const OwnedItem& a, const OwnedItem& b) { return a->index < b->index; });
}

void Player::PlaceItemsWithoutCell() {
    // Each index given is seen by the next search, so two things can't get the same cell. If the
    // bag is full, -1 remains and a later call tries again.
    for (const OwnedItem& item : Inventory)
        if (item->equippedInSlot == ItemSlotType::None && item->index < 0) item->index = GetFirstFreeInventoryIndex();
}

bool Player::TryMoveItemToInventory(const OwnedItem& item, int index, bool allowSwap) {
    if (!item) return false;
    if (index < 0) index = GetFirstFreeInventoryIndex();
    if (index < 0 || index >= MaxInventorySize) return false;
    // Handles of our own, because the caller's may be an entry in one of the lists changed below.
    const OwnedItem moved = item, occupant = GetInventoryItemAtIndex(index);
    // A stack can't swap: only one of it would go to the bag, and the rest would still need the
    // place it lies in.
    if (occupant && (!allowSwap || moved->StackCount > 1)) return false;
    if (Contains(Inventory, moved)) {
        // A swap within the bag: from cell 3 to cell 7, the occupant receives 3 before the moved
        // thing's index becomes 7. In the other order both would end up in 7.
        if (occupant) occupant->index = moved->index;
        moved->index = index;
        return true;
    }
    if (moved->StackCount > 1) {
        // From a stack outside the bag a single one comes over: of 5, 4 stay behind. The new one
        // has its own index and leaves that of the stack alone.
        const OwnedItem single = moved->SplitStack(1);
        single->index = index;
        Inventory.push_back(single);
        AnnounceNewItem(*this, single);
        return true;
    }
    // What wasn't in the storage either comes from elsewhere and is welcome only in an empty cell,
    // since it has no place to give in exchange.
    if (std::erase(Storage, moved) == 0 && occupant) return false;
    if (occupant) {
        // The occupant inherits the storage cell, which must be read before the moved thing gets
        // its new index.
        occupant->index = moved->index;
        occupant->equippedInSlot = ItemSlotType::None;
        std::erase(Inventory, occupant);
        Storage.push_back(occupant);
    }
    moved->index = index;
    Inventory.push_back(moved);
    AnnounceNewItem(*this, moved);
    return true;
}

// --- the cells of the storage ---

OwnedItem Player::GetStorageItemAtIndex(int index) const {
    if (index < 0 || index >= MaxStorageSlots) throw Engine::OutOfRangeError("index", index);
    // Between what he has unlocked and the maximum lies a range that is valid but empty: with 40
    // of 100 slots unlocked, asking for 60 gives nothing and doesn't throw.
    return index < TotalStorageSlots() ? InCell(Storage, index) : OwnedItem();
}

int Player::GetFirstFreeStorageIndex(int tab) const {
    const auto firstFree = [this](int begin, int end) {
        for (int i = begin; i < end; ++i)
            if (!InCell(Storage, i)) return i;
        return -1;
    };
    // With 30 slots to a tab, tab 2 covers 60 to 89. A tab that doesn't exist, or is full, leads
    // to a search of the whole unlocked storage from the start.
    const int here = tab >= 0 && tab < TotalStorageTabs() ? firstFree(tab * StorageSlotsPerTab, (tab + 1) * StorageSlotsPerTab) : -1;
    return here >= 0 ? here : firstFree(0, TotalStorageSlots());
}

bool Player::TryMoveItemToStorage(const OwnedItem& item, int index, int tab, bool allowSwap) {
    if (!item) return false;
    const OwnedItem moved = item;
    if (index < 0) {
        // Onto the first stack that takes it.
        for (const OwnedItem& stack : Storage)
            if (stack != moved && stack->CanStack(*moved) && (index < 0 || stack->index < index)) index = stack->index;
        // A matching stack wins over the wished tab, even if it lies in another. The tab matters
        // only when nothing can take the thing in.
        if (index < 0) index = GetFirstFreeStorageIndex(tab);
    }
    if (index < 0 || index >= TotalStorageSlots()) return false;
    const OwnedItem occupant = GetStorageItemAtIndex(index);
    // Has to come before stacking, or a thing dropped on its own cell would be stacked onto
    // itself.
    if (occupant == moved) return true;
    const bool isStored = Contains(Storage, moved);
    if (occupant) {
        if (occupant->TryStack(*moved)) {
            // What the stack couldn't take stays where it was, and that still counts as a success.
            if (moved->StackCount > 0) return true;
            // Used up entirely, so it must leave the list it came from. It is in one of them at
            // most, and the other removal finds nothing.
            RemoveItemFromInventory(moved);
            std::erase(Storage, moved);
            moved->index = index;  // where it went
            return true;
        }
        // The bag takes single things, so a stack can't go there in exchange. Within the storage
        // two stacks may change places.
        if (!allowSwap || (occupant->StackCount > 1 && !isStored)) return false;
    }
    if (isStored) {
        if (occupant) occupant->index = moved->index;
        moved->index = index;
        return true;
    }
    // Noted before UnequipItem, since a worn thing leaves no cell behind for the occupant.
    const bool isWorn = moved->equippedInSlot != ItemSlotType::None;
    if (isWorn && occupant && GetFreeInventorySlotsCount() <= 0) return false;  // what lies there would find no cell
    if (isWorn) UnequipItem(moved, false, true);
    // Something from neither list may fill an empty cell but can't push anything out.
    if (std::erase(Inventory, moved) == 0 && occupant) return false;
    if (occupant) {
        // Read after the unequipping, which may have changed the index. If it is still negative,
        // PlaceItemsWithoutCell below finds the occupant a cell.
        occupant->index = moved->index;
        std::erase(Storage, occupant);
        Inventory.push_back(occupant);
    }
    moved->index = index;
    Storage.push_back(moved);
    PlaceItemsWithoutCell();
    return true;
}

// --- questions ---

bool Player::HasItemInInventory(int itemId) const { return static_cast<bool>(GetItemInInventory(itemId)); }
bool Player::HasItemInStorage(int itemId) const { return static_cast<bool>(WithId(Storage, itemId)); }
bool Player::HasRelic(int itemId) const { return static_cast<bool>(WithId(Relics, itemId)); }
OwnedItem Player::GetItemInInventory(int itemId) const { return WithId(Inventory, itemId); }
// The Guid tells apart two things that share an ItemID.
OwnedItem Player::GetItemInInventory(const Engine::Guid& guid) const {
    return First(Inventory, [&](const PersistentItem& item) { return item.Guid == guid; });
}
bool Player::HasEquippedItem(int itemId) const {
    // Both conditions are tested together, because the first thing with this ItemID may lie in a
    // cell while a second one is worn.
    const auto isWorn = [itemId](const PersistentItem& item) { return item.ItemID == itemId && item.equippedInSlot != ItemSlotType::None; };
    return First(Inventory, isWorn) || First(Relics, isWorn);
}

// --- the wardrobe learns ---

void Player::TryDiscoverTransmogRelic(const OwnedItem& item) {
    if (!item->item || !item->item->ItemVisuals) return;
    const auto relic = Services::Instance->ItemRepository()->GetTransmogRelicForItemVisuals(item->item->ItemVisuals);
    // Each relic is learned once, so the mark for unseen things and its signal come with new
    // discoveries alone.
    if (!relic || std::find(DiscoveredTransmogRelics.begin(), DiscoveredTransmogRelics.end(), relic->ID) != DiscoveredTransmogRelics.end())
        return;
    DiscoveredTransmogRelics.push_back(relic->ID);
    ::Core::SaveManager::Instance->SaveDataDTO->hasUnseenTransmogItems = true;
    Signals::Get<::Core::Signals::OnHasUnseenTransmogItemsChanged>().Dispatch();
}

void Player::CheckInventoryAndStorageForTransmogRelicsDiscoveries() {
    // Catches up on things already owned. Running it again adds nothing for looks he knows.
    for (const OwnedItems* items : {&Inventory, &Storage})
        for (const OwnedItem& item : *items) TryDiscoverTransmogRelic(item);
}

// --- in the save ---

void Player::SaveBelongings(SaveDataDTO& save) const {
    save.unlockedStorageRows = _unlockedStorageTabsFromShards;
    // The list is taken by value, so the unknown entries join the copy for the save and never the
    // living list. The copy holds handles to the same things, not clones of them.
    const auto list = [](OwnedItems items, const OwnedItems& unknown) {
        items.insert(items.end(), unknown.begin(), unknown.end());
        return Engine::MakeShared<OwnedItems>(std::move(items));
    };
    save.inventory = list(Inventory, _unknownInventory);
    // Held apart from the lists, so it is added to the saved bag here; otherwise a save at that
    // moment would lose it.
    if (_itemAtHisMouth) save.inventory->push_back(_itemAtHisMouth);
    save.storage = list(Storage, _unknownStorage);
    save.relics = list(Relics, _unknownRelics);
    save.discoveredSetItems = Engine::MakeShared<std::vector<int>>(DiscoveredSetItems);
    save.discoveredTransmogRelics = Engine::MakeShared<std::vector<int>>(DiscoveredTransmogRelics);
}

}
