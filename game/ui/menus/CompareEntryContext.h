#pragma once

namespace UI {

// Where the card of an item is shown. It decides what can be done with the item there.
enum class CompareEntryContext {
    None = 0,
    GenericInspect,
    InventoryEquipped,
    InventoryNotEquipped,
    ShopPlayer,
    ShopOwner,
    ComparisonEquipped,
    LootBag,
    LootBagTaken,
    GenericInspectCenter,
    StorageInventory,
    StorageStorage,
    BloodstoneCraftingItemSelection,
    RelicsEquipped,
    RelicsNotEquipped,
    DungeonRollLoot,
    DungeonRollLootEquipOnly,
};

// What a button of the card asks of the screen that showed it.
enum class CompareItemPopupEntryAction {
    None = 0,
    Equip,
    EquipRight,
    EquipLeft,
    EquipFinger1,
    EquipFinger2,
    EquipFinger3,
    EquipFinger4,
    Unequip,
    Drink,
    Buy,
    Sell,
    Drop,
    Take,
    Destroy,
    MoveToInventory,
    MoveToStorage,
    Select,
    SplitStack,
    Use,
    Eat,
};

}
