#pragma once
#include "game/character/CharacterStatModification.h"
#include "game/world/characters/EnemyType.h"
#include "game/world/characters/NPC.h"

namespace World::ConditionalEvents {
class Condition;
}

namespace Character {

namespace StateMachine {
class State;
}
class EnemyCircleVisualisation;
class EnemyIcons;

// What grows with each of an enemy's deaths, within limits.
struct EnemyStatScalingModification {
    CharacterStatModification Modification;  // for one death
    float MinValue = 0, MaxValue = 0;
};

// What an enemy has learnt after so many deaths.
struct RespawnableEnemySkillSet {
    int Kills = 0;
    Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject> SkillSet;
};

// Whom the player fights in the world. He attacks whoever comes too close (statemachine/EnemyStates.h). He is there while his
// condition holds, and once killed he comes back only if designers let him, perhaps larger and wiser. His GUID keeps his deaths.
class Enemy : public NPC {
public:
    ::Character::EnemyType EnemyType() const { return _enemyType; }
    void SetEnemyType(::Character::EnemyType type) { _enemyType = type; }
    // The player has met him in a fight.
    bool Discovered = false;
    int TimesKilled = 0;

    // --- whether he is there ---
    ::Character::EnemySpawnState EnemySpawnState() const { return _enemySpawnState; }
    const Engine::Shared<::World::ConditionalEvents::Condition>& SpawnCondition() const { return _spawnCondition; }
    bool CanRespawn() const;
    // Comes back if he may, perhaps with an entrance. Who isn't on the screen needs no time to fade in.
    void TryRespawn(bool allowCutscene, float fadeInDuration, bool setDurationToZeroIfNotVisible);
    void ForceRespawn(float fadeInDuration, bool setDurationToZeroIfNotVisible = false);
    // Goes as soon as nobody sees or fights him.
    void TryDespawn();
    // At once, whoever looks. He waits where he belongs.
    void ForceDespawn();
    void EvaluateRespawnConditions();

    // --- how near is too near ---
    Engine::Ref<EnemyCircleVisualisation> CircleVisualisation() const { return _circleVisualisation; }
    // Above his head, while he is near the screen.
    Engine::Ref<::Character::EnemyIcons> EnemyIcons() const { return _enemyIcons; }
    // He has noticed the player.
    void ShowAggro();

    // --- in fights ---
    const std::vector<RespawnableEnemySkillSet>& SkillSetsBasedOnKills() const { return _skillSetsBasedOnKills; }
    float GetHealthMultiplier() const override { return NPC::GetHealthMultiplier() * GrowthFactor(_healthIncreaseFactorPerKill); }
    float GetDamageMultiplier() const override { return NPC::GetDamageMultiplier() * GrowthFactor(_damageFactorIncreasePerKill); }
    void GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const override;
    void ApplyNpcOverrides(const NpcOverrideData& data) override;
    // Whatever his kind learns by its deaths.
    void SetSkillSetAsset(Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject> skills) override;
    void OnDefeat() override;
    // Only at his own first defeat.
    void GetLoot(std::vector<Engine::Shared<PersistentItem>>& loot) override;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;
    void OnCharacterVisibilityChanged(bool visible) override;
    void OnPuppetVisibilityChanged(bool visible) override;
    void SaveData(Engine::Shared<SaveDataDTO> save) override;
    void LoadSaveData(Engine::Shared<SaveDataDTO> save) override;
    void SelectSkillSet() override;

private:
    bool GrowsWithKills() const { return _respawnable && _scaleWithKills && TimesKilled > 0; }
    float GrowthFactor(float perKill) const { return GrowsWithKills() ? 1 + perKill * static_cast<float>(TimesKilled) : 1; }
    void SetEnemySpawnState(::Character::EnemySpawnState state);
    void SetupSpawnCondition();
    void OnLookedAround(Engine::Shared<::Character::StateMachine::State>) { EnterInitialState(); }
    Engine::Routine WaitForEntrance();
    Engine::Routine DespawnWhenNobodyLooks();
    bool IsSeenOrFighting() const;
    void StopSpawnOrDespawnRoutine();

    ::Character::EnemyType _enemyType = ::Character::EnemyType::Normal;
    bool _respawnable = false;
    Engine::Shared<::World::ConditionalEvents::Condition> _spawnCondition;  // none: always
    bool _lastSpawnConditionState = false;
    bool _doSpawnCutscene = false;
    bool _scaleWithKills = false;  // these hold for each kill
    float _healthIncreaseFactorPerKill = 0, _damageFactorIncreasePerKill = 0;
    std::vector<EnemyStatScalingModification> _statModifiersPerKill;
    float _sizeIncreasePerKill = 0, _maxSizeIncreaseFromKills = 1;
    float _cachedDefaultScale = 1;
    std::vector<RespawnableEnemySkillSet> _skillSetsBasedOnKills;
    Engine::Ref<EnemyCircleVisualisation> _circleVisualisation;
    Engine::Asset<Engine::Template> _enemyIconsPrefab;
    bool _shouldSaveEnemyData = true;

    Engine::Ref<::Character::EnemyIcons> _enemyIcons;
    ::Character::EnemySpawnState _enemySpawnState = ::Character::EnemySpawnState::Spawned;
    Engine::RoutineHandle _spawnOrDespawnRoutine;
    bool _waitsForEntrance = false;

    REFLECTED
};

// For trying out fights: he is there only when somebody calls him, and gone after each fight.
class DebugEnemy : public Enemy {
public:
    void OnDefeat() override;
    void OnVictory() override;

protected:
    void OnStarted() override;

    REFLECTED
};

}
