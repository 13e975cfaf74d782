/*
 * Declares the conditions that depend on enemies, Brutals and belltowers. Each names its signal as
 * the template argument of SignalCondition, gives its answer in IsConditionMetInternal and, where
 * the signal also tells of others, narrows it in Concerns. The two that count defeats share
 * DefeatCondition, which leaves the choice of fighters to Counts.
 */
#pragma once
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/util/ValueComparison.h"
#include "game/world/scripting/SignalCondition.h"

namespace Character {
class Enemy;
// Known here by name alone, without its values, so the fields of this type get their start value
// in constructors in the source file.
enum class EnemySpawnState;
enum class NpcID;
}
namespace World {
class Belltower;
}

namespace World::ConditionalEvents {

// What changes with a won fight of the world; duels don't count.
class DefeatCondition : public SignalCondition<::Core::Signals::OnOpponentsDefeated> {
protected:
    using Fighter = Engine::Ref<::Character::Character>;

    bool Concerns(Engine::Ref<::Battles::BattleController> battle, std::vector<Fighter> defeated) override;
    // Says whether one fallen fighter can change the answer; it doesn't do the counting itself.
    virtual bool Counts(const Fighter& defeated) const = 0;
};

// How many of a kind fell in this character's life.
class EnemiesDefeatedCondition : public DefeatCondition {
public:
    EnemiesDefeatedCondition();

protected:
    bool IsConditionMetInternal() override;
    bool Counts(const Fighter& defeated) const override;

private:
    ::Character::NpcID _npcId;
    // The number that the kills are compared with, in the way _comparison says.
    int _condition = 0;
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

// How many of the world's Brutals fell, or all of them.
class WorldBrutalsKilledCondition : public DefeatCondition {
protected:
    bool IsConditionMetInternal() override;
    bool Counts(const Fighter& defeated) const override;

private:
    // The second flag has a meaning only together with the first.
    bool _allKilled = false, _includeGodBrutals = false;
    int _condition = 0;
    ::Util::ValueComparison _comparison{};

    REFLECTED
};

// An enemy is there, or away.
class EnemySpawnStateCondition : public SignalCondition<::Core::Signals::OnEnemySpawnStateChanged> {
public:
    EnemySpawnStateCondition();

protected:
    bool IsConditionMetInternal() override;
    bool Concerns(Engine::Ref<::Character::Enemy> enemy) override;

private:
    Engine::Ref<::Character::Enemy> _enemy;
    ::Character::EnemySpawnState _enemySpawnState;

    REFLECTED
};

// This enemy is the Brutal that everybody hunts today.
class IsEnemyActiveDailyBrutal : public SignalCondition<::Core::Signals::OnDailyBrutalDataChanged> {
public:
    IsEnemyActiveDailyBrutal() = default;
    // For conditions made in code rather than filled through the reflected field.
    explicit IsEnemyActiveDailyBrutal(Engine::Ref<::Character::Enemy> brutal) : _brutal(brutal) {}

protected:
    bool IsConditionMetInternal() override;

private:
    Engine::Ref<::Character::Enemy> _brutal;

    REFLECTED
};

class BelltowerRingingCondition : public SignalCondition<::Core::Signals::OnBelltowerRingingChanged> {
protected:
    bool IsConditionMetInternal() override;
    bool Concerns(Engine::Ref<::World::Belltower> belltower) override;

private:
    Engine::Ref<::World::Belltower> _belltower;
    // The wanted state: true for ringing, false for silence.
    bool _condition = false;

    REFLECTED
};

}
