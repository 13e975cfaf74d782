/*
 * Checks what premium chests contain, what opening one costs and when a fight leads to one. The
 * loot tests call PremiumChestPopup::GetLoot directly; its draws depend on counts kept in the
 * save, so putting the counts back repeats them. The purchase test goes through the popup, the
 * question and the loot bag instead. The last test has its own fixture, because it needs a world
 * with fights, and plays nine victories in it.
 */
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/skills/TunedSkills.h"
#include "tests/game/ui/InterfaceTest.h"

#include <map>
#include <set>

using UI::PremiumChestPopup;
using World::PremiumChestType;

// The added scene entries give the world a loot bag template and a PoolManager.
class PremiumChestTests : public InterfaceTest {
protected:
    PremiumChestTests() {
        StartWorldWithInterface("  Bags: {template: templates/LootBags}\n  Pools: {PoolManager: {_parentlessTransform: Pools}}\n");
        SettleWorld();
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    // Rarities and kinds, as one reads them.
    static std::vector<Rarity> Rarities(PremiumChestType type) {
        std::vector<Rarity> rarities;
        // Checked on the side while the rarities are read: an equipment type that cannot be
        // inserted again was in the chest twice.
        std::set<EquipmentType> kinds;
        for (const auto& item : PremiumChestPopup::GetLoot(type).Loot) {
            rarities.push_back(item->item->Rarity);
            EXPECT_TRUE(kinds.insert(item->item->GetEquipmentType()).second) << "each kind once";
        }
        return rarities;
    }
};

TEST_F(PremiumChestTests, EachKindHoldsWhatItPromises) {
    using enum Rarity;
    // The order counts too, as whole lists are compared: the best piece lies in front. Five draws
    // of each kind must keep the promise, not just a lucky one.
    const std::map<PremiumChestType, std::vector<Rarity>> promises{{PremiumChestType::Common, {Common}},
        {PremiumChestType::Rare, {Rare, Common, Common}}, {PremiumChestType::Unique, {Unique, Rare, Rare}},
        {PremiumChestType::Mythic, {Mythic, Legendary, Unique}}};
    for (const auto& [type, rarities] : promises)
        for (int i = 0; i < 5; ++i) EXPECT_EQ(Rarities(type), rarities);
    EXPECT_EQ(PremiumChestPopup::GetLoot(PremiumChestType::Bloodstone).Bloodstones, 100);
}

TEST_F(PremiumChestTests, TheNextOneIsKnownBeforeItIsOpened) {
    auto& save = *::Core::SaveManager::Instance->SaveDataDTO;
    const auto ids = [] {
        std::vector<int> found;
        for (const auto& item : PremiumChestPopup::GetLoot(PremiumChestType::Unique).Loot) found.push_back(item->ItemID);
        return found;
    };
    // A copy by value, so the draws below do not change it. Writing it back rewinds the save to
    // the moment before the first chest.
    const auto before = *save.premiumChestCounts;
    const auto first = ids();
    const auto second = ids();
    *save.premiumChestCounts = before;
    PremiumChestPopup::GetLoot(PremiumChestType::Mythic);  // another kind has its own row
    EXPECT_EQ(ids(), first);
    EXPECT_EQ(ids(), second);
}

TEST_F(PremiumChestTests, AbyssalWeaponsLieOnlyInChestsOfTheStrong) {
    const auto find = [&](int level) {
        // Sets the experience at which the level is reached, as chests go by the player's level.
        Player().SetXP(Character::Experience::GetCumulativeXpForLevel(level));
        int weapons = 0;
        for (int i = 0; i < 100; ++i) {
            const auto loot = PremiumChestPopup::GetLoot(PremiumChestType::Mythic).Loot;
            // An abyssal weapon lies in front and comes on top of the usual three pieces, which
            // makes four.
            const bool hasOne = loot.front()->item->Rarity == Rarity::Abyssal;
            weapons += hasOne;
            EXPECT_EQ(loot.size(), hasOne ? 4u : 3u);
        }
        return weapons;
    };
    EXPECT_EQ(find(29), 0);
    const int found = find(32);
    // Level 29 finds none in a hundred chests. At 32 there must be some, yet fewer than one in
    // five.
    EXPECT_TRUE(found > 0 && found < 20) << found << " of 100";
}

TEST_F(PremiumChestTests, WhoOwnsEverythingStillFindsSomething) {
    const auto repository = Services::Instance->ItemRepository();
    // Put straight into storage without asking for room, so that no piece of equipment is left
    // that he does not own.
    for (const auto& item : repository->Items())
        if (item->ItemType == ItemType::Equipment) Player().Storage.push_back(Engine::MakeShared<PersistentItem>(item));
    for (const auto type : {PremiumChestType::Common, PremiumChestType::Rare, PremiumChestType::Unique, PremiumChestType::Mythic})
        EXPECT_FALSE(PremiumChestPopup::GetLoot(type).Loot.empty());
}

TEST_F(PremiumChestTests, ItOpensForItsPriceAndNotByAccident) {
    const auto popup = UIManager::Current()->PremiumChestPopup;
    const auto bag = UIManager::Current()->LootBagPopup;
    const auto question = UIManager::Current()->ConfirmPopup;
    // The chest costs 350, so this is one short.
    Player().AddResource(ResourceType::Shards, 349, "Test");
    popup->OpenChest(PremiumChestType::Unique);
    popup->TryPayOpen();
    EXPECT_FALSE(question->IsShown() || bag->IsOpen()) << "the finger was on its way to something else";
    // Presses in the first moments after the popup appears are ignored. After 1.1 seconds they
    // count.
    Seconds(1.1);
    popup->TryPayOpen();
    EXPECT_TRUE(question->IsShown()) << "one shard is missing";
    question->Cancel();
    Player().AddResource(ResourceType::Shards, 1, "Test");
    popup->TryPayOpen();
    // The second press must not pay again. The chest is already open and the balance has to be
    // exactly zero, not refused or below.
    popup->TryPayOpen();
    EXPECT_FALSE(popup->Owner().IsActive());
    ASSERT_TRUE(bag->IsOpen());
    // Three pieces, as a Unique chest promises.
    EXPECT_EQ(bag->CurrentLootBag()->Content().Loot.size(), 3u);
    EXPECT_EQ(Player().PremiumCurrency(), 0);
}

class ChestAfterAFightTests : public InterfaceTest, protected TunedSkills {};

// Three victories lie between two chests, and then luck decides.
TEST_F(ChestAfterAFightTests, WhoSeeksFindsOne) {
    StartWorldWithInterface(
        "  Fights: {template: templates/Fights}\n  Bags: {template: templates/LootBags}\n  Pools: {PoolManager: {_parentlessTransform: "
        "Pools}}\n");
    SettleWorld();
    const auto saves = Core::SaveManager::Instance;
    saves->SetValue("$playerIsVampire", true);
    saves->SaveDataDTO->hasStartedPremiumChestTutorial = true;
    const auto player = Character::Player::Current();
    // One point now adds 1 to the chance, which makes it certain. With luck out of the way, the
    // number of victories alone decides.
    Tune(Skills::SkillID::SeekerOfItems, "_premiumChestChanceIncreasePerPoint", 1);
    player->ItemSkills[Skills::SkillID::SeekerOfItems] = 1;
    const auto popup = UIManager::Current()->PremiumChestPopup;
    for (int victory = 1; victory <= 9; ++victory) {
        // A new rat for each round, since the last one was killed.
        const auto rat = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("enemies/Rat"), {2, 1, 0})->Get<Character::Enemy>();
        Frames(10);
        const auto fight = Battles::BattleController::PVEInstance;
        fight->StartFight(player, rat);
        Seconds(5);
        rat->SetHealth(0);
        // Health was set from outside, so a turn has to pass for the fight to come to its end.
        fight->SkipTurn();
        // Waits until the fight is over, but for no more than 30 seconds.
        for (int second = 0; second < 30 && fight->IsBattleActive(); ++second) Seconds(1);
        // Victories 3, 6 and 9 bring a chest, the others none. Hiding the popup afterwards keeps
        // it from being taken for the next one.
        EXPECT_EQ(popup->Owner().IsActive(), victory % 3 == 0) << victory;
        popup->Owner().SetActive(false);
    }
}
