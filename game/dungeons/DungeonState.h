#pragma once

namespace World::Dungeons {

// Whether a dungeon run is under way.
enum class DungeonState {
    NotInDungeon = 0,
    InDungeon,
    Paused,
};

}
