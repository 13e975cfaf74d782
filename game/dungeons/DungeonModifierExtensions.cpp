#include "game/dungeons/DungeonModifierExtensions.h"

#include "game/dungeons/DungeonModifier.h"

namespace World::Dungeons {

int DungeonModifierExtensions::GetMaxLevel(DungeonModifier modifier) { return modifier == DungeonModifier::None ? 0 : 3; }

float DungeonModifierExtensions::GetValue(DungeonModifier modifier, int level) {
    static constexpr float Shares[] = {0.25f, 0.5f, 0.75f}, EliteShares[] = {0.05f, 0.07f, 0.1f};
    switch (modifier) {
        case DungeonModifier::EnemyShield:
        case DungeonModifier::EnemyPassives: return static_cast<float>(level);
        case DungeonModifier::EliteSpawnRate: return level >= 1 && level <= 3 ? EliteShares[level - 1] : 0;
        case DungeonModifier::None: return 0;
        default: return level >= 1 && level <= 3 ? Shares[level - 1] : 0;
    }
}

}
