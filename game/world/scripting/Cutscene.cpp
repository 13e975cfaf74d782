#include "game/world/scripting/Cutscene.h"

#include "engine/object/Reflect.h"

REFLECT(World::Cutscenes::Cutscene, Engine::Component)
END

