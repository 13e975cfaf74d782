/*
 * Decides whether a single item fits a designer's filter. Check runs the switched-on tests one
 * after another and stops at the first that fails, so the tests combine as a logical and. Text
 * tests go through Matches and number ranges through IsWithin. A filter with no switch on still
 * turns away exclusive items, quest rewards and relics. ItemRepository::GetItems runs Check on
 * each definition it holds.
 */
#include "game/items/ItemFilter.h"

#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "game/items/Item.h"
#include "game/items/ItemSet.h"
#include "game/world/scripting/Condition.h"

#include <algorithm>

REFLECT(ItemFilter)
    FIELD(UseItemId)
    FIELD(ItemId)
    FIELD(UseName)
    FIELD(Name)
    FIELD(CaseSensitiveName)
    FIELD(ExactName)
    FIELD(UseDescription)
    FIELD(Description)
    FIELD(CaseSensitiveDescription)
    FIELD(ExactDescription)
    FIELD(UseItemSet)
    FIELD(ItemSet)
    FIELD(UseSetName)
    FIELD(SetName)
    FIELD(CaseSensitiveSetName)
    FIELD(ExactSetName)
    FIELD(UseItemTags)
    FIELD(ItemTags)
    FIELD(UseExcludeItemTags)
    FIELD(ExcludeItemTags)
    FIELD(BypassExclusiveItemTags)
    FIELD(UseItemType)
    FIELD(ItemType)
    FIELD(UseEquipmentType)
    FIELD(EquipmentType)
    FIELD(UseEquipmentTypesList)
    FIELD(EquipmentTypes)
    FIELD(UseHandHeldType)
    FIELD(HandHeldType)
    FIELD(UseRarity)
    FIELD(MinRarity)
    FIELD(MaxRarity)
    FIELD(UseItemLevel)
    FIELD(MinItemLevel)
    FIELD(MaxItemLevel)
    FIELD(UseGearScore)
    FIELD(MinGearScore)
    FIELD(MaxGearScore)
    FIELD(UsePrice)
    FIELD(MinPrice)
    FIELD(MaxPrice)
    FIELD(UseSellPrice)
    FIELD(UseExclusions)
    FIELD(Exclusions)
END
REFLECT(ConditionalItemFilter)
    FIELD(_condition)
    FIELD(ItemFilter)
END

static bool Matches(const std::string& text, const std::string& wanted, bool isCaseSensitive, bool isExact) {
    // The invariant culture keeps the result the same in whatever language the game runs. Without
    // case sensitivity both texts are lowered and the function calls itself once with true, so
    // "Iron Sword" contains "iron" but is not an exact match for it.
    const auto& culture = Engine::Culture::Invariant();
    if (!isCaseSensitive) return Matches(culture.ToLower(text), culture.ToLower(wanted), true, isExact);
    return isExact ? text == wanted : text.find(wanted) != std::string::npos;
}

// Both ends belong to the range: 5 to 10 admits 5 and 10. If least is above most, nothing passes.
static bool IsWithin(int value, int least, int most) { return value >= least && value <= most; }

bool ItemFilter::Check(const Item& item) const {
    using ItemTagExtensions::HasAnyFlag;
    if (UseItemId && item.ID != ItemId) return false;
    if (UseName && !Matches(item.Name, Name, CaseSensitiveName, ExactName)) return false;
    if (UseDescription && !Matches(item.Description, Description, CaseSensitiveDescription, ExactDescription)) return false;
    if (UseItemSet && item.ItemSet != ItemSet) return false;
    // An item without a set fails here, and the null test must come first because the name is read
    // through the set.
    if (UseSetName && (!item.ItemSet || !Matches(item.ItemSet->SetName(), SetName, CaseSensitiveSetName, ExactSetName))) return false;
    // One shared flag is enough: a filter for Shop and Drop (1 | 2) takes an item tagged Drop
    // alone.
    if (UseItemTags && !HasAnyFlag(item.ItemTags, ItemTags)) return false;
    if (UseExcludeItemTags && HasAnyFlag(item.ItemTags, ExcludeItemTags)) return false;
    // Searching by id, name or description lifts the restrictions below, as does the bypass
    // switch.
    if (!UseItemId && !UseName && !UseDescription && !BypassExclusiveItemTags) {
        const auto isAskedFor = [this](ItemTag tag) { return UseItemTags && HasAnyFlag(ItemTags, tag); };
        // Each restricted tag is judged by itself. An item that is both Exclusive and QuestReward
        // needs a filter that asks for both; with Exclusive alone it fails on the next line.
        if (HasAnyFlag(item.ItemTags, ItemTag::Exclusive) && !isAskedFor(ItemTag::Exclusive)) return false;
        if (HasAnyFlag(item.ItemTags, ItemTag::QuestReward) && !isAskedFor(ItemTag::QuestReward)) return false;
        // The tag or the type makes a relic. Only the Relic tag in ItemTags counts as asking for
        // it, so choosing ItemType Relic does not lift this test.
        const bool isRelic = HasAnyFlag(item.ItemTags, ItemTag::Relic) || item.ItemType == ::ItemType::Relic;
        if (isRelic && !isAskedFor(ItemTag::Relic)) return false;
    }
    const bool isEquipment = item.ItemType == ::ItemType::Equipment;
    if (UseItemType && item.ItemType != ItemType) return false;
    if (UseEquipmentType && !(isEquipment && item.GetEquipmentType() == EquipmentType)) return false;
    // With the switch on and an empty list nothing passes.
    if (UseEquipmentTypesList &&
        !(isEquipment && std::find(EquipmentTypes.begin(), EquipmentTypes.end(), item.GetEquipmentType()) != EquipmentTypes.end()))
        return false;
    if (UseHandHeldType && !(isEquipment && item.GetHandHeldType() == HandHeldType)) return false;
    // A bound of None becomes -1 whatever number the enum gives it, while the item's own rarity is
    // compared by its plain number.
    const auto bound = [](Rarity rarity) { return rarity == Rarity::None ? -1 : static_cast<int>(rarity); };
    if (UseRarity && !IsWithin(static_cast<int>(item.Rarity), bound(MinRarity), bound(MaxRarity))) return false;
    if (UseItemLevel && !IsWithin(item.ItemLevel, MinItemLevel, MaxItemLevel)) return false;
    if (UseGearScore && !IsWithin(item.BaseGearScore(), MinGearScore, MaxGearScore)) return false;
    // UseSellPrice only chooses which price is compared; without UsePrice it has no effect.
    if (UsePrice && !IsWithin(UseSellPrice ? item.GetSellPrice() : item.GetPrice(), MinPrice, MaxPrice)) return false;
    return !UseExclusions || std::find(Exclusions.begin(), Exclusions.end(), item.ID) == Exclusions.end();
}
