#include "game/world/scripting/EnemyConditions.h"

#include "engine/object/Reflect.h"

REFLECT(World::ConditionalEvents::IsEnemyActiveDailyBrutal, World::ConditionalEvents::Condition)
END
