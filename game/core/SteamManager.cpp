/*
 * Registers both components with the reflection system, without any fields.
 */
#include "game/core/SteamManager.h"

#include "engine/object/Reflect.h"

REFLECT(Core::SteamManager, Engine::Component)
END
REFLECT(Core::SteamRichPresence, Engine::Component)
END
