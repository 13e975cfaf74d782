/*
 * Holds the numbers that shape dungeon runs as plain public data: tables of rows, lists of depths
 * and item ids, room rules and sounds. Nothing is computed or checked here, so whoever reads a
 * table has to cope with an empty one.
 */
#pragma once
#include "engine/object/Asset.h"
#include "game/dungeons/DungeonDepthData.h"

namespace Engine {
class MixerSnapshot;
class SoundEvent;
}

namespace World::Dungeons {

// All tables of the dungeons, content/dungeons/tables.yaml.
class DungeonManagerData : public Engine::AssetObject {
public:
    // The member has the name of its own row type, and inside the class that name would then mean
    // the member. The full path from the global namespace keeps the type reachable.
    std::vector<::World::Dungeons::DungeonDepthBiomeData> DungeonDepthBiomeData;
    std::vector<::World::Dungeons::DungeonDepthEnemyData> DungeonDepthEnemyData;
    std::vector<::World::Dungeons::DungeonDepthScalingData> DungeonDepthScalingData;
    std::vector<DungeonDepthEnemyResourceDropData> DungeonDepthXpDropData, DungeonDepthGoldDropData, DungeonDepthShardsDropData,
        DungeonDepthBloodstoneDropData;
    std::vector<::World::Dungeons::DungeonDepthChestData> DungeonDepthChestData;
    std::vector<::World::Dungeons::DungeonDepthClearRewardData> DungeonDepthClearRewardData;
    std::vector<::World::Dungeons::DungeonDepthRollLootData> DungeonDepthRollLootData;
    std::vector<::World::Dungeons::DungeonDepthSetRollLootData> DungeonDepthSetRollLootData;
    std::vector<::World::Dungeons::DungeonDepthWeaponChestData> DungeonDepthWeaponChestData;
    std::vector<DungeonDepthEssenceReward> DungeonDepthEssenceRewardData;
    std::vector<int> GuaranteedSetChestDepths{7};
    std::vector<int> StartingWeaponsPool{0, 6, 12, 21, 27, 30, 55, 58};  // item ids
    int MinDepthForTreasureRoom = 4;
    float TreasureRoomSpawnChance = 0.05f;
    // Boss and safe rooms come at each depth with this remainder; a modulo of 0: never.
    int BossRoomModulo = 10, BossRoomModuloMatch = 9;
    // With these defaults the remainder is 9 at depths 9, 19 and 29 and 0 at 10, 20 and 30, so a
    // safe room follows directly on each boss room.
    int SafeRoomModulo = 10, SafeRoomModuloMatch = 0;
    Engine::Asset<Engine::SoundEvent> DungeonDepthChangeSound;
    Engine::Asset<Engine::MixerSnapshot> DungeonDepthChangeSnapshot, DungeonSnapshot;
};

}
