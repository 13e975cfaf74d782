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

namespace World::Dungeons {

int Dungeon::MaxEnemies() const {
    switch (DungeonRoomType) {
        case ::World::Dungeons::DungeonRoomType::Safe: return 0;
        case ::World::Dungeons::DungeonRoomType::Boss: return 1;
        default: return 5;
    }
}

}
