/*
 * Registers the members of LootBagSaveData with the engine's reflection, in the order the struct
 * declares them.
 */
#include "game/world/objects/LootBagSaveData.h"

#include "engine/object/Reflect.h"
#include "game/items/PersistentItem.h"

REFLECT(World::LootBags::LootBagSaveData)
    FIELD(Gold)
    FIELD(Shards)
    FIELD(Bloodstones)
    FIELD(Essence)
    FIELD(Loot)
    FIELD(Lifetime)
    FIELD(Position)
    FIELD(PremiumChestType)
END
