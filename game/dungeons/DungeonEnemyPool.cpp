/*
 * Chooses the enemies for a room one at a time, by weight and within limits. The pool itself stays
 * unchanged: the caller keeps one DungeonEnemyUses per room and passes it to each GetEnemyPrefab,
 * which counts there. Entries are known by their address, both in those counts and in TypeOf, so
 * the pool's lists must not change meanwhile.
 */
#include "game/dungeons/DungeonEnemyPool.h"

#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/core/HelperMethods.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonModifierExtensions.h"

REFLECT_ENUM(World::Dungeons::DungeonEnemyType, Normal, Elite, Boss)
REFLECT(World::Dungeons::DungeonEnemyReference)
    FIELD(Probability)
    FIELD(MaxPerRoom)
    FIELD(EnemyPrefab)
END
REFLECT(World::Dungeons::DungeonEnemyPool, Engine::AssetObject)
    FIELD(EnemyPrefabs)
    FIELD(ElitePrefabs)
    FIELD(BossPrefabs)
    FIELD(ChanceForEliteEnemy)
    FIELD(MaxEliteEnemiesPerRoom)
END

namespace World::Dungeons {

// By weight, among those that may still come.
static const DungeonEnemyReference* Draw(const std::vector<DungeonEnemyReference>& references, DungeonEnemyUses& uses) {
    // An entry that has reached MaxPerRoom weighs 0, as does one with a negative probability.
    const auto weight = [&](const DungeonEnemyReference& enemy) {
        const auto used = uses.TimesUsed.find(&enemy);
        return used == uses.TimesUsed.end() || used->second < enemy.MaxPerRoom ? std::max(enemy.Probability, 0) : 0;
    };
    int sum = 0;
    for (const auto& enemy : references) sum += weight(enemy);
    if (sum == 0) return nullptr;
    int drawn = Engine::Random::Range(0, sum);
    for (const auto& enemy : references) {
        // Weights 3 and 1 make a sum of 4: a draw of 0 to 2 falls below zero at the first entry, a
        // 3 only at the second. Entries of weight 0 can't be hit.
        drawn -= weight(enemy);
        if (drawn >= 0) continue;
        ++uses.TimesUsed[&enemy];
        return &enemy;
    }
    return nullptr;
}

const DungeonEnemyReference* DungeonEnemyPool::GetEnemyPrefab(DungeonRoomType roomType, DungeonEnemyUses& uses) const {
    switch (roomType) {
        case DungeonRoomType::Safe: return nullptr;
        case DungeonRoomType::Boss: return Draw(BossPrefabs, uses);
        case DungeonRoomType::Normal:
        case DungeonRoomType::Treasure: {
            const int level = DungeonManager::GetModifierLevel(DungeonModifier::EliteSpawnRate);
            const float chance =
                ChanceForEliteEnemy + (level > 0 ? DungeonModifierExtensions::GetValue(DungeonModifier::EliteSpawnRate, level) : 0);
            // Once the room has its elites, no chance is rolled. If no elite can be drawn, a
            // normal enemy comes instead.
            if (uses.Elites < MaxEliteEnemiesPerRoom && ::Util::HelperMethods::RollChance(chance))
                if (const auto* elite = Draw(ElitePrefabs, uses)) {
                    ++uses.Elites;
                    return elite;
                }
            return Draw(EnemyPrefabs, uses);
        }
    }
    throw Engine::OutOfRangeError("dungeonRoomType", static_cast<long long>(roomType));
}

// Pass the reference that GetEnemyPrefab returned: a copy lies in none of the lists and would
// count as Normal.
DungeonEnemyType DungeonEnemyPool::TypeOf(const DungeonEnemyReference& enemy) const {
    const auto isIn = [&](const std::vector<DungeonEnemyReference>& references) {
        return !references.empty() && &enemy >= &references.front() && &enemy <= &references.back();
    };
    return isIn(BossPrefabs) ? DungeonEnemyType::Boss : isIn(ElitePrefabs) ? DungeonEnemyType::Elite : DungeonEnemyType::Normal;
}

}
