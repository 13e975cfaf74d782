#pragma once

namespace World::Dungeons {

// Upgrades that are bought with essence and kept across runs.
enum class DungeonPermanentUpgrade {
    None = 0,
    BloodFountainHeal,
    ForgeChance,
    BloodstoneGeode,
    BellBuff,
    AbyssalPortal,
    PotionSlots,
    BloodPotHeal,
    SetDropRate,
    GoldPickup,
    BloodstonePickup,
    BloodFountainPotion,
    WeaponChest,
    Taunt,
    ReduceEnvironmentHazardDamage,
    Damage,
    MaxHealth,
    Reroll,
    UpgradedLoot,
    AbyssalWeapons,
};

}
