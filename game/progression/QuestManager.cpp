#include "game/progression/QuestManager.h"

#include "engine/object/Reflect.h"

REFLECT(QuestSystem::QuestManager, Engine::Component)
END

