/*
 * Checks what passes from the player above to the one who goes down, and how items find their
 * slots. Both players stand in one world, and the tests call LoadFromPlayer or
 * LoadFromDungeonSaveData directly, without entering a dungeon. Items come from the repository by
 * type and rarity, are put on one of the two, and are then looked for in the diver's inventory, in
 * his slots or in loot bags on the ground. A few frames pass after each loading before the results
 * are read.
 */
#include "engine/object/Object.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/world/areas/AreaID.h"
#include "game/world/objects/LootBag.h"
#include "tests/game/WorldTest.h"
#include "tests/game/dungeons/BelowTheGate.h"

using World::Dungeons::DungeonPermanentUpgrade;
using enum ItemSlotType;

// Who goes down in the player's place: what he takes along, and what he does with what he finds.
class DungeonPlayerTests : public WorldTest, protected BelowTheGate {
protected:
    DungeonPlayerTests() {
        StartWorldWithInterface(WayBelow);
        Services::Instance->DungeonPlayer = Engine::FindFirst<Character::DungeonPlayer>(true);
        Diver()->Owner().SetActive(true);
        Frames(3);
    }
    // The function doesn't get in the way of the namespace World: a name before :: is looked up
    // among namespaces and types.
    static Engine::Ref<Character::Player> World() { return Services::Instance->Player; }
    // Gives the first match in the repository's order, so equal arguments give the same item; four
    // rings put on with Wear are four pieces of one kind.
    static Engine::Shared<const ::Item> Any(EquipmentType type, Rarity rarity) {
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->ItemType == ItemType::Equipment && item->GetEquipmentType() == type && item->Rarity == rarity) return item;
        throw Engine::ArgumentError("there is no such item");
    }
    static Engine::Shared<PersistentItem> Wear(Character::Player& who, EquipmentType type, Rarity rarity, ItemSlotType slot) {
        const auto item = who.AddItemToInventory(Any(type, rarity), None, true);
        who.EquipItem(item, slot, false);
        return item;
    }
    // May be called again: the loading must replace what he carries. In the first test the helmet
    // alone makes 1, then helmet and sword make 2, where adding up would make 3.
    void GoDown() {
        Diver()->LoadFromPlayer(World());
        Frames(5);
    }
    std::size_t Bags() const { return Engine::FindAll<World::LootBags::LootBag>().size(); }
};

TEST_F(DungeonPlayerTests, OnlySetsAndHisLooksComeAlong) {
    const auto helmet = Wear(*World(), EquipmentType::HeadArmor, Rarity::Set, Head);
    Wear(*World(), EquipmentType::HandHeld, Rarity::Rare, HandHeldRight);
    const auto sword = Wear(*World(), EquipmentType::HandHeld, Rarity::Abyssal, HandHeldLeft);
    World()->AddItemToInventory(Any(EquipmentType::ChestArmor, Rarity::Set), None, true);  // not worn
    GoDown();
    ASSERT_EQ(Diver()->Inventory.size(), 1u);
    EXPECT_EQ(Diver()->Inventory[0]->Guid, helmet->Guid);
    EXPECT_EQ(Diver()->Inventory[0]->Flags, PersistentItemFlags::BroughtIntoDungeon);
    EXPECT_NE(helmet->Flags, PersistentItemFlags::BroughtIntoDungeon) << "the one above is his own";
    Dungeons().SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::AbyssalWeapons, 1);
    GoDown();
    ASSERT_EQ(Diver()->Inventory.size(), 2u);
    EXPECT_EQ(Diver()->Inventory[1]->Guid, sword->Guid);
}

TEST_F(DungeonPlayerTests, HisLevelHasNoEnd) {
    GoDown();
    World()->SetXP(500'000'000);
    Diver()->SetXP(500'000'000);
    // The same experience is given to both, so the limit of 50 is shown to hold above and not
    // below.
    EXPECT_EQ(World()->Level(), 50);
    EXPECT_GT(Diver()->Level(), 50);
}

TEST_F(DungeonPlayerTests, WhatHeFindsHasItsPlace) {
    constexpr int FocusPotion = 35;
    GoDown();
    const int slots = Diver()->GetUnlockedConsumableSlots();
    Dungeons().SetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::PotionSlots, 2);
    EXPECT_EQ(Diver()->GetUnlockedConsumableSlots(), slots + 2);
    // Two potions of one kind must take a slot each, in this order, and not share the first.
    for (const ItemSlotType slot : {Consumable1, Consumable2})
        EXPECT_EQ(Diver()->AddItemToInventory(FocusPotion, None)->equippedInSlot, slot);

    // A full bag and four rings: the plain one in the way lies in a bag on the ground, one of a set stays.
    for (const ItemSlotType finger : {Finger1, Finger2, Finger3, Finger4}) Wear(*Diver(), EquipmentType::Ring, Rarity::Rare, finger);
    while (Diver()->GetFreeInventorySlotsCount() > 0)
        Diver()->AddItemToInventory(Any(EquipmentType::HeadArmor, Rarity::Common), None, true);
    const auto worn = Diver()->GetInventoryItemInSlot(Finger1);
    const auto found = Diver()->AddItemToInventory(Any(EquipmentType::Ring, Rarity::Unique), Finger1, true);
    Frames(2);
    EXPECT_EQ(Diver()->GetInventoryItemInSlot(Finger1), found);
    EXPECT_EQ(std::ranges::find(Diver()->Inventory, worn), Diver()->Inventory.end());
    EXPECT_EQ(Bags(), 1u);
}

TEST_F(DungeonPlayerTests, WhoComesBackIsRepaired) {
    World()->DiscoveredAreas = {World::AreaID::AbyssalGate};
    GoDown();
    const auto record = Engine::MakeShared<DungeonSaveData>();
    Diver()->SaveDungeonData(*record);
    // The things are pushed straight into the record, past the limits of the inventory, and the
    // index -1 gives them no place. Of the 21, 20 fit and the last must lie in a bag.
    for (int i = 0; i < 21; ++i) {
        record->Inventory->push_back(Engine::MakeShared<PersistentItem>(Any(EquipmentType::HeadArmor, Rarity::Common)));
        record->Inventory->back()->index = -1;
    }
    // Set without matching experience, so a level worked out from experience alone would not reach
    // 12.
    record->Level = 12;
    Diver()->LoadFromDungeonSaveData(World(), record);
    Frames(5);
    EXPECT_EQ(Diver()->Inventory.size(), 20u);
    EXPECT_EQ(Bags(), 1u) << "nothing is lost";
    EXPECT_EQ(Diver()->Level(), 12) << "never below the saved one";
    EXPECT_EQ(Diver()->DiscoveredAreas, (std::vector{World::AreaID::Dungeon, World::AreaID::AbyssalGate}));
}
