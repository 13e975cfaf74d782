/*
 * Puts together the items a player may choose from, after a roll of the die or from a set chest.
 * Each offer is built in a DungeonLootOffer of its own, which remembers what is excluded and which
 * equipment types were given, so the order of the searches matters. A search that finds nothing is
 * loosened step by step, and conditions dropped on the way are counted as compromises. Finish
 * comes last: it applies the upgrade, shuffles and hands the items over.
 */
#include "game/dungeons/DungeonLootOffer.h"

#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSeeds.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/KnownItems.h"
#include "game/items/PersistentItem.h"
#include "game/util/CollectionExtensions.h"

#include <algorithm>

namespace World::Dungeons {

using OwnedItem = DungeonLootOffer::OwnedItem;
using Found = std::vector<Engine::Shared<const ::Item>>;
using ::Util::RandomStateScope;

static Engine::Asset<::ItemRepository> Catalogue() { return ::Services::Instance->ItemRepository(); }
static Found Search(const ItemFilter& filter) {
    Found found;
    Catalogue()->GetItems(filter, found);
    return found;
}

// What the player carries or has stored is excluded from the start, each id once.
DungeonLootOffer::DungeonLootOffer() {
    const auto player = ::Character::Player::Current();
    for (const auto* owned : {&player->Inventory, &player->Storage})
        for (const auto& item : *owned)
            if (std::ranges::find(_excluded, item->ItemID) == _excluded.end()) _excluded.push_back(item->ItemID);
}

// For fixed items such as potions: neither the id nor a type is remembered, and an id the
// catalogue doesn't know adds nothing.
void DungeonLootOffer::Add(int itemId) {
    if (const auto item = Catalogue()->GetItem(itemId)) _items.push_back(Engine::MakeShared<PersistentItem>(item));
}

void DungeonLootOffer::Add(const Engine::Shared<const ::Item>& item, bool isOfferedOnce) {
    _items.push_back(Engine::MakeShared<PersistentItem>(item));
    _givenTypes.push_back(item->GetEquipmentType());
    // Items of the highest level aren't excluded, so they can be offered again.
    if (isOfferedOnce && item->ItemLevel < ::Item::MaxItemLevel) _excluded.push_back(item->ID);
}

// --- searching ---

// One step further from the gear that the depth asks for. False at the ends.
static bool Widen(ItemFilter& filter, bool decreasesFirst) {
    const bool canGrow = filter.MaxGearScore<::Item::MaxBaseGearScore, canFall = filter.MinGearScore>::Item::MinBaseGearScore;
    if (!canGrow && !canFall) return false;
    // Moves one end by one point. From 40 to 50 the range becomes 39 to 50 if falling comes first,
    // otherwise 40 to 51. When the preferred end has reached its limit, the other one moves.
    if (canFall && (decreasesFirst || !canGrow)) --filter.MinGearScore;
    else ++filter.MaxGearScore;
    return true;
}

// Changes the caller's filter: after a vain search it stays at its widest, and the compromises in
// FindAndAdd go on from there.
static Found SearchWider(ItemFilter& filter, bool decreasesFirst) {
    // Very deep, nothing is as good as it should be.
    filter.MinGearScore = std::min(filter.MinGearScore, ::Item::MaxBaseGearScore);
    while (true) {
        Found found = Search(filter);
        if (!found.empty() || !Widen(filter, decreasesFirst)) return found;
    }
}

void DungeonLootOffer::FindAndAdd(ItemFilter filter, Rarity rarity, bool decreasesGearScoreFirst) {
    filter.UseRarity = true;
    filter.MinRarity = filter.MaxRarity = rarity;
    if (!filter.UseEquipmentType || filter.EquipmentType == EquipmentType::None) {
        using enum EquipmentType;
        std::vector<EquipmentType> types = {HeadArmor, ChestArmor, HandArmor, HandHeld, LegArmor, FeetArmor, Ring};
        // Types already given are left out, so that an offer is varied. An offer has at most three
        // searched items and there are seven types, so some always remain to draw from.
        std::erase_if(types, [this](EquipmentType type) { return std::ranges::find(_givenTypes, type) != _givenTypes.end(); });
        filter.UseEquipmentType = true;
        filter.EquipmentType = types[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(types.size())))];
    }
    filter.UseExclusions = true;
    filter.Exclusions = _excluded;
    if (filter.MaxItemLevel >= ::Item::MaxItemLevel) {
        // Who has all of the best gear may find it again.
        ItemFilter best = filter;
        best.MinItemLevel = ::Item::MaxItemLevel;
        best.UseExclusions = false;
        const Found found = Search(best);
        const auto isOwned = [this](const auto& item) { return std::ranges::find(_excluded, item->ID) != _excluded.end(); };
        // If each top item that fits is already excluded, the top level is released from the
        // exclusions for this search. Finding no such item at all counts the same way. Lower
        // levels stay excluded.
        if (std::ranges::all_of(found, isOwned))
            std::erase_if(filter.Exclusions, [](int id) {
                const auto item = Catalogue()->GetItem(id);
                return item && item->ItemLevel >= ::Item::MaxItemLevel;
            });
    }
    Found found = SearchWider(filter, decreasesGearScoreFirst);
    // The conditions fall in this order and stay off: first the exclusions, then the equipment
    // type, last the rarity. Each one dropped counts as one compromise, even if the search after
    // it still finds nothing.
    for (bool ItemFilter::* condition : {&ItemFilter::UseExclusions, &ItemFilter::UseEquipmentType, &ItemFilter::UseRarity}) {
        if (!found.empty()) break;
        filter.*condition = false;
        ++_compromises;
        found = Search(filter);
    }
    if (found.empty())
        throw Engine::InvalidOperationError("No loot to offer at depth " + std::to_string(DungeonManager::Instance->CurrentDungeonDepth()));
    Add(ItemExtensions::GroupByItemLevelAndSelectRandomItem(found), true);
}

void DungeonLootOffer::FindSpecial(ItemFilter filter) {
    filter.BypassExclusiveItemTags = true;
    // The special filter is tried as it stands, without the offer's exclusions, so an owned item
    // may come up. Only if nothing fits does the ordinary search for Set rarity take over,
    // lowering the gear score first.
    if (const Found found = Search(filter); !found.empty()) Add(ItemExtensions::GroupByItemLevelAndSelectRandomItem(found), false);
    else FindAndAdd(std::move(filter), Rarity::Set, true);
}

// --- the offers ---

std::vector<OwnedItem> DungeonLootOffer::Finish(int* compromises) {
    // Added to the caller's count, not written over it, so he must set a starting value. Null is
    // allowed.
    if (compromises) *compromises += _compromises;
    TryApplyUpgradedLootPermanentUpgradeToLoot(_items);
    ::Util::ExtensionMethods::ListExtensions::Shuffle(_items);
    // This empties the offer, which can't be used afterwards.
    return std::move(_items);
}

static int RollsShown() {
    const auto& run = DungeonManager::Instance->CurrentRunData;
    return run ? run->DungeonLootRolls : 0;
}

int DungeonLootOffer::RollDie() {
    const auto manager = DungeonManager::Instance;
    // The number of rolls is part of the seed: asking again gives the same die until that count
    // changes.
    const RandomStateScope scope(manager->GetSeedForDepth(manager->CurrentDungeonDepth(), RollsShown() + DungeonSeeds::Die));
    return Engine::Random::Range(1, 21);
}

namespace {
struct Throw {
    // The lowest die that earns this row, and an item that is always included; 0 means none.
    int LowestDie, FixedItem;
    std::vector<Rarity> Rarities;  // the best first
};
}
static const Throw& ThrowOf(int die) {
    using enum Rarity;
    static const Throw Throws[] = {
        {20, 0, {Legendary, Unique, Rare}},
        {19, 0, {Unique, Unique, Rare}},
        {18, 0, {Unique, Rare, Common}},
        {17, 0, {Unique, Common, Common}},
        {16, 0, {Rare, Rare, Common}},
        {15, 0, {Rare, Common, Common}},
        {9, 0, {Common, Common, Common}},
        {5, KnownItems::HealthPotion, {Common, Common}},
        {1, KnownItems::FocusPotion, {Common, Common}},
    };
    if (die < 1 || die > 20) throw Engine::OutOfRangeError("diceRoll", die);
    // The rows go from the highest die down, and the first that fits is taken: a 12 passes 20 to
    // 15 and stops at 9. The last row begins at 1, so after the check above there is always a
    // match.
    return *std::ranges::find_if(Throws, [die](const Throw& each) { return die >= each.LowestDie; });
}

Rarity DungeonLootOffer::BestRarityOf(int die) { return ThrowOf(die).Rarities.front(); }

std::vector<OwnedItem> DungeonLootOffer::ForRoll(int die, int* compromises) {
    const Throw& row = ThrowOf(die);
    const auto manager = DungeonManager::Instance;
    const int depth = manager->CurrentDungeonDepth(), rolls = RollsShown();
    const RandomStateScope scope(manager->GetSeedForDepth(depth, rolls + DungeonSeeds::Roll));
    const ItemFilter filter = manager->GetItemFilterForDungeonRollLoot(depth, rolls);
    DungeonLootOffer offer;
    if (row.FixedItem) offer.Add(row.FixedItem);
    // One item for each rarity, the best first, so it chooses while the fewest types are taken.
    // With the potion, the low rows also come to three items.
    for (const Rarity rarity : row.Rarities) offer.FindAndAdd(filter, rarity, false);
    return offer.Finish(compromises);
}

std::vector<OwnedItem> DungeonLootOffer::ForSetChest(int* compromises) {
    const auto manager = DungeonManager::Instance;
    const int depth = manager->CurrentDungeonDepth(), rolls = manager->CurrentRunData ? manager->CurrentRunData->DungeonSetChestRolls : 0;
    const RandomStateScope scope(manager->GetSeedForDepth(depth, rolls + DungeonSeeds::SetRoll));
    DungeonLootOffer offer;
    offer.FindSpecial(manager->GetItemFilterForSetChestSetItem(depth, rolls));
    ItemFilter talismans = manager->GetItemFilterForSetChestTalisman(depth, rolls);
    // Fixing the type matters for the fallback, which would otherwise draw some other equipment
    // type and not a talisman.
    talismans.UseEquipmentType = true;
    talismans.EquipmentType = EquipmentType::Talisman;
    offer.FindSpecial(std::move(talismans));
    offer.FindAndAdd(manager->GetItemFilterForDungeonRollLoot(depth, rolls), Rarity::Mythic, false);
    return offer.Finish(compromises);
}

void DungeonLootOffer::TryApplyUpgradedLootPermanentUpgradeToLoot(std::vector<OwnedItem>& loot) {
    static constexpr int FirstDepth = 51, DepthsToHighest = 49;
    const auto manager = DungeonManager::Instance;
    const int depth = manager->CurrentDungeonDepth();
    // Above depth 51, or without the upgrade bought, the loot stays as it is.
    if (depth < FirstDepth || manager->GetDungeonPermanentUpgradeLevel(DungeonPermanentUpgrade::UpgradedLoot) == 0) return;
    // Depth 51 gives 0 and so level 1; depth 75 gives 24 / 49, about 0.49, and level 5; depth 100
    // gives 1 and level 10. The clamp keeps deeper loot at 10.
    const float progress = std::clamp(static_cast<float>(depth - FirstDepth) / DepthsToHighest, 0.0f, 1.0f);
    for (const auto& item : loot)
        if (item->item->ItemType == ItemType::Equipment) item->SetItemUpgradeLevel(static_cast<int>(progress * 9 + 1));
}

}
