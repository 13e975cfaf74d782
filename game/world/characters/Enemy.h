#pragma once
#include "game/world/characters/EnemyType.h"
#include "game/world/characters/NPC.h"

namespace Character {

class EnemyCircleVisualisation;
class EnemyIcons;

// Whom the player fights in the world. He attacks whoever comes too close (statemachine/EnemyStates.h), and may come back.
// To be built: conditions under which he is there, growth with each defeat, his record in the save.
class Enemy : public NPC {
public:
    ::Character::EnemyType EnemyType() const { return _enemyType; }
    bool IsRespawnable() const { return _respawnable; }
    ::Character::EnemySpawnState EnemySpawnState() const { return _enemySpawnState; }
    // The player has met him in a fight.
    bool Discovered = false;
    int TimesKilled = 0;

    // From how far he notices the player; none: the usual distance.
    Engine::Ref<EnemyCircleVisualisation> CircleVisualisation() const { return _circleVisualisation; }
    // He has noticed him.
    void ShowAggro();

    // At once, whoever looks. He waits where he was first.
    void ForceDespawn();
    void ForceRespawn(float fadeInDuration);
    void OnDefeat() override;
    // Only at his first defeat.
    void GetLoot(std::vector<Engine::Shared<PersistentItem>>& loot) override;

private:
    void SetEnemySpawnState(::Character::EnemySpawnState state);

    ::Character::EnemyType _enemyType = ::Character::EnemyType::Normal;
    bool _respawnable = false;
    Engine::Ref<EnemyCircleVisualisation> _circleVisualisation;
    ::Character::EnemySpawnState _enemySpawnState = ::Character::EnemySpawnState::Spawned;

    REFLECTED
};

// To be built: the ring on the ground that shows how near is too near.
class EnemyCircleVisualisation : public Engine::Component {
public:
    float Radius() const { return _radius; }  // in the world

private:
    float _radius = 3;

    REFLECTED
};

}
