#pragma once
#include "game/items/ItemFilter.h"
#include "game/world/objects/ChestType.h"

#include <vector>

namespace World::Dungeons {

class DungeonBiome;
class DungeonEnemyPool;

// How an amount between two others is found: by chance, or along the depths that its row covers.
enum class RangeType { Random = 0, Linear, LinearUnclamped };
namespace RangeTypeExtensions {
int GetValue(RangeType rangeType, int min, int max, float t);
float GetValue(RangeType rangeType, float min, float max, float t);
}

struct ResourceDropData {
    float PercentChance = 0;  // that there is anything; 1 is always
    int Min = 0, Max = 0;
    ::World::Dungeons::RangeType RangeType{};

    int GetValue(float t) const;
};

// A row of the tables that say what waits at a depth. The last row of a table also serves all that lies deeper.
struct DungeonDepthData {
    int MinDepth = 0, MaxDepth = 0;
    // 0 at the first depth, 1 at the last, more below it.
    float GetInterpolationValue(int depth) const;
};

namespace DungeonDepthDataExtensions {
template <class Row>
const Row* GetDataForDepth(const std::vector<Row>& rows, int depth) {
    for (const Row& row : rows)
        if (row.MinDepth <= depth && depth <= row.MaxDepth) return &row;
    return rows.empty() ? nullptr : &rows.back();
}
}

struct DungeonDepthBiomeData : DungeonDepthData {
    std::vector<Engine::Asset<DungeonBiome>> DungeonBiomes;
};
struct DungeonDepthEnemyData : DungeonDepthData {
    std::vector<Engine::Asset<DungeonEnemyPool>> EnemyPools;
};
struct DungeonDepthScalingData : DungeonDepthData {
    float MinHealthScale = 1, MaxHealthScale = 1, MinDamageScale = 1, MaxDamageScale = 1;
};
struct DungeonDepthEnemyResourceDropData : DungeonDepthData {
    ResourceDropData _normalEnemyDropData, _eliteEnemyDropData, _bossEnemyDropData;
};
struct ChestTypeChestData {
    ::World::ChestType ChestType{};
    int MaxChests = 0;  // of this kind in one room
    ResourceDropData ChestData;
};
struct DungeonDepthChestData : DungeonDepthData {
    int MaxChests = 0;
    std::vector<ChestTypeChestData> _chestData;
};
struct DungeonDepthClearRewardData : DungeonDepthData {
    float MinSetChance = 0, MaxSetChance = 0;
    ::World::Dungeons::RangeType RangeType{};
};
struct DungeonDepthRollLootData : DungeonDepthData {
    int MinGearScoreMin = 0, MinGearScoreMax = 0, MaxGearScoreMin = 0, MaxGearScoreMax = 0;
    ::World::Dungeons::RangeType RangeType{};
};
struct DungeonDepthSetRollLootData : DungeonDepthData {
    std::vector<ItemFilter> SetItemFilters, TalismanItemFilters;
};
struct DungeonDepthWeaponChestData : DungeonDepthData {
    DungeonDepthWeaponChestData();
    ::ItemFilter ItemFilter;
};
struct DungeonDepthEssenceReward : DungeonDepthData {
    int MinEssence = 0, MaxEssence = 0;
    ::World::Dungeons::RangeType RangeType{};
};

}
