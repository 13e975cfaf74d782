#include "game/battles/PvpArenaController.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::PvpArenaController, Engine::Component)
    FIELD(_arenaScenes)
END
