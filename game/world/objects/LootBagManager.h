#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <vector>

class SaveDataDTO;
namespace Engine {
class Template;
}

namespace World::LootBags {

class LootBag;
struct LootBagContent;

// All bags that lie in the world. They are saved; those of a dungeon are gone with its room.
class LootBagManager : public Engine::Component {
public:
    static constexpr float MaxLifetimeInSeconds = 3600;
    static Engine::Ref<LootBagManager> Instance;

    // In a new bag, or in one that lies there already.
    Engine::Ref<LootBag> SpawnLootBag(Engine::Vector2 position, LootBagContent content, float lifetime = MaxLifetimeInSeconds);
    // At the player's feet, or where things of this area are found.
    Engine::Vector2 GetSuggestedLootBagSpawnPosition() const;
    Engine::Vector2 GetSuggestedLootBagSpawnPosition(Engine::Vector2 wanted) const;
    Engine::Ref<LootBag> GetLootBagCloseToPosition(Engine::Vector2 position) const;
    void RemoveLootBag(Engine::Ref<LootBag> bag);
    void RemoveDungeonLootBags();

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void SaveData(Engine::Shared<SaveDataDTO> save);
    void LoadSaveData(Engine::Shared<SaveDataDTO> save);

    Engine::Asset<Engine::Template> _lootBag;
    std::vector<Engine::Ref<LootBag>> _activeLootBags;

    REFLECTED
};

}
