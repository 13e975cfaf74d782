#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/character/LookDirection.h"

namespace World {
class Chest;
}

namespace World::Dungeons {

enum class DungeonClearRewardType;

// A door of a dungeon room: the way in, the way on, or neither.
class DungeonDoor : public Engine::Component {
public:
    DungeonDoor();

    // Where one stands after coming in, and which way he looks.
    Engine::Ref<Engine::Object> _entryPoint;
    ::Character::LookDirection _entryLookDirection{};
    Engine::Vector3 EntryPoint() const;
    ::Character::LookDirection EntryLookDirection() const { return _entryLookDirection; }

    void SetAsEntrance();
    // With the chest of this reward beside it.
    void SetAsExit(DungeonClearRewardType reward, bool isOpen);
    void ShowExit(bool isOpen);
    // What waits beside the exit; none for most safe rooms.
    Engine::Ref<::World::Chest> Chest() const;

private:
    Engine::Ref<Engine::Object> _entranceRoot, _exitRoot, _exitClosedRoot, _exitOpenRoot;
    Engine::Ref<::World::Chest> _normalChest, _setChest;
    DungeonClearRewardType _dungeonClearRewardType;

    REFLECTED
};

}
