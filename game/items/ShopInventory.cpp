/*
 * Fills a shop by drawing one item for each filter from a seeded random run, then takes out what
 * was bought. LoadInventory decides the path: the set item shop lists discovered pieces, any other
 * shop gets the day's wares from WaresOf. Purchases aren't kept here but in the dungeon run or the
 * save, under the shop's name, and Restock clears those in the save.
 */
#include "game/items/ShopInventory.h"

#include "engine/object/DateTime.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/sound/SoundEvent.h"
#include "game/character/Player.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSet.h"
#include "game/items/PersistentItem.h"
#include "game/world/scripting/Condition.h"

#include <algorithm>

REFLECT(ShopInventory, Engine::AssetObject)
    FIELD(_shopNameLocalizedString)
    FIELD(_seed)
    FIELD(_itemFilters)
    FIELD(_conditionalItemFilters)
    FIELD(_stockDoesNotDeplete)
    FIELD(_overrideBuySound)
    FIELD(_overrideSellSound)
END

using Stock = std::vector<Engine::Shared<PersistentItem>>;

namespace {

template <class Key>
void SortBy(Stock& stock, Key key) {
    // Stable, so pieces with equal keys keep the order in which they were added.
    std::stable_sort(stock.begin(), stock.end(), [&](const auto& a, const auto& b) { return key(*a) < key(*b); });
}

Stock DiscoveredSetItems() {
    Stock stock;
    const auto player = Services::Instance->CurrentPlayer;
    for (const int id : player->DiscoveredSetItems) {
        if (player->HasItemInInventory(id) || player->HasItemInStorage(id)) continue;
        // An id of another version may have no definition here, and would be free.
        if (const auto item = Services::Instance->ItemRepository()->GetItem(id)) stock.push_back(Engine::MakeShared<PersistentItem>(item));
    }
    // Pieces of equal price are grouped by set name, then by equipment type.
    SortBy(stock, [](const PersistentItem& item) {
        return std::tuple(item.GetEssencePrice(), item.item->ItemSet ? item.item->ItemSet->SetName() : "", item.item->GetEquipmentType());
    });
    return stock;
}

std::vector<int> BoughtItems(const std::string& shop) {
    using ::World::Dungeons::DungeonManager;
    // A dungeon run has its own list of purchases. Outside, a game without a save counts as
    // nothing bought.
    if (DungeonManager::IsInDungeon()) return DungeonManager::GetBoughtItems(shop);
    const auto saveManager = Core::SaveManager::Instance;
    return saveManager && saveManager->SaveDataDTO ? saveManager->SaveDataDTO->shopBoughtInventories->Get(shop) : std::vector<int>();
}

}

Stock ShopInventory::LoadInventory() const {
    if (IsDungeonSetItemShop()) return DiscoveredSetItems();
    Stock stock = WaresOf(Engine::DateTime::Today(), *Services::Instance->ItemRepository());
    if (_stockDoesNotDeplete) return stock;
    // Each purchase takes out one piece: wares 34, 34 and 35 with 34 bought once leave 34 and 35.
    for (const int id : BoughtItems(Name())) {
        const auto bought = std::find_if(stock.begin(), stock.end(), [id](const auto& item) { return item->ItemID == id; });
        if (bought != stock.end()) stock.erase(bought);
    }
    return stock;
}

Stock ShopInventory::WaresOf(const Engine::DateTime& day, const ItemRepository& repository) const {
    // Added as unsigned numbers, where an overflow wraps and is well defined. Each filter with a
    // match uses up a draw, so changing the order of the filters changes the wares.
    const ::Util::RandomStateScope scope(static_cast<int>(static_cast<std::uint32_t>(_seed) + static_cast<std::uint32_t>(day.Ticks())));
    Stock stock;
    for (const ItemFilter& filter : _itemFilters) AddItemForFilter(filter, repository, stock);
    // These draw after the plain filters, so a condition that changes during the day leaves the
    // plain draws as they were.
    for (const ConditionalItemFilter& filter : _conditionalItemFilters)
        if (filter.Condition()->IsConditionMet()) AddItemForFilter(filter.ItemFilter, repository, stock);
    SortBy(stock, [](const PersistentItem& item) { return std::tuple(item.GetPrice(), item.item->GetEquipmentType(), item.ItemID); });
    return stock;
}

bool ShopInventory::AddItemForFilter(const ItemFilter& filter, const ItemRepository& repository, Stock& stock) {
    std::vector<Engine::Shared<const Item>> all, fresh;
    repository.GetItems(filter, all);
    if (all.empty()) return false;
    // Items not yet in the stock come first. When every match is there already, one of them is
    // added a second time.
    std::copy_if(all.begin(), all.end(), std::back_inserter(fresh),
        [&](const auto& item) { return std::none_of(stock.begin(), stock.end(), [&](const auto& owned) { return owned->item == item; }); });
    const auto& choices = fresh.empty() ? all : fresh;
    const int index = Engine::Random::Range(0, static_cast<int>(choices.size()));
    stock.push_back(Engine::MakeShared<PersistentItem>(choices[static_cast<std::size_t>(index)]));
    return true;
}

void ShopInventory::Restock() const {
    const auto saveManager = Core::SaveManager::Instance;
    // Purchases noted by a dungeon run are untouched.
    if (saveManager && saveManager->SaveDataDTO) saveManager->SaveDataDTO->shopBoughtInventories->Remove(Name());
}
