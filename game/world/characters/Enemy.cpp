/*
 * Runs an enemy's appearing and disappearing in the world, and makes him grow with his defeats. A
 * change of the spawn condition leads through EvaluateRespawnConditions to TryRespawn or
 * TryDespawn, which act at once or start a routine that waits for a fitting moment. Both share one
 * routine handle, so the running routine is stopped before another starts. TimesKilled, raised in
 * OnDefeat and restored by LoadSaveData, feeds size, stats, skills, loot and whether he may
 * return. Cached stat changes must be cleared after it changes and before MaxHealth is read.
 */
#include "game/world/characters/Enemy.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Layers.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/ModificationType.h"
#include "game/character/statemachine/DisabledState.h"
#include "game/character/statemachine/EnemyStates.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/character/statemachine/TimedIdleLookState.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/items/ItemFilter.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/util/PoolManager.h"
#include "game/presentation/UIManager.h"
#include "game/world/characters/EnemyCircleVisualisation.h"
#include "game/world/characters/EnemyIcons.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/characters/NpcOverrideData.h"
#include "game/world/scripting/Condition.h"
#include "game/world/scripting/GenericEnemySpawnCutscene.h"

#include <algorithm>

REFLECT_ENUM(Character::EnemyType, None, Normal, Boss, Brutal)
REFLECT_ENUM(Character::EnemySpawnState, Spawned, Despawning, Despawned)
REFLECT(Character::EnemyStatScalingModification)
    FIELD(Modification)
    FIELD(MinValue)
    FIELD(MaxValue)
END
REFLECT(Character::RespawnableEnemySkillSet)
    FIELD(Kills)
    FIELD(SkillSet)
END
REFLECT(Character::Enemy, Character::NPC)
    FIELD(_enemyType)
    FIELD(_respawnable)
    FIELD(_spawnCondition)
    FIELD(_doSpawnCutscene)
    FIELD(_scaleWithKills)
    FIELD(_healthIncreaseFactorPerKill)
    FIELD(_damageFactorIncreasePerKill)
    FIELD(_statModifiersPerKill)
    FIELD(_sizeIncreasePerKill)
    FIELD(_maxSizeIncreaseFromKills)
    FIELD(_skillSetsBasedOnKills)
    FIELD(_circleVisualisation)
    FIELD(_enemyIconsPrefab)
    FIELD(_shouldSaveEnemyData)
END
REFLECT(Character::DebugEnemy, Character::Enemy)
END

namespace Character {

using ::Util::CoroutineManager::CoroutineManager;
using ::World::Cutscenes::GenericEnemySpawnCutscene;

// --- his life ---

void Enemy::OnCreated() {
    NPC::OnCreated();
    // Taken before any growth, so ForceRespawn can add to the original size instead of to an
    // already enlarged one.
    _cachedDefaultScale = Owner().LocalScale().X;
    // Others who stand near join his fight.
    if (const int layer = Engine::Layers::Find("Character"); layer >= 0) Owner().SetLayer(layer);
}

// Holds a reference instead of being a member routine, because the enemy may be gone by the time
// the services have started.
static Engine::Routine EvaluateWhenStarted(Engine::Ref<Enemy> enemy) {
    while (::Services::IsStarting) co_await Engine::NextFrame();
    if (enemy) enemy->EvaluateRespawnConditions();
}

void Enemy::OnStarted() {
    NPC::OnStarted();
    if (!_spawnCondition) return;
    SetupSpawnCondition();
    // CanRespawn reads this stored answer, so it must be set before the next line asks.
    _lastSpawnConditionState = _spawnCondition->IsConditionMet();
    if (!CanRespawn()) ForceDespawn();
    if (::Services::IsStarting) CoroutineManager::StartRoutine(EvaluateWhenStarted(this));
}

void Enemy::OnDestroyed() {
    // The routines use this object after their waits, so they must end with it; stopping also
    // gives up a pending entrance.
    StopSpawnOrDespawnRoutine();
    if (_spawnCondition) _spawnCondition->CleanUp();
    NPC::OnDestroyed();
}

void Enemy::SetupSpawnCondition() { _spawnCondition->Setup({this, &Enemy::EvaluateRespawnConditions}); }

// --- whether he is there ---

bool Enemy::CanRespawn() const { return (!_spawnCondition || _lastSpawnConditionState) && (_respawnable || TimesKilled == 0); }

// Acts on a change of the condition, not on its value: a condition that reports true twice in a
// row brings him in once.
void Enemy::EvaluateRespawnConditions() {
    const bool isMet = _spawnCondition && _spawnCondition->IsConditionMet();
    if (!_spawnCondition || isMet == _lastSpawnConditionState) return;
    _lastSpawnConditionState = isMet;
    if (isMet) TryRespawn(true, 1, false);
    else TryDespawn();
}

void Enemy::SetEnemySpawnState(::Character::EnemySpawnState state) {
    _enemySpawnState = state;
    ::Core::Signals::Signals::Get<::Core::Signals::OnEnemySpawnStateChanged>().Dispatch(this);
}

void Enemy::TryRespawn(bool allowCutscene, float fadeInDuration, bool setDurationToZeroIfNotVisible) {
    // CanRespawn wants the condition's last known answer to be true, if there is a condition, and
    // an enemy who is respawnable or has no defeats yet.
    if (!CanRespawn() || _enemySpawnState != ::Character::EnemySpawnState::Despawned) return;
    StopSpawnOrDespawnRoutine();
    const bool hasEntrance = allowCutscene && _doSpawnCutscene && _spawnCondition && !::Services::IsStarting;
    if (!hasEntrance || !GenericEnemySpawnCutscene::Instance) return ForceRespawn(fadeInDuration, setDurationToZeroIfNotVisible);
    // Both flags go up before the wait, and he stays Despawned during it; TryDespawn relies on
    // that to call the entrance off.
    _waitsForEntrance = GenericEnemySpawnCutscene::Instance->IsAboutToPerform = true;
    _spawnOrDespawnRoutine = CoroutineManager::StartRoutine(WaitForEntrance());
}

Engine::Routine Enemy::WaitForEntrance() {
    using ::Battles::BattleController;
    co_await Engine::Until([] {
        return !BattleController::IsAnyBattleActive() && !BattleController::IsAnyBattleScheduled() &&
            !GameDialogueRunner::IsDialogueScheduledOrRunning() && !::World::Cutscenes::Cutscene::AnyCutsceneRunning();
    });
    _waitsForEntrance = false;  // the scene itself says when it is over
    const auto entrance = GenericEnemySpawnCutscene::Instance;
    if (!entrance) co_return;
    entrance->Boss = this;
    entrance->StartCutscene();
}

// Whoever ends a wait gives the player back what it took, unless somebody else still waits.
void Enemy::StopSpawnOrDespawnRoutine() {
    CoroutineManager::StopRoutine(std::exchange(_spawnOrDespawnRoutine, {}));
    if (!std::exchange(_waitsForEntrance, false) || !GenericEnemySpawnCutscene::Instance) return;
    bool doesSomebodyWait = false;
    if (NPCManager::Instance)
        for (const auto& npc : NPCManager::Instance->AllNpcs())
            if (const auto* enemy = dynamic_cast<const Enemy*>(npc.Get())) doesSomebodyWait |= enemy->_waitsForEntrance;
    // His own flag is already down, so the loop finds others. With two waiting, the first to stop
    // leaves this true and the second sets it to false.
    GenericEnemySpawnCutscene::Instance->IsAboutToPerform = doesSomebodyWait;
    if (const auto interface = ::UIManager::Current()) interface->UpdateHUDVisibility();
}

void Enemy::ForceRespawn(float fadeInDuration, bool setDurationToZeroIfNotVisible) {
    if (_scaleWithKills && TimesKilled > 0 && _sizeIncreasePerKill > 0) {
        // Growth is capped: 0.1 per kill, a cap of 0.25 and 3 kills give 0.25, so a default scale
        // of 1 becomes 1.25 on all axes.
        const float growth = std::min(_maxSizeIncreaseFromKills, _sizeIncreasePerKill * static_cast<float>(TimesKilled));
        const float scale = _cachedDefaultScale + growth;
        Owner().SetLocalScale({scale, scale, scale});
    }
    // MaxHealth below can depend on the kill count, so changes cached under an older count must go
    // first.
    ClearAllCachedCharacterStatModifications();
    StopSpawnOrDespawnRoutine();
    SetEnemySpawnState(::Character::EnemySpawnState::Spawned);
    SetHealth(MaxHealth());
    Owner().SetActive(true);
    if (const auto puppet = PuppetController()) {
        // Jumps to invisible first, so the fade starts from nothing; with a duration of 0 he is
        // shown at once.
        if (fadeInDuration > 0) puppet->Fade(0, 0, Engine::Ease::Linear, false);
        puppet->Fade(1, fadeInDuration, Engine::Ease::InOutQuad, setDurationToZeroIfNotVisible);
    }
    // He looks around before he thinks of anything else.
    using ::Character::StateMachine::TimedIdleLookState, ::Character::StateMachine::TimedLookDirectionStateData;
    StateMachine()->SetState<::Character::StateMachine::DisabledState>(true);
    const auto look = StateMachine()->GetState<TimedIdleLookState>(true);
    look->SetData(
        ::Character::StateMachine::StateDataPool<TimedLookDirectionStateData>::Get()->SetData(LookDirection::None, fadeInDuration));
    // Added before the state is entered, so even a look of no length can't end unheard.
    look->onStateCompleted.Add(Engine::Bind<&Enemy::OnLookedAround>(this));
    StateMachine()->SetState(look);
}

void Enemy::TryDespawn() {
    // An enemy who waited for his entrance doesn't come any more.
    if (_enemySpawnState == ::Character::EnemySpawnState::Despawned) StopSpawnOrDespawnRoutine();
    if (_enemySpawnState != ::Character::EnemySpawnState::Spawned) return;
    if (::Services::IsStarting || !IsSeenOrFighting()) return ForceDespawn();
    StopSpawnOrDespawnRoutine();
    SetEnemySpawnState(::Character::EnemySpawnState::Despawning);
    _spawnOrDespawnRoutine = CoroutineManager::StartRoutine(DespawnWhenNobodyLooks());
}

bool Enemy::IsSeenOrFighting() const {
    const auto puppet = PuppetController();
    return (puppet && puppet->IsVisible()) || ::Battles::BattleController::IsCharacterPartOfAnyBattle(const_cast<Enemy*>(this));
}

Engine::Routine Enemy::DespawnWhenNobodyLooks() {
    co_await Engine::Until([this] { return !IsSeenOrFighting(); });
    ForceDespawn();
}

void Enemy::ForceDespawn() {
    StopSpawnOrDespawnRoutine();
    SetEnemySpawnState(::Character::EnemySpawnState::Despawned);
    // ForceRespawn doesn't move him, so this reset, with the patrol points below, decides where he
    // starts next time.
    Owner().SetPosition(OriginalPosition);
    StateMachine()->SetState<::Character::StateMachine::DisabledState>(true);
    using ::Character::StateMachine::Enemies::EnemyPatrolState, ::Character::StateMachine::NPCPatrolState;
    if (const auto patrol = StateMachine()->GetState<EnemyPatrolState>(false)) patrol->SelectInitialPatrolPoint();
    if (const auto patrol = StateMachine()->GetState<NPCPatrolState>(false)) patrol->SelectInitialPatrolPoint();
    Owner().SetActive(false);
}

// --- defeats, and what they make of him ---

void Enemy::OnDefeat() {
    NPC::OnDefeat();
    ++TimesKilled;
}

void Enemy::GetCharacterStatModifiers(CharacterStat stat, std::vector<CharacterStatModification>& modifications) const {
    NPC::GetCharacterStatModifiers(stat, modifications);
    if (!GrowsWithKills()) return;
    if (stat == CharacterStat::MaxHealth)
        modifications.emplace_back(stat, ModificationType::Multiplicative, GrowthFactor(_healthIncreaseFactorPerKill));
    for (const auto& [change, lowest, highest] : _statModifiersPerKill) {
        if (change.CharacterStat != stat) continue;
        const float total = change.Value * static_cast<float>(TimesKilled);
        // The limits apply to the sum over all kills, before the 1 is added. A multiplicative -0.1
        // with 3 kills and a lowest of -0.2 gives -0.2, and so a factor of 0.8; other types pass
        // the limited sum on as it is.
        const float limited = total < lowest ? lowest : std::min(total, highest);
        const bool isFactor = change.ModificationType == ModificationType::Multiplicative;
        modifications.emplace_back(stat, change.ModificationType, isFactor ? limited + 1 : limited);
    }
}

// Picks the highest threshold that he has reached: with sets for 0, 3 and 6 kills, an enemy killed
// 4 times gets the one for 3. Entries without a skill set are skipped, and of equal thresholds the
// first wins.
void Enemy::SelectSkillSet() {
    const RespawnableEnemySkillSet* best = nullptr;
    if (_respawnable && _scaleWithKills)
        for (const auto& each : _skillSetsBasedOnKills)
            if (each.SkillSet && each.Kills <= TimesKilled && (!best || each.Kills > best->Kills)) best = &each;
    if (best) SetSkillSet(best->SkillSet->GetSkillSetCopy());
    else NPC::SelectSkillSet();
}

void Enemy::SetSkillSetAsset(Engine::Asset<::Skills::Npc::NpcSkillSetScriptableObject> skills) {
    NPC::SetSkillSetAsset(std::move(skills));
    // Otherwise SelectSkillSet could still prefer a kill-based set to the one assigned here.
    _skillSetsBasedOnKills.clear();
}

void Enemy::GetLoot(std::vector<Engine::Shared<PersistentItem>>& loot) {
    // Guaranteed loot belongs to the time before his first counted defeat; an enemy who returns
    // after it adds none.
    if (TimesKilled == 0) AddGuaranteedLoot(loot, true);
}

void Enemy::ApplyNpcOverrides(const NpcOverrideData& data) {
    NPC::ApplyNpcOverrides(data);
    if (data.ShouldSaveEnemyData) _shouldSaveEnemyData = *data.ShouldSaveEnemyData;
    if (data.Respawnable) _respawnable = *data.Respawnable;
    if (data.SpawnCondition) {
        // The old condition is released before it is replaced, so that it can't go on reporting to
        // this enemy.
        if (_spawnCondition) _spawnCondition->CleanUp();
        _spawnCondition = *data.SpawnCondition;
        if (_spawnCondition && IsInitialized()) SetupSpawnCondition();
    }
    if (data.DoSpawnCutscene) _doSpawnCutscene = *data.DoSpawnCutscene;
    // A radius of 6 at scale 1.5 is handed over as 4, because the owner's scale makes 6 of it
    // again.
    if (data.AggroRadius && _circleVisualisation) _circleVisualisation->SetOriginalRadius(*data.AggroRadius / Owner().LocalScale().X);
}

// --- circle and icons ---

void Enemy::ShowAggro() {
    if (_enemyIcons) _enemyIcons->SetAggroAlpha(1);
}

void Enemy::OnCharacterVisibilityChanged(bool visible) {
    NPC::OnCharacterVisibilityChanged(visible);
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    // A repeated call with the same visibility changes nothing: icons are borrowed when he has
    // none and returned when he has some.
    if (visible && !_enemyIcons && _enemyIconsPrefab && pools) {
        _enemyIcons =
            pools->GetInstance(_enemyIconsPrefab->Prototype().Get<::Character::EnemyIcons>(), Engine::Ref<Engine::Object>(&Owner()));
        _enemyIcons->SetEnemy(this);
        _enemyIcons->Reposition();
        _enemyIcons->Owner().SetActive(true);
    } else if (!visible && _enemyIcons) {
        const auto icons = std::exchange(_enemyIcons, nullptr);
        // Reset comes before Return, because after that the icons may belong to somebody else.
        icons->Reset();
        icons->Return();
    }
}

void Enemy::OnPuppetVisibilityChanged(bool visible) {
    NPC::OnPuppetVisibilityChanged(visible);
    if (_circleVisualisation) _circleVisualisation->Owner().SetActive(visible);
}

// --- his record ---

void Enemy::SaveData(Engine::Shared<SaveDataDTO> save) {
    if (!IsInitialized()) return;
    NPC::SaveData(save);
    // An enemy without defeats who wasn't discovered gets no record, and LoadSaveData then leaves
    // these values as they are.
    if (!_shouldSaveEnemyData || !ID() || (TimesKilled == 0 && !Discovered)) return;
    save->AddEnemySaveData(ID()->Id(), Engine::MakeShared<EnemySaveDataDTO>(EnemySaveDataDTO{Discovered, Health() == 0, TimesKilled}));
}

void Enemy::LoadSaveData(Engine::Shared<SaveDataDTO> save) {
    NPC::LoadSaveData(save);
    const auto record = _shouldSaveEnemyData && ID() ? save->GetEnemySaveData(ID()->Id()) : nullptr;
    if (!record) return;
    const QuietChange quiet(*this);
    // A negative count is read as 0, and any defeat makes him discovered, whatever the record
    // says.
    TimesKilled = std::max(record->timesKilled, 0);
    Discovered = record->discovered || TimesKilled > 0;
    ClearAllCachedCharacterStatModifications();
    // Needs the restored count and the cleared cache above, because MaxHealth can grow with the
    // kills.
    SetHealth(record->isDead ? 0 : MaxHealth());
    if (record->isDead) ForceDespawn();
}

// --- for trying out ---

void DebugEnemy::OnStarted() {
    Enemy::OnStarted();
    // He is put away at the start and after a fight, won or lost, and stays away until something
    // respawns him.
    ForceDespawn();
}
void DebugEnemy::OnDefeat() {
    Enemy::OnDefeat();
    ForceDespawn();
}
void DebugEnemy::OnVictory() {
    Enemy::OnVictory();
    ForceDespawn();
}

}
