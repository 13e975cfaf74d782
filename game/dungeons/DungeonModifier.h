#pragma once

namespace World::Dungeons {

// Difficulty settings of a dungeon run.
enum class DungeonModifier {
    None = 0,
    EnemyHealth,
    EnemyDamage,
    EliteSpawnRate,
    VendorCost,
    EnemyShield,
    EnemyPassives,
};

}
