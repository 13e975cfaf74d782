#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"

#include <string>
#include <vector>

namespace Engine {
class SoundEvent;
}

namespace World::Dungeons {

enum class DungeonRoomType;

// A world of its own below the gate: its rooms, by the names of their scenes, and its music.
class DungeonBiome : public Engine::AssetObject {
public:
    Engine::LocalizedString Name;
    std::vector<std::string> NormalScenes, TreasureScenes, BossScenes, SafeRoomScenes;
    Engine::Asset<Engine::SoundEvent> NormalMusic, TreasureMusic, BossMusic, SafeRoomMusic;

    const std::vector<std::string>& ScenesOf(DungeonRoomType roomType) const;
    bool HasScene(const std::string& scene) const;
    // The normal one where a kind of room has none.
    const Engine::Asset<Engine::SoundEvent>& MusicOf(DungeonRoomType roomType) const;
};

}
