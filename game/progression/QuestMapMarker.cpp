/*
 * Lists the marker's two fields for the engine's reflection.
 */
#include "game/progression/QuestMapMarker.h"

#include "engine/object/Reflect.h"

REFLECT(QuestSystem::QuestMapMarker, Engine::Component)
    FIELD(hasArea)
    FIELD(radius)
END
