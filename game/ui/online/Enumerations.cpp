// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/ui/online/LeaderboardType.h"

REFLECT_ENUM(UI::LeaderboardType, SoloPvpSeasonal, SoloPvpAllTime, Clans, ReincarnateEnemy, Dungeon)
