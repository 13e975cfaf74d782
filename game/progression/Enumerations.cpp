// The names of this folder's enumerations, for saves, content files and tools.
#include "engine/object/Reflect.h"
#include "game/progression/QuestSolutionQuality.h"
#include "game/progression/QuestType.h"

REFLECT_ENUM(QuestSystem::QuestType, Main, Side, Hidden, DungeonSide, Event)
REFLECT_ENUM(QuestSystem::QuestSolutionQuality, NotAnEnding, Common, Rare, Epic, Abandoned)
