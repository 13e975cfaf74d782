/*
 * Gathers the item definitions from the separate lists and answers lookups by id, name, filter or
 * look. OnRead runs after the fields are read and fills the two maps that the lookups by id and by
 * look depend on. Lookups by name and by filter walk the merged list instead, so its order decides
 * what they return.
 */
#include "game/items/ItemRepository.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/items/Item.h"
#include "game/items/ItemFilter.h"
#include "game/items/ItemVisuals.h"

REFLECT(ItemList, Engine::AssetObject)
    FIELD(items)
END
REFLECT(ItemRepository, Engine::AssetObject)
    FIELD(_lists)
    FIELD(items)
    FIELD(_abyssalResonanceWeaponParticles)
    FIELD(_prismaticPotionParticles)
    AFTER_READING(OnRead)
END

void ItemRepository::OnRead() {
    // Merging comes first, because the maps and the transmog count are built from the full list.
    // The repository's own items stand before those of the lists.
    for (const auto& list : _lists) items.insert(items.end(), list->items.begin(), list->items.end());
    for (const auto& item : items) {
        // emplace leaves an existing key alone, so of two items with one id the earlier stays. The
        // same holds for two relics with one look.
        _byId.emplace(item->ID, item);
        if (item->ItemType == ItemType::Relic) _relicsByLook.emplace(item->ItemVisuals.Get(), item);
    }
    UpdateTotalTransmogCount();
}

Engine::Shared<const Item> ItemRepository::GetItem(int id) const {
    const auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : found->second;
}

// Compares the internal Name, case included, item by item. Prefer the id where lookups are
// frequent.
Engine::Shared<const Item> ItemRepository::GetItem(const std::string& name) const {
    for (const auto& item : items)
        if (item->Name == name) return item;
    return {};
}

// Appends without clearing, so what the caller already has in the vector stays.
void ItemRepository::GetItems(const ItemFilter& filter, std::vector<Engine::Shared<const Item>>& found) const {
    for (const auto& item : items)
        if (filter.Check(*item)) found.emplace_back(item);
}

Engine::Shared<const Item> ItemRepository::GetTransmogRelicForItemVisuals(const Engine::Asset<ItemVisuals>& visuals) const {
    const auto found = _relicsByLook.find(visuals.Get());
    return found == _relicsByLook.end() ? nullptr : found->second;
}

void ItemRepository::UpdateTotalTransmogCount() {
    _totalTransmogCount = 0;
    // The condition adds 1 or 0: an item counts only if it is of type Relic and also carries the
    // Transmog tag.
    for (const auto& item : items)
        _totalTransmogCount += item->ItemType == ItemType::Relic && ItemTagExtensions::HasAnyFlag(item->ItemTags, ItemTag::Transmog);
}

// Draws a level first, then an item of that level. With levels 5, 5, 5 and 9, the single level 9
// item comes up half the time and each level 5 item one time in six. An empty list throws.
Engine::Shared<const Item> ItemExtensions::GroupByItemLevelAndSelectRandomItem(const std::vector<Engine::Shared<const Item>>& items) {
    if (items.empty()) throw Engine::OutOfRangeError("items", "an empty list");
    std::vector<std::vector<Engine::Shared<const Item>>> groups;
    for (const auto& item : items) {
        auto group =
            std::find_if(groups.begin(), groups.end(), [&](const auto& each) { return each.front()->ItemLevel == item->ItemLevel; });
        // A new group gets its first item on the next line, which is why front() in the search
        // above never meets an empty group.
        if (group == groups.end()) group = groups.emplace(groups.end());
        group->push_back(item);
    }
    const auto& group = groups[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(groups.size())))];
    return group[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(group.size())))];
}
