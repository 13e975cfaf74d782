#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "engine/object/Object.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/core/InputBlocking.h"
#include "game/ui/framework/HiddenHud.h"
#include "game/world/objects/Reward.h"

#include <vector>

namespace Backend {
class EventEntry;
enum class EventID;
enum class MatchType;
}
namespace Battles {
class BattleController;
}
namespace Character {
class Character;
class Enemy;
}
namespace Engine {
class Template;
}

namespace World {

class EventChest;
namespace ConditionalEvents {
class Condition;
}

// Places for chests, used while a condition holds: the children of an object.
struct ConditionalSpawnPoints {
    Engine::Shared<ConditionalEvents::Condition> Condition;  // none: always
    Engine::Ref<Engine::Object> SpawnPointsRoot;

    REFLECTED
};

// A chest of this time, and who came out of it.
struct EventChestInstanceData {
    int Index = 0;
    Engine::Ref<EventChest> Chest;
    Engine::Ref<::Character::Enemy> Enemy;
    bool IsSpawningEnemy = false;
    Engine::DateTime OpenedTime;  // UTC
};

// While a live event goes on, chests lie about the valley. Every half hour they lie elsewhere. Where they are and what is in them
// is settled for each character and half hour: leaving and coming back changes nothing. In some waits an enemy.
class EventChestManager : public Engine::Component {
public:
    EventChestManager();

    // The start of the half hour that a moment belongs to.
    Engine::DateTime GetSpawnSlotStart(Engine::DateTime utc) const;
    void OnChestOpened(int index);
    const std::vector<EventChestInstanceData>& Chests() const { return _instanceData; }

protected:
    void OnStarted() override;
    void OnDisabled() override;

private:
    using Fighters = std::vector<Engine::Ref<::Character::Character>>;

    void OnEventStateChanged(Engine::Shared<::Backend::EventEntry> event);
    void OnOpponentsDefeated(Engine::Ref<::Battles::BattleController> battle, Fighters defeated);
    void OnBattleFinished(Engine::Ref<::Battles::BattleController> battle, ::Backend::MatchType matchType);

    Engine::Routine SpawnRoutine();
    Engine::Routine CleanUpRoutine();
    bool CanCleanUpChests() const;
    void CleanUpChests();
    void SpawnChests();
    int SeedFor(int index) const;

    void GiveReward(EventChestInstanceData& data);
    void SetOpenedTime(const EventChestInstanceData& data);
    EventChestInstanceData* Find(int index);
    Engine::Routine Ambush(int index, Engine::Asset<Engine::Template> kind);
    Engine::Routine SpawnEnemy(int index, Engine::Asset<Engine::Template> kind);
    void SetupHalloweenChestEnemy(::Character::Enemy& enemy) const;
    void TakeScreen();
    void GiveScreenBack();

    ::Backend::EventID _eventId;
    int _spawnIntervalMinutes = 30;
    Engine::Asset<Engine::Template> _eventChestPrefab;
    std::vector<ConditionalSpawnPoints> _spawnPoints;
    int _simultaneousSpawns = 1;
    std::vector<Reward> _randomRewards;
    std::vector<Engine::Asset<Engine::Template>> _randomEnemies;
    float _rewardChance = 0.5f;

    Engine::DateTime _currentDateTime;  // the start of this half hour
    std::vector<EventChestInstanceData> _instanceData;
    bool _isEventActive = false;
    Engine::RoutineHandle _coroutine;
    bool _hasScreen = false;
    ::Util::InputBlocking::Scope _input;
    ::UI::HiddenHud _hud;

    REFLECTED
};

}
