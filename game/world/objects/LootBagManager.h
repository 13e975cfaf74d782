#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <vector>

class SaveDataDTO;
enum class Rarity;
namespace Engine {
class Template;
}
namespace World {
enum class PremiumChestType;
}

namespace World::LootBags {

class LootBag;
struct LootBagContent;

// How a bag looks whose best thing is of this quality. Those of premium chests name their kind themselves.
struct LootBagRarityPrefabData {
    ::Rarity Rarity{};
    Engine::Asset<Engine::Template> Prefab;

    REFLECTED
};

// All bags that lie in the world. They are saved; those of a dungeon are gone with its room.
class LootBagManager : public Engine::Component {
public:
    static constexpr float MaxLifetimeInSeconds = 3600;
    static Engine::Ref<LootBagManager> Instance;

    // In a new bag, or in one that lies there already: of the two the better one stays. Premium bags always lie alone.
    Engine::Ref<LootBag> SpawnLootBag(
        Engine::Vector2 position, LootBagContent content, float lifetime = MaxLifetimeInSeconds, PremiumChestType premiumChestType = {});
    // There, by default at the player's feet, or where things of this area are found.
    Engine::Vector2 GetSuggestedLootBagSpawnPosition() const;
    Engine::Vector2 GetSuggestedLootBagSpawnPosition(Engine::Vector2 defaultPosition) const;
    Engine::Ref<LootBag> GetLootBagCloseToPosition(Engine::Vector2 position, bool includePremium) const;
    void RemoveLootBag(Engine::Ref<LootBag> bag);
    void RemoveDungeonLootBags();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void SaveData(Engine::Shared<SaveDataDTO> save);
    void LoadSaveData(Engine::Shared<SaveDataDTO> save);

    const Engine::Asset<Engine::Template>& FindPrefab(::Rarity rarity, PremiumChestType premiumChestType) const;

    std::vector<LootBagRarityPrefabData> _lootBagPrefabs;  // the first one stands in for what is missing
    std::vector<Engine::Ref<LootBag>> _activeLootBags;

    REFLECTED
};

}
