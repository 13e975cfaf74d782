#pragma once
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "game/items/ItemFilter.h"

#include <optional>
#include <vector>

namespace World::ConditionalEvents {
class Condition;
}

namespace Character {

enum class NpcID;

// What a dungeon room, an ambush or a hunt changes about somebody it places. What is empty stays as his template has it.
struct NpcOverrideData {
    std::optional<::Character::NpcID> NpcID;
    std::optional<bool> ShouldSaveNpcData;
    std::optional<std::vector<int>> GuaranteedLoot;
    std::optional<std::vector<ItemFilter>> GuaranteedRandomLoot;
    std::optional<float> HealthMultiplier, DamageMultiplier;
    std::optional<int> GoldDrop, ShardsDrop, BloodstoneDrop, ExperienceDrop;

    // Only of enemies.
    std::optional<bool> ShouldSaveEnemyData, Respawnable;
    std::optional<Engine::Shared<::World::ConditionalEvents::Condition>> SpawnCondition;
    std::optional<bool> DoSpawnCutscene;
    std::optional<float> AggroRadius;
};

}
