#pragma once

namespace World::Dungeons {

// What waits at the end of a dungeon room.
enum class DungeonClearRewardType { None = 0, Normal, Set };

}
