/*
 * Does the arithmetic behind the depth tables and names their fields for reflection. A row turns a
 * depth into a position t between its first and last depth, and the range type turns t into an
 * amount between two limits, or ignores it and draws by chance. Resource drops roll first whether
 * there is anything at all.
 */
#include "game/dungeons/DungeonDepthData.h"

#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/core/HelperMethods.h"
#include "game/dungeons/DungeonBiome.h"
#include "game/dungeons/DungeonEnemyPool.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

// The fields that all rows inherit from DungeonDepthData, listed again in each row's reflection.
#define DEPTHS      \
    FIELD(MinDepth) \
    FIELD(MaxDepth)

REFLECT_ENUM(World::Dungeons::RangeType, Random, Linear, LinearUnclamped)
REFLECT(World::Dungeons::ResourceDropData)
    FIELD(PercentChance)
    FIELD(Min)
    FIELD(Max)
    FIELD(RangeType)
END
REFLECT(World::Dungeons::DungeonDepthBiomeData)
    DEPTHS
    FIELD(DungeonBiomes)
END
REFLECT(World::Dungeons::DungeonDepthEnemyData)
    DEPTHS
    FIELD(EnemyPools)
END
REFLECT(World::Dungeons::DungeonDepthScalingData)
    DEPTHS
    FIELD(MinHealthScale)
    FIELD(MaxHealthScale)
    FIELD(MinDamageScale)
    FIELD(MaxDamageScale)
END
REFLECT(World::Dungeons::DungeonDepthEnemyResourceDropData)
    DEPTHS
    FIELD(_normalEnemyDropData)
    FIELD(_eliteEnemyDropData)
    FIELD(_bossEnemyDropData)
END
REFLECT(World::Dungeons::ChestTypeChestData)
    FIELD(ChestType)
    FIELD(MaxChests)
    FIELD(ChestData)
END
REFLECT(World::Dungeons::DungeonDepthChestData)
    DEPTHS
    FIELD(MaxChests)
    FIELD(_chestData)
END
REFLECT(World::Dungeons::DungeonDepthClearRewardData)
    DEPTHS
    FIELD(MinSetChance)
    FIELD(MaxSetChance)
    FIELD(RangeType)
END
REFLECT(World::Dungeons::DungeonDepthRollLootData)
    DEPTHS
    FIELD(MinGearScoreMin)
    FIELD(MinGearScoreMax)
    FIELD(MaxGearScoreMin)
    FIELD(MaxGearScoreMax)
    FIELD(RangeType)
END
REFLECT(World::Dungeons::DungeonDepthSetRollLootData)
    DEPTHS
    FIELD(SetItemFilters)
    FIELD(TalismanItemFilters)
END
REFLECT(World::Dungeons::DungeonDepthWeaponChestData)
    DEPTHS
    FIELD(ItemFilter)
END
REFLECT(World::Dungeons::DungeonDepthEssenceReward)
    DEPTHS
    FIELD(MinEssence)
    FIELD(MaxEssence)
    FIELD(RangeType)
END

namespace World::Dungeons {

using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

int RangeTypeExtensions::GetValue(RangeType rangeType, int min, int max, float t) {
    // The upper bound is exclusive for whole numbers, hence the + 1: 2 to 4 can give 2, 3 or 4.
    if (rangeType == RangeType::Random) return Engine::Random::Range(min, max + 1);
    // Rounded only at the end: 10 to 20 at t = 0.26 is 12.6 and gives 13.
    return RoundToInt(GetValue(rangeType, static_cast<float>(min), static_cast<float>(max), t));
}

float RangeTypeExtensions::GetValue(RangeType rangeType, float min, float max, float t) {
    switch (rangeType) {
        case RangeType::Random: return Engine::Random::Range(min, max);
        // Stops at the limits: 10 to 20 at t = 1.5 gives 20, where the unclamped case below gives
        // 25.
        case RangeType::Linear: return min + (max - min) * std::clamp(t, 0.0f, 1.0f);
        case RangeType::LinearUnclamped: return min + (max - min) * t;
    }
    // Reached only by a value outside the enum.
    throw Engine::OutOfRangeError("rangeType", static_cast<long long>(rangeType));
}

int ResourceDropData::GetValue(float t) const {
    // A failed roll gives 0 even if Min is higher.
    return ::Util::HelperMethods::RollChance(PercentChance) ? RangeTypeExtensions::GetValue(RangeType, Min, Max, t) : 0;
}

float DungeonDepthData::GetInterpolationValue(int depth) const {
    // A row of one depth would divide by zero, so it gives 0. For depths 5 to 9, depth 7 gives 2 /
    // 4 = 0.5 and depth 11 gives 1.5, which happens when the last row serves deeper levels.
    return MinDepth == MaxDepth ? 0 : static_cast<float>(depth - MinDepth) / static_cast<float>(MaxDepth - MinDepth);
}

DungeonDepthWeaponChestData::DungeonDepthWeaponChestData() {
    // Rarity is filtered as well, but which one is not chosen here.
    ItemFilter.UseItemType = ItemFilter.UseEquipmentType = ItemFilter.UseRarity = true;
    ItemFilter.ItemType = ItemType::Equipment;
    ItemFilter.EquipmentType = EquipmentType::HandHeld;
}

}
