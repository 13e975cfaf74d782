#include "game/dungeons/Dungeon.h"

#include "engine/object/Reflect.h"

REFLECT_ENUM(World::Dungeons::DungeonRoomType, Normal, Treasure, Boss, Safe)
REFLECT(World::Dungeons::DungeonDoor, Engine::Component)
    FIELD(_entryPoint)
    FIELD(_entryLookDirection)
END
REFLECT(World::Dungeons::Dungeon, Engine::Component)
    FIELD(DungeonRoomType)
    FIELD(EntranceDoor)
END
