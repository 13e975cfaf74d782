/*
 * Makes the dungeon tables known to the engine's reflection, as fields of an asset object, and
 * holds no logic. Each name must match a member declared in the header, so renaming a table means
 * a change in both places. The header only forward-declares the sound and snapshot types, which is
 * why their full headers are included here.
 */
#include "game/dungeons/DungeonManagerData.h"

#include "engine/object/Reflect.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/SoundEvent.h"
#include "game/dungeons/DungeonBiome.h"
#include "game/dungeons/DungeonEnemyPool.h"

REFLECT(World::Dungeons::DungeonManagerData, Engine::AssetObject)
    FIELD(DungeonDepthBiomeData)
    FIELD(DungeonDepthEnemyData)
    FIELD(DungeonDepthScalingData)
    FIELD(DungeonDepthXpDropData)
    FIELD(DungeonDepthGoldDropData)
    FIELD(DungeonDepthShardsDropData)
    FIELD(DungeonDepthBloodstoneDropData)
    FIELD(DungeonDepthChestData)
    FIELD(DungeonDepthClearRewardData)
    FIELD(DungeonDepthRollLootData)
    FIELD(DungeonDepthSetRollLootData)
    FIELD(DungeonDepthWeaponChestData)
    FIELD(DungeonDepthEssenceRewardData)
    FIELD(GuaranteedSetChestDepths)
    FIELD(StartingWeaponsPool)
    FIELD(MinDepthForTreasureRoom)
    FIELD(TreasureRoomSpawnChance)
    FIELD(BossRoomModulo)
    FIELD(BossRoomModuloMatch)
    FIELD(SafeRoomModulo)
    FIELD(SafeRoomModuloMatch)
    FIELD(DungeonDepthChangeSound)
    FIELD(DungeonDepthChangeSnapshot)
    FIELD(DungeonSnapshot)
END
