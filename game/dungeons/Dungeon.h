#pragma once
#include "engine/object/Component.h"
#include "game/character/LookDirection.h"

namespace World::Dungeons {

enum class DungeonRoomType { Normal = 0, Treasure, Boss, Safe };

// A door of a dungeon room: where one stands after coming in, and which way he looks.
class DungeonDoor : public Engine::Component {
public:
    Engine::Ref<Engine::Object> _entryPoint;
    ::Character::LookDirection _entryLookDirection{};

    REFLECTED
};

// The room that is loaded.
class Dungeon : public Engine::Component {
public:
    ::World::Dungeons::DungeonRoomType DungeonRoomType = ::World::Dungeons::DungeonRoomType::Normal;
    Engine::Ref<DungeonDoor> EntranceDoor;

    REFLECTED
};

}
