/*
 * Answers questions about enemies, Brutals and belltowers for conditional events. For defeats,
 * DefeatCondition first sorts out fights that don't matter, asking the derived class through
 * Counts about each fallen fighter. IsConditionMetInternal then reads the totals from the save or
 * the BrutalManager, not from the signal. The other conditions compare the present state of one
 * enemy or tower with the wanted one.
 */
#include "game/world/scripting/EnemyConditions.h"

#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/NpcID.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/world/areas/Belltower.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"

#include <algorithm>

REFLECT(World::ConditionalEvents::EnemiesDefeatedCondition, World::ConditionalEvents::Condition)
    FIELD(_npcId)
    FIELD(_condition)
    FIELD(_comparison)
END
REFLECT(World::ConditionalEvents::WorldBrutalsKilledCondition, World::ConditionalEvents::Condition)
    FIELD(_allKilled)
    FIELD(_includeGodBrutals)
    FIELD(_condition)
    FIELD(_comparison)
END
REFLECT(World::ConditionalEvents::EnemySpawnStateCondition, World::ConditionalEvents::Condition)
    FIELD(_enemy)
    FIELD(_enemySpawnState)
END
REFLECT(World::ConditionalEvents::IsEnemyActiveDailyBrutal, World::ConditionalEvents::Condition)
    FIELD(_brutal)
END
REFLECT(World::ConditionalEvents::BelltowerRingingCondition, World::ConditionalEvents::Condition)
    FIELD(_belltower)
    FIELD(_condition)
END

namespace World::ConditionalEvents {

using ::Util::ValueComparisonExtensions::Evaluate;

bool DefeatCondition::Concerns(Engine::Ref<::Battles::BattleController> battle, std::vector<Fighter> defeated) {
    // One fighter that counts is enough, however many fell with him.
    return battle == ::Battles::BattleController::PVEInstance &&
        std::ranges::any_of(defeated, [this](const Fighter& each) { return Counts(each); });
}

EnemiesDefeatedCondition::EnemiesDefeatedCondition() : _npcId(::Character::NpcID::None) {}
bool EnemiesDefeatedCondition::IsConditionMetInternal() {
    // A kind that never fell has no entry, and Find gives null; that counts as 0.
    const int* count = ::Core::SaveManager::Instance->SaveDataDTO->defeatedEnemies->Find(_npcId);
    return Evaluate(_comparison, count ? *count : 0, _condition);
}
bool EnemiesDefeatedCondition::Counts(const Fighter& defeated) const {
    // The cast gives null for a fighter who is no NPC, and he doesn't count.
    const auto npc = Engine::RefCast<::Character::NPC>(defeated);
    return npc && npc->NpcID() == _npcId;
}

bool WorldBrutalsKilledCondition::IsConditionMetInternal() {
    const auto brutals = BrutalManager::Instance;
    // With _allKilled the number and its comparison are ignored; without it _includeGodBrutals is.
    return _allKilled ? brutals->HasKilledAllWorldBrutals(_includeGodBrutals)
                      : Evaluate(_comparison, brutals->GetWorldBrutalsKilledCount(), _condition);
}
bool WorldBrutalsKilledCondition::Counts(const Fighter& defeated) const {
    const auto enemy = Engine::RefCast<::Character::Enemy>(defeated);
    // Being of the Brutal type isn't enough: the manager must also know this one as a Brutal of
    // the world.
    return enemy && enemy->EnemyType() == ::Character::EnemyType::Brutal && BrutalManager::Instance->GetWorldBrutalFromCharacter(defeated);
}

EnemySpawnStateCondition::EnemySpawnStateCondition() : _enemySpawnState{} {}
bool EnemySpawnStateCondition::IsConditionMetInternal() { return _enemy->EnemySpawnState() == _enemySpawnState; }
// Changes of other enemies are passed over.
bool EnemySpawnStateCondition::Concerns(Engine::Ref<::Character::Enemy> enemy) { return enemy == _enemy; }

bool IsEnemyActiveDailyBrutal::IsConditionMetInternal() {
    // The first check matters when no enemy is set: a day without a Brutal would otherwise match,
    // null being equal to null.
    return _brutal && BrutalManager::Instance && BrutalManager::Instance->DailyBrutalData().Brutal == _brutal;
}

// Works both ways: with _condition false it is met while the tower is silent.
bool BelltowerRingingCondition::IsConditionMetInternal() { return _belltower->IsRinging() == _condition; }
bool BelltowerRingingCondition::Concerns(Engine::Ref<::World::Belltower> belltower) { return belltower == _belltower; }

}
