#pragma once
#include "engine/object/Component.h"
#include "game/character/LookDirection.h"

#include <vector>

namespace Character {
class Enemy;
}

namespace World::Dungeons {

enum class DungeonRoomType { Normal = 0, Treasure, Boss, Safe };

// A door of a dungeon room: where one stands after coming in, and which way he looks.
class DungeonDoor : public Engine::Component {
public:
    Engine::Ref<Engine::Object> _entryPoint;
    ::Character::LookDirection _entryLookDirection{};

    REFLECTED
};

// To be built: the room that is loaded.
class Dungeon : public Engine::Component {
public:
    ::World::Dungeons::DungeonRoomType DungeonRoomType = ::World::Dungeons::DungeonRoomType::Normal;
    Engine::Ref<DungeonDoor> EntranceDoor, ExitDoor;
    std::vector<Engine::Ref<::Character::Enemy>> Enemies;  // the room's own; dead ones stay in it
    int CurrentKills = 0;

    int KillsRequiredToExit() const { return MaxEnemies(); }
    int MaxEnemies() const;
    // Makes room and enemies ready for the run's depth.
    void Setup() {}
    void CleanUp() {}
    // A fight with everybody who is left, the nearest first.
    void TauntEnemies() {}

    REFLECTED
};

}
