#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "game/dungeons/DungeonDoor.h"

#include <vector>

namespace Backend {
enum class MatchType;
}
namespace Battles {
class BattleController;
}
namespace Character {
class Character;
class Enemy;
class PatrolRoute;
struct Damage;
struct NpcOverrideData;
}
namespace Skills::Abilities {
class Ability;
}
namespace Util {
struct AttackResult;
}
namespace World {
class Chest;
}

namespace World::Dungeons {

enum class DungeonEnemyType;
enum class DungeonRoomType { Normal = 0, Treasure, Boss, Safe };

// The room that is loaded. Its scene only offers doors, routes and chests; the run's seed and depth decide where he comes in, who walks
// there and what lies there. It counts the dead, and opens the way on when there are enough.
class Dungeon : public Engine::Component {
public:
    ::World::Dungeons::DungeonRoomType DungeonRoomType = ::World::Dungeons::DungeonRoomType::Normal;
    Engine::Ref<DungeonDoor> EntranceDoor, ExitDoor;
    std::vector<Engine::Ref<::Character::Enemy>> Enemies;  // the room's own; dead ones stay in it
    int CurrentKills = 0;

    // All who were placed, if those are fewer than a room of its kind should have.
    int KillsRequiredToExit() const;
    int MaxEnemies() const;
    bool IsExitOpen() const { return CurrentKills >= KillsRequiredToExit(); }
    void TellWayOn() const;  // in which direction the open exit lies
    // Makes room and enemies ready for the run's depth.
    void Setup();
    void CleanUp();
    // How strong an enemy of the run's depth is, and what he leaves; the index is his place in the room.
    static ::Character::NpcOverrideData GetEnemyNumbers(DungeonEnemyType type, int index);
    // A fight with everybody who is left, the nearest first.
    void TauntEnemies();

protected:
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void SetupDoors();
    void SetupDungeonEnemies();
    void SetupQuestEnemies();
    void SetupChests();
    void CountDead();
    void Listen(bool isOn);
    void OnFinalAttackResult(::Util::AttackResult result);
    void OnCharacterTookDamage(::Character::Damage damage);
    void PostPerformAbility(Engine::Shared<::Skills::Abilities::Ability> ability);
    void OnOpponentAppeared(Engine::Ref<::Battles::BattleController>, Engine::Ref<::Character::Character> opponent);
    void OnBattleInit(Engine::Ref<::Battles::BattleController> fight);
    void OnBattleFinished(Engine::Ref<::Battles::BattleController> fight, ::Backend::MatchType);

    std::vector<Engine::Ref<DungeonDoor>> _doors;
    std::vector<Engine::Ref<::Character::PatrolRoute>> _patrolRoutes;
    std::vector<Engine::Ref<::World::Chest>> _chests;
    bool _isSetUp = false, _isListening = false;

    REFLECTED
};

}
