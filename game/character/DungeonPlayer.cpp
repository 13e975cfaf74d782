#include "game/character/DungeonPlayer.h"

#include "engine/object/Reflect.h"

REFLECT(Character::DungeonPlayer, Character::Player)
END
