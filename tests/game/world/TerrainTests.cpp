// What the ground is made of, and which bag things lie in.
#include "engine/scene/Template.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/Rarity.h"
#include "game/world/environment/SplatMapPixelData.h"
#include "game/world/environment/SplatTerrain.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/WorldTest.h"

#include <limits>

using Util::ExtensionMethods::Color32;

TEST(TerrainTests, TheStrongestGroundIsHeard) {
    World::SplatMapPixelData data;
    for (std::size_t i = 0; i < data.Textures.size(); ++i) data.Textures[i] = Engine::AssetReference(std::to_string(i + 1));
    data.ClearTextureReference = Engine::AssetReference("1");
    const struct {
        std::array<Color32, 3> Weights;
        const char* Heard;
    } cases[] = {
        {{{{0, 200, 0, 0}, {0, 0, 200, 0}, {}}}, "7"},  // of two that are equal the later one
        {{{{255, 10, 0, 0}, {}, {}}}, "2"},             // nothing lies where the clear one is strongest
        {{{{0, 0, 90, 90}, {80, 0, 0, 0}, {0, 0, 0, 70}}}, "3"},
        {{{{0, 0, 0, 10}, {}, {0, 0, 0, 70}}}, "12"},
    };
    for (const auto& each : cases) {
        data.Distribution = each.Weights;
        ASSERT_TRUE(data.GetStrongestTexture());
        EXPECT_EQ(data.GetStrongestTexture()->RuntimeKey(), each.Heard);
    }
    EXPECT_FALSE(World::SplatMapPixelData().GetStrongestTexture());
}

class GroundTests : public GameTest {};

TEST_F(GroundTests, WhereItsMapIsMissingNothingWeighsAnything) {
    AddContent("maps/bare.yaml", "type: ChannelTexture\n");
    AddContent("Ground.yaml",
        "SplatTerrain: {_meshRenderer: Paint, _splatMapAsset: maps/bare, _splatMapAsset2: maps/none}\nchildren: {Paint: {MeshRenderer: "
        "}}\n");
    const auto ground = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("Ground"))->Get<World::SplatTerrain>();
    ground->SetupMaterial();
    Frames(3);
    ASSERT_TRUE(ground->GetSplatmap(0));
    for (const Color32& weights : ground->GetSplatDataAtUV(0.5f, 1).Distribution)
        EXPECT_EQ(weights.R + weights.G + weights.B + weights.A, 0);
}

class LootBagTests : public WorldTest {
protected:
    LootBagTests() { Enter(); }
    void Enter() {
        StartWorld(1, "  Pools: {PoolManager: {_parentlessTransform: Pools}}\n  Bags: {template: templates/LootBags}\n");
        SettleWorld();
    }
    static World::LootBags::LootBagContent Loot(int gold, Rarity rarity) {
        World::LootBags::LootBagContent content;
        content.Gold = gold;
        if (rarity == Rarity::None) return content;
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->Rarity == rarity) {
                content.Loot.push_back(Engine::MakeShared<PersistentItem>(item));
                return content;
            }
        throw Engine::ArgumentError("no such item");
    }
};

TEST_F(LootBagTests, OfTwoThatMeetTheBetterOneStays) {
    const auto bags = World::LootBags::LootBagManager::Instance;
    const struct {
        Rarity First, Second;
        bool IsNew;
        Rarity OnTop;
    } cases[] = {
        {Rarity::Rare, Rarity::Common, false, Rarity::Rare},
        {Rarity::Common, Rarity::Rare, true, Rarity::Rare},
        {Rarity::Legendary, Rarity::None, true, Rarity::Legendary},  // gold has a bag of its own
        {Rarity::None, Rarity::Rare, false, Rarity::Rare},
    };
    float x = 0;
    for (const auto& each : cases) {
        const auto first = bags->SpawnLootBag({x, 0}, Loot(5, each.First));
        const auto second = bags->SpawnLootBag({x + 0.3f, 0}, Loot(7, each.Second));
        EXPECT_EQ(second != first, each.IsNew) << x;
        EXPECT_EQ(second->Content().Gold, 12) << x;
        EXPECT_EQ(second->Content().Loot.at(0)->item->Rarity, each.OnTop) << x;
        x += 10;
    }
    const auto chest = bags->SpawnLootBag({0, 0}, Loot(1, Rarity::None), 100, World::PremiumChestType::Unique);
    EXPECT_EQ(chest->PremiumChestType(), World::PremiumChestType::Unique);
    EXPECT_EQ(chest->Content().Gold, 1) << "a chest lies alone";
}

TEST_F(LootBagTests, StrangeNumbersInASaveTakeNothingAway) {
    using namespace World::LootBags;
    LootBagManager::Instance->Owner().Destroy();  // or it would write what lies there
    Frames(1);
    constexpr float nonsense = std::numeric_limits<float>::quiet_NaN();
    LootBagSaveData damaged;
    damaged.Gold = -50;
    damaged.Shards = 2;
    damaged.Lifetime = nonsense;
    damaged.Position = {nonsense, 0};
    const auto saves = Core::SaveManager::Instance;
    saves->SaveDataDTO->lootBagSaveData = NewSaveList({damaged});
    ASSERT_TRUE(saves->SaveData(true, false));
    Enter();
    const auto bag = LootBagManager::Instance->GetLootBagCloseToPosition(Services::Instance->Player->Owner().Position(), false);
    ASSERT_TRUE(bag);
    EXPECT_GT(bag->GetTimeLeft(), 0);
    const int shards = Services::Instance->Player->PremiumCurrency(), gold = Services::Instance->Player->PrimaryCurrency();
    bag->TakeCurrencies();
    EXPECT_EQ(Services::Instance->Player->PremiumCurrency(), shards + 2);
    EXPECT_EQ(Services::Instance->Player->PrimaryCurrency(), gold);
    Frames(1);
    EXPECT_FALSE(bag) << "nothing is left in it";
}
