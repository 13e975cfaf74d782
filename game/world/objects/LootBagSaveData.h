/*
 * Plain record that LootBag::GetSaveData fills and LootBagManager::LoadSaveData checks and turns
 * back into a bag on the ground.
 */
#pragma once
#include "game/core/save/SaveContainers.h"
#include "engine/object/Vector.h"
#include "game/world/objects/PremiumChestType.h"

class PersistentItem;
namespace World::LootBags {

// A loot bag that lies in the world.
struct LootBagSaveData {
    int Gold = 0, Shards = 0, Bloodstones = 0, Essence = 0;
    SaveList<Engine::Shared<PersistentItem>> Loot;
    float Lifetime = 0;
    Engine::Vector2 Position;
    ::World::PremiumChestType PremiumChestType{};
};

}
