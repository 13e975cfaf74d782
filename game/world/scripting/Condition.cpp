#include "game/world/scripting/Condition.h"

#include "engine/object/Reflect.h"

REFLECT(World::ConditionalEvents::Condition, Engine::SharedObject)
END
