#include "game/world/scripting/IntroCutscene.h"

#include "engine/object/Reflect.h"

REFLECT(World::Cutscenes::IntroCutscene, World::Cutscenes::Cutscene)
    FIELD(skipIntroCutscene)
END
