/*
 * Checks what becomes of the player when he is saved and loaded, and how his resources and levels
 * behave at their limits. The usual path is to start a world, change the player or the save data,
 * write it, start the world again and look at the new player. Some tests save through SaveManager
 * as the game does, while others write altered data directly, to present values that the player
 * himself would not produce. A start replaces the current player, so he has to be fetched again
 * afterwards.
 */
#include "engine/object/Reflect.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/Lineage.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/world/areas/BelltowerBuff.h"
#include "tests/game/WorldTest.h"

using Core::SaveManager;

class PlayerTests : public WorldTest {
protected:
    static const std::vector<Engine::Shared<PersistentItem>>& Inventory() { return Character::Player::Current()->Inventory; }
};

TEST_F(PlayerTests, HisFirstClothesAreStillWornAfterARestart) {
    std::vector<Engine::Guid> pieces;
    // The first pass meets a new game, the second loads what the first one saved.
    for (const bool isRestart : {false, true}) {
        StartWorld();
        Frames(1);
        ASSERT_EQ(Inventory().size(), 2u);
        for (const auto& [index, id, slot] : {std::tuple(0, 18, ItemSlotType::Legs), {1, 24, ItemSlotType::Body}}) {
            const PersistentItem& piece = *Inventory()[static_cast<std::size_t>(index)];
            EXPECT_EQ(piece.ItemID, id);
            EXPECT_EQ(piece.equippedInSlot, slot);
            EXPECT_TRUE(piece.CanBeEquippedInSlot(slot)) << "its definition is there";
            // An equal Guid shows that the piece came from the save; clothes handed out anew would
            // pass the other checks too.
            if (isRestart) EXPECT_EQ(piece.Guid, pieces[static_cast<std::size_t>(index)]);
            // The second pass appends behind the first, so positions 0 and 1 keep the Guids of the
            // first.
            pieces.push_back(piece.Guid);
        }
        SettleWorld();
        ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    }
}

TEST_F(PlayerTests, ItemsThatTheGameNoLongerHasAreGone) {
    StartWorld();
    SettleWorld();
    auto& player = *Character::Player::Current();
    const auto lost = Engine::MakeShared<PersistentItem>();
    lost->ItemID = 987654;
    // Put in front, so that dropping it must leave the pieces behind it whole.
    player.Inventory.insert(player.Inventory.begin(), lost);
    // The last piece of a new inventory is the tunic he wears. Its clone lies behind the lost item
    // and must be the one that remains in the storage.
    player.Storage = {lost, player.Inventory.back()->GetClone(false, false)};
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    StartWorld();
    Frames(1);
    EXPECT_EQ(Inventory().size(), 2u);
    ASSERT_EQ(Character::Player::Current()->Storage.size(), 1u);
    EXPECT_EQ(Character::Player::Current()->Storage[0]->Name(), "Wool Tunic");
}

// What saves of old games, of newer ones and of broken phones may hold.
TEST_F(PlayerTests, MendsWhatASaveHolds) {
    const std::string bags =
        "  Pools: {PoolManager: {_parentlessTransform: Pools}}\n  Loot Bags: {LootBagManager: {_lootBagPrefabs: [{Prefab: "
        "world/LootBag}]}}\n";
    StartWorld(1, bags);
    SettleWorld();
    auto& saves = *SaveManager::Instance;
    const auto& repository = *Services::Instance->ItemRepository();
    const auto own = [&](int id, ItemSlotType slot, int index) {
        const auto item = Engine::MakeShared<PersistentItem>(repository.GetItem(id));
        item->equippedInSlot = slot;
        item->index = index;
        return item;
    };
    // Alters the save data and writes them directly, without asking the player for his present
    // values, which would replace the changes. Then it starts the same scene again to load them.
    const auto reload = [&](auto change) {
        const auto document = saves.SaveDataDTO;
        change(*document);
        ASSERT_TRUE(SaveManager::TryToSaveLocalSaveData(document, 1));
        StartWorld(1, bags);
        Frames(3);
    };
    reload([&](SaveDataDTO& save) {
        // Experience and level contradict each other on purpose, since even 90 points are still
        // level 1. The saved level wins.
        save.playerTotalXP = 20;
        save.playerLevel = 3;
        // A position that isn't a number can't be used, so he is put at the starting place.
        save.playerPosition = {std::numeric_limits<float>::quiet_NaN(), 0};
        save.lineage = static_cast<Character::Lineage>(77);
        save.inventory->clear();
        save.inventory->push_back(own(0, ItemSlotType::HandHeldRight, -1));
        // Claims the hand that the item before it already holds. The first keeps it, and the
        // twenty items below leave no space in the bag: of 22 items 21 remain.
        save.inventory->push_back(own(6, ItemSlotType::HandHeldRight, -1));
        for (int i = 0; i < 20; ++i) save.inventory->push_back(own(34, ItemSlotType::None, i));
    });
    auto* player = Character::Player::Current().Get();
    EXPECT_EQ(player->Level(), 3);
    EXPECT_EQ(player->Owner().Position(), Engine::Vector3(12, -3, 0)) << "where everybody begins";
    EXPECT_EQ(player->Lineage, Character::Lineage::None);
    EXPECT_EQ(player->GetInventoryItemInSlot(ItemSlotType::HandHeldRight)->ItemID, 0);
    EXPECT_EQ(player->Inventory.size(), 21u) << "the second weapon found no room";
    EXPECT_TRUE(UI::GlobalCanvas::Instance->ConfirmPopup()->IsShown());

    // On an older phone for a while.
    const auto unknown = Engine::MakeShared<PersistentItem>();
    unknown->ItemID = 987654;
    // The save claims to have been written by a far higher version, so an unknown item may be a
    // real one that this game doesn't know yet.
    reload([&](SaveDataDTO& save) {
        (*save.YarnStrings)[SaveManager::HighestSaveVersionKey] = "99.0.0";
        save.inventory->push_back(unknown);
    });
    // The old pointer belongs to the player of the world before the reload.
    player = Character::Player::Current().Get();
    EXPECT_EQ(player->Inventory.size(), 21u);
    SettleWorld();
    ASSERT_TRUE(saves.SaveData(true, false));
    // The player doesn't carry the unknown item, yet it is written back at the end of the saved
    // inventory and isn't lost to the newer game.
    EXPECT_EQ(saves.LastSavedDataDTO()->inventory->back()->ItemID, 987654);
}

TEST_F(PlayerTests, WhatNoGameWritesLocksNobodyOut) {
    // The largest int. Adding even 1 to it overflows, so counts of this size test whether the sums
    // of points and levels stay usable.
    constexpr int Most = std::numeric_limits<int>::max();
    StartWorld();
    SettleWorld();
    SaveDataDTO& save = *SaveManager::Instance->SaveDataDTO;
    const auto sword = Engine::MakeShared<PersistentItem>(Services::Instance->ItemRepository()->GetItem(0));
    // No slot has this value. The sword is expected back in the bag, at index 0.
    sword->equippedInSlot = static_cast<ItemSlotType>(99);
    save.inventory->push_back(sword);
    save.belltowerBuff = static_cast<World::BelltowerBuff>(77);
    save.discoveredBelltowerBuffs->push_back(save.belltowerBuff);
    save.skills = NewSaveMap<Skills::SkillID, int>();
    (*save.skills)[static_cast<Skills::SkillID>(9999)] = (*save.skills)[Skills::SkillID::Traveler] = Most;
    save.playerLevelUpImprovements = NewSaveMap<Character::CharacterLevelUpImprovement, int>();
    (*save.playerLevelUpImprovements)[Character::CharacterLevelUpImprovement{}] = Most;
    save.extraSkillPoints = Most;
    save.playerHealth = -50;
    save.characterAppearanceData._height = 1e9f;
    save.characterAppearanceData._gender = static_cast<Character::Gender>(7);
    // Written directly, so that the odd values reach the file as they stand here.
    ASSERT_TRUE(SaveManager::TryToSaveLocalSaveData(SaveManager::Instance->SaveDataDTO, 1));
    StartWorld();
    SettleWorld();
    // A popup would mean that loading was broken off; on failure its text is printed with the
    // result.
    EXPECT_FALSE(UI::GlobalCanvas::Instance->ConfirmPopup()->IsShown()) << UI::GlobalCanvas::Instance->ConfirmPopup()->Text();
    const auto again = Character::Player::Current();
    EXPECT_EQ(again->BelltowerBuff, World::BelltowerBuff::None);
    EXPECT_EQ(again->Inventory.back()->index, 0) << "in sight";
    EXPECT_GT(again->Health(), 0);
    EXPECT_EQ(again->Gender, Character::Gender::Male);
    // The absurd height is brought down to 200 in the save data themselves.
    EXPECT_EQ(SaveManager::Instance->SaveDataDTO->characterAppearanceData._height, 200);
    EXPECT_GT(again->GetSkillLevel(Skills::SkillID::Traveler), 0);
    EXPECT_GT(again->GetAvailableSkillPoints(), 0);
    // The impossible count of choices is dropped as a whole, which leaves one choice for each
    // level.
    EXPECT_EQ(again->UnspentLevelUpImprovements(), again->Level());
    EXPECT_TRUE(SaveManager::Instance->SaveData(false, false));
}

// Stumbles over the first thing that he once found.
class StumblingPlayer : public Character::Player {
    // Throws in the middle of loading, which leaves this player only partly filled.
    void TryDiscoverTransmogRelic(const OwnedItem&) override { throw Engine::InvalidOperationError("a damaged phone"); }
};
// Makes the type known by name, as the scene text in the next test needs it.
REFLECT(StumblingPlayer, Character::Player)
END

TEST_F(PlayerTests, ALoadThatBreaksOffLeavesTheSaveAlone) {
    StartWorld();
    SettleWorld();
    // A value to recognise the good save by.
    Character::Player::Current()->SetHealth(40);
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    StartWorld(1, "  Stumbling: {StumblingPlayer: }\n");  // saves after the other one
    SettleWorld();
    EXPECT_TRUE(UI::GlobalCanvas::Instance->ConfirmPopup()->IsShown());
    // Saving still reports success after the broken load, but it must not replace the good data
    // with those of the half-loaded player, so the 40 is still there.
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    EXPECT_EQ(SaveManager::Instance->LastSavedDataDTO()->playerHealth, 40);
}

TEST_F(PlayerTests, EveryCoinOfALargePurseCounts) {
    StartWorld();
    SettleWorld();
    auto& player = *Character::Player::Current();
    const int most = std::numeric_limits<int>::max();
    for (const auto type : {ResourceType::Gold, ResourceType::Shards, ResourceType::BloodStone, ResourceType::Essence}) {
        // Adds just the difference, so the start amount doesn't matter. Above 16,777,216 a float
        // can't hold every whole number: 20,000,001 would become 20,000,000 and the single coin
        // added next would be lost.
        player.AddResource(type, 20'000'001 - player.GetResource(type), "Test");
        player.AddResource(type, 1, "Test");
        EXPECT_EQ(player.GetResource(type), 20'000'002);
        // The sum would pass the largest int. It stops there and doesn't wrap round to a negative
        // amount.
        player.AddResource(type, most, "Test");
        EXPECT_EQ(player.GetResource(type), most);
        // Leaves an amount just below the limit, which must come through the save exact to the
        // last coin.
        player.RemoveResource(type, 1, "Test");
    }
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    StartWorld();
    Frames(1);
    EXPECT_EQ(Character::Player::Current()->PrimaryCurrency(), most - 1);
    // This is one more than he has, and the purse ends at 0, not at -1.
    Character::Player::Current()->RemoveResource(ResourceType::Gold, most, "Test");
    EXPECT_EQ(Character::Player::Current()->PrimaryCurrency(), 0);
}

TEST_F(PlayerTests, ANewLevelHealsHim) {
    StartWorld();
    Frames(1);
    auto& player = *Character::Player::Current();
    player.SetXP(90);
    EXPECT_EQ(player.Level(), 1);
    player.SetHealth(10);
    // 90 + 5 = 95 is still level 1, so his wound stays.
    player.AddResource(ResourceType::XP, 5, "Quest Reward");
    EXPECT_EQ(player.Health(), 10);
    // 95 + 300 = 395 passes two levels in one step, and he is healed in full.
    player.AddResource(ResourceType::XP, 300, "Quest Reward");
    EXPECT_EQ(player.Level(), 3);
    EXPECT_EQ(player.Health(), player.MaxHealth());
    player.SetXP(-5);
    EXPECT_EQ(player.XP(), 0);
    // Items aren't counted as an amount, so asking for them throws instead of answering 0.
    EXPECT_THROW(player.GetResource(ResourceType::Item), Engine::OutOfRangeError);
}
