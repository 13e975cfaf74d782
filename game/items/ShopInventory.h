#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"
#include "game/items/ItemFilter.h"

#include <vector>

class ItemRepository;
class PersistentItem;
namespace Engine {
class DateTime;
class SoundEvent;
}

// A merchant's wares: one item for each filter, drawn anew every day and the same all day. What was bought is gone until the
// shop restocks. The asset's name identifies the shop in saves.
class ShopInventory : public Engine::AssetObject {
public:
    // Sells, for essence, every set item that the player has discovered but doesn't hold.
    bool IsDungeonSetItemShop() const { return Name() == "DungeonSetItemShop"; }

    // What the player finds there now, the cheapest first.
    std::vector<Engine::Shared<PersistentItem>> LoadInventory() const;
    // What the merchant puts out on a day, before anybody buys. The game's random numbers go on as if nobody had asked.
    std::vector<Engine::Shared<PersistentItem>> WaresOf(const Engine::DateTime& day, const ItemRepository& repository) const;
    // Adds one item that passes; false when none does. Draws once.
    static bool AddItemForFilter(
        const ItemFilter& filter, const ItemRepository& repository, std::vector<Engine::Shared<PersistentItem>>& stock);
    void Restock() const;

    const Engine::LocalizedString& ShopNameLocalizedString() const { return _shopNameLocalizedString; }
    const std::vector<ItemFilter>& ItemFilters() const { return _itemFilters; }
    const std::vector<ConditionalItemFilter>& ConditionalItemFilters() const { return _conditionalItemFilters; }
    bool StockDoesNotDeplete() const { return _stockDoesNotDeplete; }
    const Engine::Asset<Engine::SoundEvent>& OverrideBuySound() const { return _overrideBuySound; }
    const Engine::Asset<Engine::SoundEvent>& OverrideSellSound() const { return _overrideSellSound; }

private:
    Engine::LocalizedString _shopNameLocalizedString;
    int _seed = 0;
    std::vector<ItemFilter> _itemFilters;
    std::vector<ConditionalItemFilter> _conditionalItemFilters;
    bool _stockDoesNotDeplete = false;
    Engine::Asset<Engine::SoundEvent> _overrideBuySound, _overrideSellSound;

    REFLECTED
};
