/*
 * Checks what shops offer and charge, and what the battle texts of consumables say. The fixture
 * starts a fresh world for each test, and the tests steer it through shared state: the clock sets
 * the day, the save data lists what was bought, and the player brings discoveries, storage and
 * skills. Wares are compared as lists of item ids, so order and repeats count too.
 */
#include "engine/object/Random.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Localization.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ShopInventory.h"
#include "game/skills/SkillID.h"
#include "tests/game/WorldTest.h"

#include "engine/object/Reflect.h"

#include <set>

// A player whose skills the test decides.
class Haggler : public Character::Player {
public:
    int Level = 0;
    int GetSkillLevel(::Skills::SkillID skill, bool, bool) const override { return skill == ::Skills::SkillID::Negotiator ? Level : 0; }

    REFLECTED
};
REFLECT(Haggler, Character::Player)
END

class ShopTests : public WorldTest {
protected:
    ShopTests() { StartWorld(); }
    static std::vector<int> Ids(const ShopInventory& shop) {
        std::vector<int> ids;
        for (const auto& item : shop.LoadInventory()) ids.push_back(item->ItemID);
        return ids;
    }
};

TEST_F(ShopTests, WaresStayForTheDayAndChangeWithIt) {
    const auto shop = Engine::LoadAsset<ShopInventory>("shops/VillageShop");
    const Engine::RandomState before = Engine::Random::State();
    const auto today = Ids(*shop);
    EXPECT_TRUE(before == Engine::Random::State()) << "the game's random numbers go on as if no shop had been opened";
    EXPECT_EQ(today.size(), 12u);
    EXPECT_EQ(Ids(*shop), today);
    // Today and five later days give at most six lists. More than three must differ, so a chance
    // repeat or two does no harm.
    std::set<std::vector<int>> days{today};
    for (int day = 0; day < 5; ++day) {
        Clock.Advance(86400);
        days.insert(Ids(*shop));
    }
    EXPECT_GT(days.size(), 3u);

    const auto wares = Ids(*shop);
    auto& bought = (*Core::SaveManager::Instance->SaveDataDTO->shopBoughtInventories)["VillageShop"];
    // Four purchases of an item stocked three times take away three wares; the fourth finds
    // nothing left to remove.
    bought = {34, 34, 34, 34};
    EXPECT_EQ(Ids(*shop).size(), wares.size() - 3) << "only three of them were in stock";
    shop->Restock();
    EXPECT_EQ(Ids(*shop), wares);
}

TEST_F(ShopTests, EachOfTheVillagesWishesFindsAtLeastThreeWares) {
    for (const ItemFilter& filter : Engine::LoadAsset<ShopInventory>("shops/VillageShop")->ItemFilters()) {
        std::vector<Engine::Shared<const Item>> found;
        Services::Instance->ItemRepository()->GetItems(filter, found);
        // A filter that names a single item can only find that one, so one hit is enough there.
        EXPECT_GE(found.size(), filter.UseItemId ? 1u : 3u);
    }
}

TEST_F(ShopTests, TheCollectorSellsWhatWasDiscoveredAndIsNotHeld) {
    const auto shop = Engine::LoadAsset<ShopInventory>("shops/DungeonSetItemShop");
    const auto player = Services::Instance->Player;
    // The ids are out of order on purpose: the shop must sort them, drop 202 because it lies in
    // storage, and pass over 999999 without failing.
    player->DiscoveredSetItems = {204, 200, 999999, 202};
    player->Storage = {Engine::MakeShared<PersistentItem>(Services::Instance->ItemRepository()->GetItem(202))};
    EXPECT_EQ(Ids(*shop), (std::vector{200, 204}));
}

TEST_F(ShopTests, WhoeverKnowsHowToTalkPaysLess) {
    const auto player = Engine::Object::Create("Haggler")->Add<Haggler>();
    Services::Instance->CurrentPlayer = player;
    const PersistentItem jar{Services::Instance->ItemRepository()->GetItem("Jar of Teeth")};
    // Each level takes two percent off 400: level 1 leaves 392 and level 5 leaves 360. Level 60
    // would come to minus 80, so the price has to stop at zero.
    for (const auto& [level, price] : {std::pair(0, 400), {1, 392}, {5, 360}, {60, 0}}) {
        player->Level = level;
        EXPECT_EQ(jar.GetShopBuyPrice(), price) << level;
        EXPECT_EQ(jar.GetPrice(), 400);
    }
}

TEST_F(ShopTests, EveryConsumableSaysWhatItDoesInAFight) {
    for (const char* language : {"en", "de"}) {
        Engine::Localization::Select(language);
        for (const auto& item : Services::Instance->ItemRepository()->Items()) {
            const ConsumableType type = item->GetConsumableType();
            const std::string text = ConsumableTypeExtensions::GetLocalizedBattleDescription(
                type, Services::Instance->Player, Engine::MakeShared<PersistentItem>(item));
            EXPECT_EQ(!text.empty(), ConsumableTypeExtensions::IsEquippable(type)) << item->Name;
            // A brace still in the text means that a placeholder was not filled in for this
            // language.
            EXPECT_EQ(text.find('{'), std::string::npos) << text;
        }
    }
}
