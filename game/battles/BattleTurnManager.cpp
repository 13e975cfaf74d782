#include "game/battles/BattleTurnManager.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::BattleTurnManager, Engine::Component)
END
