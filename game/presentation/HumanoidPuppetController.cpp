#include "game/presentation/HumanoidPuppetController.h"

#include "engine/object/Reflect.h"

REFLECT(Character::HumanoidPuppetController, Character::PuppetController)
END
