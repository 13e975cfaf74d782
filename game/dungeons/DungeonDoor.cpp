/*
 * Shows one door object in its different roles by switching its parts on and off. SetAsEntrance
 * and SetAsExit each set the roots and both chests, so a door can change from one role to the
 * other; ShowExit then only swaps the closed and open look. The reward given to SetAsExit is kept,
 * and Chest answers from it.
 */
#include "game/dungeons/DungeonDoor.h"

#include "engine/object/Reflect.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/world/objects/Chest.h"

REFLECT(World::Dungeons::DungeonDoor, Engine::Component)
    FIELD(_entryPoint)
    FIELD(_entryLookDirection)
    FIELD(_entranceRoot)
    FIELD(_exitRoot)
    FIELD(_exitClosedRoot)
    FIELD(_exitOpenRoot)
    FIELD(_normalChest)
    FIELD(_setChest)
END

namespace World::Dungeons {

DungeonDoor::DungeonDoor() : _dungeonClearRewardType(DungeonClearRewardType::None) {}

// A door without an entry point lets one in at its own position.
Engine::Vector3 DungeonDoor::EntryPoint() const { return _entryPoint ? _entryPoint->Position() : Owner().Position(); }

// Parts that aren't assigned are skipped, so a door needn't have all of them.
static void Show(const Engine::Ref<Engine::Object>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}
static void Show(const Engine::Ref<::World::Chest>& chest, bool isShown) {
    if (chest) chest->Owner().SetActive(isShown);
}

void DungeonDoor::SetAsEntrance() {
    Show(_entranceRoot, true);
    Show(_exitRoot, false);
    Show(_normalChest, false);
    Show(_setChest, false);
}

void DungeonDoor::SetAsExit(DungeonClearRewardType reward, bool isOpen) {
    _dungeonClearRewardType = reward;
    Show(_entranceRoot, false);
    Show(_exitRoot, true);
    Show(_normalChest, reward == DungeonClearRewardType::Normal);
    Show(_setChest, reward == DungeonClearRewardType::Set);
    ShowExit(isOpen);
}

void DungeonDoor::ShowExit(bool isOpen) {
    Show(_exitClosedRoot, !isOpen);
    Show(_exitOpenRoot, isOpen);
}

Engine::Ref<::World::Chest> DungeonDoor::Chest() const {
    switch (_dungeonClearRewardType) {
        case DungeonClearRewardType::Normal: return _normalChest;
        case DungeonClearRewardType::Set: return _setChest;
        default: return {};
    }
}

}
