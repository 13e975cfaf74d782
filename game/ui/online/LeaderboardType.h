#pragma once

namespace UI {

// The boards that players compare themselves on.
enum class LeaderboardType {
    SoloPvpSeasonal = 0,
    SoloPvpAllTime,
    Clans,
    ReincarnateEnemy,
    Dungeon,
};

}
