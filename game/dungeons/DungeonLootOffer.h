#pragma once
#include "engine/object/Shared.h"
#include "game/items/ItemFilter.h"

#include <vector>

class Item;
class PersistentItem;
enum class Rarity;

namespace World::Dungeons {

// Three things from which the player of a run chooses one. The same run offers the same at the same depth.
class DungeonLootOffer {
public:
    using OwnedItem = Engine::Shared<PersistentItem>;

    // The die of a room's end, 1 to 20, and what it brings. `compromises` counts the conditions that had to go before anything was found.
    static int RollDie();
    // The best thing that it brings.
    static Rarity BestRarityOf(int die);
    static std::vector<OwnedItem> ForRoll(int die, int* compromises = nullptr);
    // A piece of a set, a talisman, and something mythic.
    static std::vector<OwnedItem> ForSetChest(int* compromises = nullptr);
    // Deep in a run, gear is better for who has bought that.
    static void TryApplyUpgradedLootPermanentUpgradeToLoot(std::vector<OwnedItem>& loot);

private:
    DungeonLootOffer();
    void Add(int itemId);
    void Add(const Engine::Shared<const Item>& item, bool isOfferedOnce);
    // Widens the search until something is found.
    void FindAndAdd(ItemFilter filter, Rarity rarity, bool decreasesGearScoreFirst);
    void FindSpecial(ItemFilter filter);
    std::vector<OwnedItem> Finish(int* compromises);

    std::vector<OwnedItem> _items;
    std::vector<EquipmentType> _givenTypes;
    std::vector<int> _excluded;  // what he has already
    int _compromises = 0;
};

}
