/*
 * Answers which scenes and which music belong to a kind of room, and whether a scene is one of the
 * biome's. Kinds without a case of their own are treated as normal rooms.
 */
#include "game/dungeons/DungeonBiome.h"

#include "engine/object/Reflect.h"
#include "engine/sound/SoundEvent.h"
#include "game/dungeons/Dungeon.h"

#include <algorithm>

REFLECT(World::Dungeons::DungeonBiome, Engine::AssetObject)
    FIELD(Name)
    FIELD(NormalScenes)
    FIELD(TreasureScenes)
    FIELD(BossScenes)
    FIELD(SafeRoomScenes)
    FIELD(NormalMusic)
    FIELD(TreasureMusic)
    FIELD(BossMusic)
    FIELD(SafeRoomMusic)
END

namespace World::Dungeons {

// The list comes back by reference and may be empty; unlike music, scenes have no fallback to the
// normal ones.
const std::vector<std::string>& DungeonBiome::ScenesOf(DungeonRoomType roomType) const {
    switch (roomType) {
        case DungeonRoomType::Boss: return BossScenes;
        case DungeonRoomType::Safe: return SafeRoomScenes;
        case DungeonRoomType::Treasure: return TreasureScenes;
        default: return NormalScenes;
    }
}

bool DungeonBiome::HasScene(const std::string& scene) const {
    // Works on pointers, so the four lists are searched without being copied.
    const auto holds = [&](const auto* scenes) { return std::find(scenes->begin(), scenes->end(), scene) != scenes->end(); };
    return std::ranges::any_of(std::array{&NormalScenes, &BossScenes, &TreasureScenes, &SafeRoomScenes}, holds);
}

const Engine::Asset<Engine::SoundEvent>& DungeonBiome::MusicOf(DungeonRoomType roomType) const {
    const auto& own = roomType == DungeonRoomType::Boss ? BossMusic
        : roomType == DungeonRoomType::Safe             ? SafeRoomMusic
        : roomType == DungeonRoomType::Treasure         ? TreasureMusic
                                                        : NormalMusic;
    // Both sides are members, so the returned reference stays valid as long as the biome does.
    return own ? own : NormalMusic;
}

}
