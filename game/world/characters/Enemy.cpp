#include "game/world/characters/Enemy.h"

#include "engine/object/Reflect.h"
#include "game/character/statemachine/DisabledState.h"
#include "game/character/statemachine/PatrolState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/signals/CharacterSignals.h"

REFLECT_ENUM(Character::EnemyType, None, Normal, Boss, Brutal)
REFLECT_ENUM(Character::EnemySpawnState, Spawned, Despawning, Despawned)

REFLECT(Character::EnemyCircleVisualisation, Engine::Component)
    FIELD(_radius)
END

REFLECT(Character::Enemy, Character::NPC)
    FIELD(_enemyType)
    FIELD(_respawnable)
    FIELD(_circleVisualisation)
END

namespace Character {

void Enemy::ShowAggro() {}

void Enemy::SetEnemySpawnState(::Character::EnemySpawnState state) {
    _enemySpawnState = state;
    ::Core::Signals::Signals::Get<::Core::Signals::OnEnemySpawnStateChanged>().Dispatch(this);
}

void Enemy::ForceDespawn() {
    SetEnemySpawnState(::Character::EnemySpawnState::Despawned);
    Owner().SetPosition(OriginalPosition);
    StateMachine()->SetState<::Character::StateMachine::DisabledState>(true);
    Owner().SetActive(false);
}

void Enemy::ForceRespawn(float /*fadeInDuration*/) {
    ClearAllCachedCharacterStatModifications();
    SetEnemySpawnState(::Character::EnemySpawnState::Spawned);
    SetHealth(MaxHealth());
    Owner().SetActive(true);
    EnterInitialState();
}

void Enemy::OnDefeat() {
    NPC::OnDefeat();
    ++TimesKilled;
}

void Enemy::GetLoot(std::vector<Engine::Shared<PersistentItem>>& loot) {
    if (TimesKilled == 0) NPC::GetLoot(loot);
}

}
