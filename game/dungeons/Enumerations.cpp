// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonState.h"

// The enumerators are spelled out here a second time, so one that is added or renamed in its
// header has to be changed here as well. Since saves and content files use these names, a renamed
// one no longer matches what was written before.
REFLECT_ENUM(World::Dungeons::DungeonState, NotInDungeon, InDungeon, Paused)
REFLECT_ENUM(World::Dungeons::DungeonClearRewardType, None, Normal, Set)
REFLECT_ENUM(World::Dungeons::DungeonModifier, None, EnemyHealth, EnemyDamage, EliteSpawnRate, VendorCost, EnemyShield, EnemyPassives)
REFLECT_ENUM(World::Dungeons::DungeonPermanentUpgrade, None, BloodFountainHeal, ForgeChance, BloodstoneGeode, BellBuff, AbyssalPortal,
    PotionSlots, BloodPotHeal, SetDropRate, GoldPickup, BloodstonePickup, BloodFountainPotion, WeaponChest, Taunt,
    ReduceEnvironmentHazardDamage, Damage, MaxHealth, Reroll, UpgradedLoot, AbyssalWeapons)
