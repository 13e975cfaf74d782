#pragma once
#include "engine/object/Shared.h"
#include "game/character/Character.h"
#include "game/character/CharacterAppearanceData.h"

#include <vector>

class PersistentItem;

namespace Character {

// The character that the player controls, with all that belongs to him.
class Player : public Character {
public:
    std::vector<Engine::Shared<PersistentItem>> Inventory;
    std::vector<Engine::Shared<PersistentItem>> Storage;
    // Item ids in the order of their discovery.
    std::vector<int> DiscoveredSetItems;
    // Over the character's whole life.
    int TotalShardsSpent = 0, TotalBloodstonesSpent = 0, TotalEssenceSpent = 0;

    // What a new character looks like when nobody chose.
    ::Character::CharacterAppearanceData _defaultCharacterAppearance;

    bool HasItemInInventory(int itemId) const;
    bool HasItemInStorage(int itemId) const;

    // The one of the world, or the one of the dungeons while he is there; none outside the world.
    static Engine::Ref<Player> Current();

    REFLECTED
};

}
