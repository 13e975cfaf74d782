#include "game/dialogue/GameDialogueRunner.h"

#include "engine/object/Reflect.h"

REFLECT(GameDialogueRunner, Engine::Component)
END

