#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "game/items/TypeTables.h"

#include <string>
#include <vector>

class Item;
class ItemSet;
namespace World::ConditionalEvents {
class Condition;
}

// A designer's description of a family of items: what a shop sells, a chest holds, an enemy drops. Each switch turns on the
// test of the fields behind it. Exclusive items, quest rewards and relics only pass when the filter asks for their tag, or
// names the very item.
struct ItemFilter {
    bool UseItemId = false;
    int ItemId = 0;
    bool UseName = false;
    std::string Name;
    bool CaseSensitiveName = false, ExactName = false;
    bool UseDescription = false;
    std::string Description;
    bool CaseSensitiveDescription = false, ExactDescription = false;
    bool UseItemSet = false;
    Engine::Asset<::ItemSet> ItemSet;
    bool UseSetName = false;
    std::string SetName;
    bool CaseSensitiveSetName = false, ExactSetName = false;
    bool UseItemTags = false;
    ItemTag ItemTags = ItemTag::None;
    bool UseExcludeItemTags = false;
    ItemTag ExcludeItemTags = ItemTag::None;
    bool BypassExclusiveItemTags = false;
    bool UseItemType = false;
    ::ItemType ItemType = ::ItemType::None;
    bool UseEquipmentType = false;
    ::EquipmentType EquipmentType = ::EquipmentType::None;
    bool UseEquipmentTypesList = false;
    std::vector<::EquipmentType> EquipmentTypes;
    bool UseHandHeldType = false;
    ::HandHeldType HandHeldType = ::HandHeldType::None;
    bool UseRarity = false;
    Rarity MinRarity = Rarity::None, MaxRarity = Rarity::None;
    bool UseItemLevel = false;
    int MinItemLevel = 0, MaxItemLevel = 0;
    bool UseGearScore = false;
    int MinGearScore = 0, MaxGearScore = 0;
    bool UsePrice = false;
    int MinPrice = 0, MaxPrice = 0;
    bool UseSellPrice = false;
    bool UseExclusions = false;
    std::vector<int> Exclusions;

    bool Check(const Item& item) const;
};

// A filter that counts only while its condition is met.
class ConditionalItemFilter {
public:
    ::ItemFilter ItemFilter;
    const Engine::Shared<::World::ConditionalEvents::Condition>& Condition() const { return _condition; }

private:
    Engine::Shared<::World::ConditionalEvents::Condition> _condition;

    REFLECTED
};
