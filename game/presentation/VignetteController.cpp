#include "game/presentation/VignetteController.h"

#include "engine/object/Reflect.h"

REFLECT(VignetteController, Engine::Component)
END
