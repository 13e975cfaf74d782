#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <map>
#include <vector>

namespace Engine {
class Template;
}

namespace World::Dungeons {

enum class DungeonRoomType;
enum class DungeonEnemyType { Normal = 0, Elite, Boss };

struct DungeonEnemyReference {
    int Probability = 1;  // beside the others
    int MaxPerRoom = 5;
    Engine::Asset<Engine::Template> EnemyPrefab;
};

// Who was placed in a room so far: pools are shared, and never change.
struct DungeonEnemyUses {
    std::map<const DungeonEnemyReference*, int> TimesUsed;
    int Elites = 0;
};

// Who may live in a room.
class DungeonEnemyPool : public Engine::AssetObject {
public:
    std::vector<DungeonEnemyReference> EnemyPrefabs, ElitePrefabs, BossPrefabs;
    float ChanceForEliteEnemy = 0.25f;
    int MaxEliteEnemiesPerRoom = 1;

    // Draws the next one, and counts him; none when all were used up, or in a safe room.
    const DungeonEnemyReference* GetEnemyPrefab(DungeonRoomType roomType, DungeonEnemyUses& uses) const;
    DungeonEnemyType TypeOf(const DungeonEnemyReference& enemy) const;
};

}
