#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <string>
#include <unordered_map>
#include <vector>

class Item;
class ItemVisuals;
struct ItemFilter;
namespace Engine {
class Template;
}

// Items that belong together, a file of content/items.
class ItemList : public Engine::AssetObject {
public:
    std::vector<Engine::Shared<Item>> items;
};

// All item definitions of the game, list by list. The services hub of the world holds the one repository.
class ItemRepository : public Engine::AssetObject {
public:
    // The first definition of that id or exact name; none when there is none.
    Engine::Shared<const Item> GetItem(int id) const;
    Engine::Shared<const Item> GetItem(const std::string& name) const;
    // Adds all that pass, in the repository's order.
    void GetItems(const ItemFilter& filter, std::vector<Engine::Shared<const Item>>& items) const;
    const std::vector<Engine::Shared<Item>>& Items() const { return items; }
    Engine::Shared<const Item> GetTransmogRelicForItemVisuals(const Engine::Asset<ItemVisuals>& visuals) const;

    // How many looks there are to discover.
    int TotalTransmogCount() const { return _totalTransmogCount; }
    void UpdateTotalTransmogCount();

    const Engine::Asset<Engine::Template>& AbyssalResonanceWeaponParticles() const { return _abyssalResonanceWeaponParticles; }
    const Engine::Asset<Engine::Template>& PrismaticPotionParticles() const { return _prismaticPotionParticles; }

private:
    void OnRead();

    std::vector<Engine::Asset<ItemList>> _lists;
    std::vector<Engine::Shared<Item>> items;
    // All belongings of a character ask for them when he is loaded.
    std::unordered_map<int, Engine::Shared<Item>> _byId;
    std::unordered_map<const ItemVisuals*, Engine::Shared<Item>> _relicsByLook;
    Engine::Asset<Engine::Template> _abyssalResonanceWeaponParticles, _prismaticPotionParticles;
    int _totalTransmogCount = 0;

    REFLECTED
};

namespace ItemExtensions {
// Every item level in the list is equally likely, however many items it has. Two draws from the game's random numbers.
Engine::Shared<const Item> GroupByItemLevelAndSelectRandomItem(const std::vector<Engine::Shared<const Item>>& items);
}
