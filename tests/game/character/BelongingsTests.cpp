/*
 * Moves items between the player's bag, his worn slots and his storage, and checks that each ends
 * up in one definite place. An item's place is told by two fields: equippedInSlot names the slot
 * it is worn in, and index its cell, which is -1 while it has none. The helpers pick real items
 * from the repository by their properties and give them to the current player, so the tests name
 * no item ids. Some tests also save and start the world again, to see how loading settles places
 * that are not allowed.
 */
#include "engine/object/Scene.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/items/HeldInHand.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillID.h"
#include "game/world/objects/LootBag.h"
#include "tests/game/WorldTest.h"

using enum ItemSlotType;
using Character::CharacterStat;
using Owned = Engine::Shared<PersistentItem>;

// A player who is dressed for the road, with what the tests give him.
class BelongingsTests : public WorldTest {
protected:
    BelongingsTests() {
        StartWorld();
        Frames(2);
    }
    // Fetched on each call and not kept, because several tests start the world again and then have
    // another player.
    static Character::Player& Player() { return *Character::Player::Current(); }
    // The first item of the game that passes.
    template <class Test>
    static Engine::Shared<const Item> Kind(Test test) {
        // Takes the first match in the repository's order, so equal requests give the same item.
        // Finding none throws, and a test can't go on with an empty pointer.
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (test(*item)) return item;
        throw Engine::ArgumentError("the game has no such item");
    }
    // Anything not held in a hand must have the hand type None, which is why that is the default.
    static Engine::Shared<const Item> Gear(EquipmentType type, HandHeldType hand = HandHeldType::None, int from = 0) {
        return Kind([=](const Item& item) {
            return item.ID >= from && item.ItemType == ItemType::Equipment && item.GetEquipmentType() == type &&
                item.GetHandHeldType() == hand;
        });
    }
    static Engine::Shared<const Item> Drink(ConsumableType type) {
        return Kind([=](const Item& item) { return item.GetConsumableType() == type; });
    }
    // With no slot named the player decides: rings and helmets go into the bag, a potion into an
    // open belt slot if one is free.
    static Owned Give(const Engine::Shared<const Item>& item, ItemSlotType slot = None) {
        return Player().AddItemToInventory(item, slot, true);
    }
    // Helmets serve as filling because without a named slot they stay in the bag, each taking a
    // cell.
    static void FillBag() {
        while (Player().GetFreeInventorySlotsCount() > 0) Give(Gear(EquipmentType::HeadArmor));
    }
};

TEST_F(BelongingsTests, WhatIsPutOnChangesPlacesWithWhatWasWorn) {
    const Owned first = Give(Gear(EquipmentType::Ring), Finger2), helmet = Give(Gear(EquipmentType::HeadArmor)),
                second = Give(Gear(EquipmentType::Ring));
    // The first ring went straight onto the finger and took no cell, so the helmet lies in 0 and
    // this ring in 1. The exchange below is judged by that number.
    ASSERT_EQ(second->index, 1);
    Player().EquipItem(second, Finger2, false);
    EXPECT_EQ(first->index, 1) << "where the new ring came from";
    EXPECT_EQ(second->index, -1);

    Player().EquipItem(first, Finger1, false);
    // Both rings are worn by now, so they trade fingers directly and neither passes through the
    // bag.
    Player().EquipItem(first, Finger2, false);
    EXPECT_EQ(first->equippedInSlot, Finger2);
    EXPECT_EQ(second->equippedInSlot, Finger1) << "two worn rings change fingers";

    const Owned sword = Give(Gear(EquipmentType::HandHeld, HandHeldType::Sword), HandHeldRight);
    const Owned shield = Give(Gear(EquipmentType::HandHeld, HandHeldType::Shield), HandHeldLeft);
    // The same trade with the hands: the sword goes to the left and the shield, which was there,
    // to the right.
    Player().EquipItem(sword, HandHeldLeft, false);
    EXPECT_EQ(Player().GetHandHeld(HeldInHand::Left), sword);
    EXPECT_EQ(Player().GetHandHeld(HeldInHand::Right), shield);
    Player().SetHandHeldEnabled(HeldInHand::Right, false);
    EXPECT_FALSE(Player().GetHandHeld(HeldInHand::Right));
    // None of the exchanges has moved a thing that had no part in them.
    EXPECT_EQ(helmet->index, 0);
}

TEST_F(BelongingsTests, ArmourCountsWhileItIsWorn) {
    const float before = Player().GetCharacterStat(CharacterStat::Armor);
    const Owned helmet = Give(Gear(EquipmentType::HeadArmor));
    // A helmet without armour would let the sums below agree without proving anything.
    ASSERT_GT(helmet->GetArmor(), 0);
    EXPECT_FLOAT_EQ(Player().GetCharacterStat(CharacterStat::Armor), before);
    Player().EquipItem(helmet, Head, false);
    EXPECT_FLOAT_EQ(Player().GetCharacterStat(CharacterStat::Armor), before + static_cast<float>(helmet->GetArmor()));
    Player().UnequipItem(helmet, true, false);
    EXPECT_FLOAT_EQ(Player().GetCharacterStat(CharacterStat::Armor), before);
}

TEST_F(BelongingsTests, PotionsGoWhereTheyAreAtHand) {
    const auto potion = Drink(ConsumableType::HealthPotion);
    EXPECT_EQ(Give(potion)->equippedInSlot, Consumable1);
    const Owned second = Give(potion), third = Give(potion);
    EXPECT_EQ(second->equippedInSlot, Consumable2);
    EXPECT_EQ(third->equippedInSlot, None) << "two slots are open";
    // Asking for the closed slot by name is refused as well, and the potion stays where it was.
    Player().EquipItem(third, Consumable3, false);
    EXPECT_EQ(third->equippedInSlot, None);

    // Nearly dead, so that a full bar afterwards can only come from the potion.
    Player().SetHealth(1);
    Player().ConsumeItem(second);
    EXPECT_EQ(Player().Health(), Player().MaxHealth());
    EXPECT_EQ(Player().GetInventoryItemInSlot(Consumable2), nullptr);
    // The emptied slot isn't refilled by drinking. This call moves the third potion up from the
    // bag.
    Player().AutoEquipConsumables();
    EXPECT_EQ(third->equippedInSlot, Consumable2);
}

TEST_F(BelongingsTests, APouchThatClosesGivesBackWhatItHolds) {
    Player().Skills[::Skills::SkillID::WellPrepared] = 1;
    // The level was written straight into the skill table, so the passive skills must be brought
    // up to date before the third slot opens.
    Player().CheckPassiveSkillInstances();
    const Owned potion = Give(Drink(ConsumableType::HealthPotion), Consumable3);
    ASSERT_EQ(potion->equippedInSlot, Consumable3);
    // From level 1 down to 0, which closes the slot while the potion is still in it.
    Player().TryLevelDownSkill(::Skills::SkillID::WellPrepared);
    EXPECT_EQ(potion->equippedInSlot, None);
    EXPECT_GE(potion->index, 0) << "it lies in the bag";
}

// A pouch may have closed while nobody played.
TEST_F(BelongingsTests, NoPotionIsLoadedBehindAPadlock) {
    const auto enter = [this] {
        // The loot bag manager is there for the second round, where the potion finds no room and
        // has to be laid on the ground.
        StartWorld(1,
            "  Pools: {PoolManager: {_parentlessTransform: Pools}}\n"
            "  Bags: {LootBagManager: {_lootBagPrefabs: [{Prefab: world/LootBag}]}}\n");
        SettleWorld();
    };
    enter();
    for (const bool isBagFull : {false, true}) {
        const Owned potion = Give(Drink(ConsumableType::HealthPotion), Consumable1);
        if (isBagFull) FillBag();
        // Written into the fields directly, because EquipItem would refuse the closed slot. The
        // index of -1 makes it look like any worn item in the save.
        potion->equippedInSlot = Consumable3;
        potion->index = -1;
        ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));
        enter();
        EXPECT_FALSE(Player().GetInventoryItemInSlot(Consumable3));
        const auto bags = Engine::FindAll<World::LootBags::LootBag>();
        ASSERT_EQ(bags.size(), isBagFull ? 1u : 0u);
        const auto& loot = isBagFull ? bags.front()->Content().Loot : Player().Inventory;
        // Compared by ItemID, since loading creates new objects and the old pointer would match
        // none of them.
        EXPECT_TRUE(std::ranges::any_of(loot, [&](const Owned& item) { return item->ItemID == potion->ItemID; }));
    }
}

TEST_F(BelongingsTests, AFullBagHasRoomForWhatIsWorn) {
    FillBag();
    const Owned worn = Player().GetInventoryItemInSlot(Body);
    EXPECT_TRUE(Give(Gear(EquipmentType::Ring), Finger1));
    // Both gifts succeed with no cell free because neither needs one: the ring has its finger and
    // the potion an open belt slot.
    EXPECT_TRUE(Give(Drink(ConsumableType::FocusPotion))) << "it goes to the belt";
    Player().UnequipItem(worn, false, false);
    // Taken off with the bag full, it is still his but has no cell. The next one to come free is
    // given to it, here 7.
    EXPECT_EQ(worn->index, -1);
    Player().RemoveItemFromInventory(Player().GetInventoryItemAtIndex(7));
    EXPECT_EQ(worn->index, 7) << "as soon as there is room";
    // Cells count from 0, and 20 is already past the last.
    EXPECT_THROW(Player().GetInventoryItemAtIndex(20), Engine::OutOfRangeError);
}

TEST_F(BelongingsTests, StorageHoldsStacksAndTheBagSinglePieces) {
    const auto potion = Drink(ConsumableType::FocusPotion);
    // An index of -1 leaves the cell open and 1 names the tab. The three potions arrive one by one
    // and join a single stack.
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(Player().TryMoveItemToStorage(Give(potion), -1, 1, false));
    ASSERT_EQ(Player().Storage.size(), 1u);
    const Owned stack = Player().Storage[0];
    // Cells are numbered on through the tabs: with 30 to a tab, tab 0 has 0 to 29 and tab 1 begins
    // at 30.
    EXPECT_EQ(stack->index, 30) << "the first cell of the tab";
    EXPECT_EQ(stack->StackCount, 3);

    // Only one piece leaves the stack, so 3 becomes 2 and cell 4 of the bag holds 1.
    ASSERT_TRUE(Player().TryMoveItemToInventory(stack, 4, true));
    EXPECT_EQ(stack->StackCount, 2);
    EXPECT_EQ(Player().GetInventoryItemAtIndex(4)->StackCount, 1);
    EXPECT_FALSE(Player().TryMoveItemToInventory(stack, 4, true)) << "a stack changes places with nothing";

    const Owned helmet = Give(Gear(EquipmentType::HeadArmor), Head), ring = Give(Gear(EquipmentType::Ring));
    ASSERT_TRUE(Player().TryMoveItemToStorage(helmet, 0, -1, true));
    EXPECT_EQ(helmet->equippedInSlot, None);
    // Must be read before the move, which gives the ring a new index. The helmet that lay in
    // storage cell 0 should come back to this cell of the bag.
    const int cell = ring->index;
    ASSERT_TRUE(Player().TryMoveItemToStorage(ring, 0, -1, true));
    EXPECT_EQ(helmet->index, cell);
    EXPECT_EQ(Player().GetStorageItemAtIndex(0), ring);
    // 130 / 30 is 4, so this cell belongs to the tab with the numbers 120 to 149.
    EXPECT_FALSE(Player().TryMoveItemToStorage(helmet, 130, -1, true)) << "the last tab is closed";
}

TEST_F(BelongingsTests, ADamagedSaveIsPutInOrder) {
    SettleWorld();
    const Owned one = Give(Gear(EquipmentType::Ring), Finger1), two = Give(Gear(EquipmentType::Ring)),
                three = Give(Gear(EquipmentType::Ring));
    // Two kinds of damage: a second ring claims a finger that is taken, and the third has a cell
    // far beyond the end of the bag.
    two->equippedInSlot = Finger1;
    three->index = 99;
    ASSERT_TRUE(::Core::SaveManager::Instance->SaveData(false, false));
    StartWorld();
    Frames(2);
    // Found again by Guid, which is saved with the item, as the objects held here belong to the
    // world before loading.
    const auto loaded = [](const Owned& item) { return Player().GetItemInInventory(item->Guid); };
    EXPECT_EQ(loaded(one)->equippedInSlot, Finger1);
    EXPECT_EQ(loaded(two)->equippedInSlot, None);
    EXPECT_EQ(loaded(two)->index, 0);
    // The ring that holds the finger rightly keeps it, the second lies in cell 0, and the third
    // gets the next free one instead of 99.
    EXPECT_EQ(loaded(three)->index, 1);
}

TEST_F(BelongingsTests, RelicsAreOwnedOnceAndWornOverTheGear) {
    const auto relic = Kind([](const Item& item) { return item.ItemType == ItemType::Relic && item.CanBeEquippedInSlot(Back); });
    const Owned wings = Player().AddRelic(relic, Back, true);
    ASSERT_TRUE(wings);
    // Refused although it is offered by another way than AddRelic: he owns this relic already.
    EXPECT_FALSE(Player().AddItemToInventory(relic, None, true));
    EXPECT_EQ(Player().GetRelicInSlot(Back), wings);
    EXPECT_TRUE(Player().HasEquippedItem(relic->ID));
    // A worn relic counts as equipped but not as a thing in the bag, so the two questions have
    // different answers.
    EXPECT_FALSE(Player().HasItemInInventory(relic->ID));
    Player().UnequipItem(wings, true, false);
    EXPECT_EQ(Player().GetRelicInSlot(Back), nullptr);
}
