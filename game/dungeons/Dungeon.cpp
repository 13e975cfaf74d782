/*
 * Fills a loaded room from the run's seed and depth, then follows its fights until the exit may
 * open. Setup places enemies first, because doors need to know how many must die, and starts
 * listening last. From then on signals write hits, damage and abilities into the run data, while
 * the end of a fight and the frame check both lead to CountDead. That recount moves CurrentKills,
 * the run's kills, the exit door and the cleared depth together. The handlers do nothing while
 * there is no current run.
 */
#include "game/dungeons/Dungeon.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/battles/statuseffects/NpcStatusEffects.h"
#include "game/character/Damage.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/NpcID.h"
#include "game/character/statemachine/EnemyStates.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonEnemyPool.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonModifierExtensions.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSeeds.h"
#include "game/skills/abilities/Ability.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/AttackResult.h"
#include "game/util/FloatExtensions.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NpcOverrideData.h"
#include "game/world/characters/PatrolRoute.h"
#include "game/world/objects/Chest.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

REFLECT_ENUM(World::Dungeons::DungeonRoomType, Normal, Treasure, Boss, Safe)
REFLECT(World::Dungeons::Dungeon, Engine::Component)
    FIELD(DungeonRoomType)
    FIELD(EntranceDoor)
    FIELD(_doors)
    FIELD(_patrolRoutes)
    FIELD(_chests)
END

namespace World::Dungeons {

using ::Character::Enemy;
using ::Character::NpcOverrideData;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::RandomStateScope;

static Engine::Ref<DungeonManager> Manager() { return DungeonManager::Instance; }
static Engine::Ref<::Character::DungeonPlayer> Diver() { return ::Services::Instance->DungeonPlayer; }

// The list must not be empty. The element is copied out before erase, which makes the iterator
// invalid, and since it leaves the list no later draw can return it again.
template <class T>
static T TakeFrom(std::vector<T>& list) {
    const auto drawn = list.begin() + Engine::Random::Range(0, static_cast<int>(list.size()));
    T taken = *drawn;
    list.erase(drawn);
    return taken;
}

// Normal and treasure rooms share the default of 5. The number is also how many usable patrol
// routes SetupDungeonEnemies asks for before it places anybody.
int Dungeon::MaxEnemies() const {
    switch (DungeonRoomType) {
        case ::World::Dungeons::DungeonRoomType::Safe: return 0;
        case ::World::Dungeons::DungeonRoomType::Boss: return 1;
        default: return 5;
    }
}

// Before setup the full number holds, so an empty Enemies list does not count as a finished room.
// Afterwards a normal room where 3 were placed needs min(5, 3) = 3 kills, and one where nobody was
// placed needs none.
int Dungeon::KillsRequiredToExit() const { return _isSetUp ? std::min(MaxEnemies(), static_cast<int>(Enemies.size())) : MaxEnemies(); }

// _isSetUp must turn true after the enemies are placed and before SetupDoors, which asks
// IsExitOpen and so depends on the real number of enemies. One call per room is expected: enemies
// are appended, and routes and doors are drawn out of their lists.
void Dungeon::Setup() {
    SetupDungeonEnemies();
    SetupQuestEnemies();
    _isSetUp = true;
    SetupDoors();
    SetupChests();
    Listen(true);
}

void Dungeon::CleanUp() { Listen(false); }

// The handlers are bound to this object, so they have to be off before it goes. If CleanUp ran
// earlier, Listen sees no change and does nothing.
void Dungeon::OnDestroyed() {
    CleanUp();
    Component::OnDestroyed();
}

void Dungeon::SetupDoors() {
    std::erase(_doors, nullptr);
    // Every door goes dark first; just the two chosen below are lit again.
    for (const auto& door : _doors) door->Owner().SetActive(false);
    {
        // The draws start from a seed made for this depth and for doors alone, so the number of
        // draws made for enemies has no influence on which doors are chosen.
        const RandomStateScope scope(Manager()->GetSeedForDepth(Manager()->CurrentDungeonDepth(), DungeonSeeds::Doors));
        // The entrance is taken out of the list, so the exit can't be the same door. With a single
        // door the list is empty afterwards and no exit is drawn.
        if (!_doors.empty()) EntranceDoor = TakeFrom(_doors);
        if (!_doors.empty()) ExitDoor = _doors[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(_doors.size())))];
    }
    if (EntranceDoor) {
        EntranceDoor->SetAsEntrance();
        EntranceDoor->Owner().SetActive(true);
    }
    if (ExitDoor) {
        const int depth = Manager()->CurrentDungeonDepth();
        const auto& run = Manager()->CurrentRunData;
        // The depth that the run has marked for its set chest wins over whatever the manager would
        // give for this depth.
        const auto reward =
            run && run->SetChestDepth == depth ? DungeonClearRewardType::Set : Manager()->GetDungeonClearRewardTypeForDungeonDepth(depth);
        // The exit may be open from the start, as in a safe room, where 0 kills are required.
        ExitDoor->SetAsExit(reward, IsExitOpen());
        ExitDoor->Owner().SetActive(true);
    }
}

// --- who lives there ---

NpcOverrideData Dungeon::GetEnemyNumbers(DungeonEnemyType type, int index) {
    // Turns a modifier's level into a factor. Level 0 or below gives 1 and changes nothing; a
    // value of 0.5 gives 1.5, so a depth scale of 2 becomes 3.
    const auto harder = [](DungeonModifier modifier) {
        const int level = DungeonManager::GetModifierLevel(modifier);
        return level > 0 ? 1 + DungeonModifierExtensions::GetValue(modifier, level) : 1;
    };
    const auto manager = Manager();
    const int depth = manager->CurrentDungeonDepth();
    NpcOverrideData data;
    data.ShouldSaveNpcData = data.ShouldSaveEnemyData = data.DoSpawnCutscene = false;
    data.HealthMultiplier = manager->GetHealthScaleForDungeonDepth(depth, index) * harder(DungeonModifier::EnemyHealth);
    data.DamageMultiplier = manager->GetDamageScaleForDungeonDepth(depth, index) * harder(DungeonModifier::EnemyDamage);
    data.GoldDrop = manager->GetEnemyGoldDropForDungeonDepth(depth, type, index);
    data.ShardsDrop = manager->GetEnemyShardDropForDungeonDepth(depth, type, index);
    data.BloodstoneDrop = manager->GetEnemyBloodstoneDropForDungeonDepth(depth, type, index);
    data.ExperienceDrop = manager->GetEnemyXpDropForDungeonDepth(depth, type, index);
    data.AggroRadius = manager->FightTriggerRadius();
    return data;
}

// Swaps the patrol state's data for a route and a starting point on it. The speed is carried over
// from the old data where there is some, otherwise the enemy walks at the normal pace.
static void SendOnPatrol(Enemy& enemy, const Engine::Ref<::Character::PatrolRoute>& route, int start) {
    using ::Character::StateMachine::Enemies::EnemyPatrolState, ::Character::StateMachine::PatrolStateData;
    const auto patrol = enemy.StateMachine()->GetState<EnemyPatrolState>(true);
    const auto before = Engine::SharedCast<PatrolStateData>(patrol->GetData());
    patrol->SetData(::Character::StateMachine::StateDataPool<PatrolStateData>::Get()->SetData(
        route, before ? before->movementSpeed : ::Character::MovementSpeed::NormalWalk, start));
}

// Places all enemies of the room or stops early. With fewer usable routes than MaxEnemies, or
// without a pool, nobody is placed at all.
void Dungeon::SetupDungeonEnemies() {
    // Routes without points go first, since a start is drawn from the points below and that needs
    // at least one.
    std::erase_if(_patrolRoutes, [](const auto& route) { return !route || route->PatrolData().empty(); });
    const int depth = Manager()->CurrentDungeonDepth();
    const auto pool = Manager()->GetEnemyPoolForDungeonDepth(depth);
    if (!pool || static_cast<int>(_patrolRoutes.size()) < MaxEnemies()) return;
    DungeonEnemyUses uses;
    // The state of the dice is kept here between enemies. Each turn of the loop resumes it and
    // stores it again, so the room stays the same for a seed whatever is drawn while bodies are
    // created.
    auto draws = RandomStateScope::GetStateFromSeed(Manager()->GetSeedForDepth(depth, DungeonSeeds::Places));
    for (int index = 0; index < MaxEnemies(); ++index) {
        Engine::Ref<::Character::PatrolRoute> route;
        int start = 0;
        const DungeonEnemyReference* kind = nullptr;
        {
            const RandomStateScope scope(draws);
            // The order of these three draws is part of the result: swapping them would give
            // another room for the same seed. Taking the route out of the list keeps two enemies
            // off the same one.
            route = TakeFrom(_patrolRoutes);
            start = Engine::Random::Range(0, static_cast<int>(route->PatrolData().size()));
            kind = pool->GetEnemyPrefab(DungeonRoomType, uses);
            // Has to be read while the scope still holds the room's own dice; otherwise the next
            // enemy would not go on from here.
            draws = Engine::Random::State();
        }
        // Ends the placing, not just this turn. Those already placed stay and count: after two of
        // them a normal room asks for min(5, 2) = 2 kills.
        if (!kind || !kind->EnemyPrefab) return;
        // Whoever wakes up may draw as well, so the dice are put away before.
        const Engine::Vector2 place = route->PatrolData()[static_cast<std::size_t>(start)].WorldPosition;
        const auto body = Engine::Instantiate(kind->EnemyPrefab, Engine::Vector3(place.X, place.Y, 0));
        // The body joins the room's scene, which SetupQuestEnemies searches later. That is why it
        // has to skip whoever is in Enemies.
        Engine::Scene::MoveObject(*body, Owner().GetScene());
        const auto enemy = body->Get<Enemy>();
        if (!enemy) return;
        // The room decides before the enemy does: in a boss room everybody counts as a boss, while
        // an enemy of boss type met elsewhere gets the numbers of an elite.
        const auto type = DungeonRoomType == ::World::Dungeons::DungeonRoomType::Boss ? DungeonEnemyType::Boss
            : enemy->EnemyType() == ::Character::EnemyType::Boss                      ? DungeonEnemyType::Elite
                                                                                      : DungeonEnemyType::Normal;
        enemy->SetForceKeepPuppet(true);
        // The general numbers come first and are then completed for enemies placed by the room.
        // All of it must be in the data before it is applied; quest enemies get the numbers
        // without these additions.
        NpcOverrideData data = GetEnemyNumbers(type, index);
        data.NpcID = ::Character::NpcID::DungeonNpc;
        data.GuaranteedLoot.emplace();
        data.GuaranteedRandomLoot.emplace();
        data.Respawnable = false;
        data.SpawnCondition.emplace();
        enemy->ApplyDungeonNpcOverrides(data);
        enemy->ForceRespawn(0);
        SendOnPatrol(*enemy, route, start);
        enemy->OriginalPosition = {place.X, place.Y, 0};
        Enemies.push_back(enemy);
    }
}

// Gives the depth's numbers to enemies that the scene brought along. They are not added to
// Enemies, so they neither count for the exit nor get shields from OnOpponentAppeared.
void Dungeon::SetupQuestEnemies() {
    if (DungeonRoomType == ::World::Dungeons::DungeonRoomType::Safe) return;
    // Indices go on after the room's own places: 5, 6 and so on in a normal room, 1, 2 and so on
    // in a boss room.
    int index = MaxEnemies();
    for (const auto& root : Owner().GetScene().Roots())
        for (const auto& enemy : root->FindAllBelow<Enemy>(true))
            if (enemy->Owner().Tag() != "DungeonIgnore" && std::ranges::find(Enemies, enemy) == Enemies.end())
                enemy->ApplyDungeonNpcOverrides(GetEnemyNumbers(DungeonEnemyType::Normal, index++));
}

// Starts one fight with the nearest living enemy and queues the others behind it. Nothing happens
// if nobody is alive or there is no PvE controller.
void Dungeon::TauntEnemies() {
    const Engine::Vector3 here = Diver()->Owner().Position();
    const auto distance = [here](const auto& enemy) { return (enemy->Owner().Position() - here).Length(); };
    std::vector<Engine::Ref<Enemy>> living;
    for (const auto& enemy : Enemies)
        if (enemy && enemy->Health() > 0) living.push_back(enemy);
    const auto fights = ::Battles::BattleController::PVEInstance;
    if (living.empty() || !fights) return;
    // Sorted by distance from where the player stood at the call. Enemies equally far away keep
    // their order from Enemies.
    std::ranges::stable_sort(living, {}, distance);
    fights->StartFight(Diver(), living.front());
    // The second value grows with the distance rank: 1 for the second nearest, 2 for the third.
    for (std::size_t place = 1; place < living.size(); ++place) fights->QueueOpponent({living[place], static_cast<float>(place)});
}

// --- what lies there ---

void Dungeon::SetupChests() {
    // Both counters grow for filled chests only. If the first of two chests of a kind stays empty,
    // the second still asks with 0 and 0, but with its own index 1, as the index counts every slot
    // in the list.
    std::map<ChestType, int> ofKind;
    int total = 0;
    for (std::size_t index = 0; index < _chests.size(); ++index) {
        const auto& chest = _chests[index];
        const ChestType kind = chest ? chest->ChestType() : ChestType::None;
        // These chests are left untouched: neither their rewards nor their visibility change.
        if (kind == ChestType::None || kind == ChestType::DungeonCustom) continue;
        const auto [reward, amount] =
            Manager()->GetChestRewardForDungeonDepth(Manager()->CurrentDungeonDepth(), kind, total, ofKind[kind], static_cast<int>(index));
        const bool isFilled = reward != RewardType::None;
        if (isFilled) {
            // Replaces whatever the chest held, so it gives exactly this one reward.
            chest->Rewards = {Reward(reward, amount)};
            ++ofKind[kind];
            ++total;
        }
        chest->Owner().SetActive(isFilled);
    }
}

// --- fights ---

void Dungeon::Listen(bool isOn) {
    // The exchange stores the new state and compares the old one, so asking twice for the same
    // state neither adds nor removes handlers a second time.
    if (std::exchange(_isListening, isOn) == isOn) return;
    Signals::Hear<::Core::Signals::OnFinalAttackResult>(isOn, Engine::Bind<&Dungeon::OnFinalAttackResult>(this));
    Signals::Hear<::Core::Signals::OnCharacterTookDamage>(isOn, Engine::Bind<&Dungeon::OnCharacterTookDamage>(this));
    Signals::Hear<::Core::Signals::PostPerformAbility>(isOn, Engine::Bind<&Dungeon::PostPerformAbility>(this));
    Signals::Hear<::Core::Signals::OnOpponentAppeared>(isOn, Engine::Bind<&Dungeon::OnOpponentAppeared>(this));
    Signals::Hear<::Core::Signals::OnBattleInit>(isOn, Engine::Bind<&Dungeon::OnBattleInit>(this));
    Signals::Hear<::Core::Signals::OnBattleFinished>(isOn, Engine::Bind<&Dungeon::OnBattleFinished>(this));
}

void Dungeon::OnFinalAttackResult(::Util::AttackResult result) {
    const auto run = Manager()->CurrentRunData;
    if (!run || result.target != Diver()) return;
    switch (result.AttackResultType()) {
        case ::Util::AttackResultType::Hit: ++run->TimesHit; break;
        case ::Util::AttackResultType::Dodged: ++run->TimesDodged; break;
        case ::Util::AttackResultType::Blocked: ++run->TimesBlocked; break;
    }
}

void Dungeon::OnCharacterTookDamage(::Character::Damage damage) {
    const auto run = Manager()->CurrentRunData;
    // Two separate checks, so damage that the player does to himself counts as dealt and as taken.
    if (run && damage.Source == Diver()) run->DamageDealt += damage.Value;
    if (run && damage.Target == Diver()) run->DamageTaken += damage.Value;
}

void Dungeon::PostPerformAbility(Engine::Shared<::Skills::Abilities::Ability> ability) {
    const auto run = Manager()->CurrentRunData;
    const auto use = ability ? ability->InstanceData() : nullptr;
    if (run && use && use->Source == Diver()) ++(*run->AbilitiesUsed)[use->SkillID];
}

// Shields, for who asked for them at the gate, and against who leaves the game in the middle of fights.
void Dungeon::OnOpponentAppeared(Engine::Ref<::Battles::BattleController>, Engine::Ref<::Character::Character> opponent) {
    const auto run = Manager()->CurrentRunData;
    if (!run || std::ranges::none_of(Enemies, [&](const auto& enemy) { return enemy.Get() == opponent.Get(); })) return;
    // The first quit is free: 3 quits and a shield level of 1 give 2 + 1 = 3 charges. Each part is
    // kept at 0 or above, or a run without quits would take one charge off the modifier's.
    const int charges =
        std::max(run->TimesQuitDuringBattle - 1, 0) + std::max(DungeonManager::GetModifierLevel(DungeonModifier::EnemyShield), 0);
    if (charges > 0)
        opponent->AddStatusEffect(
            Engine::MakeShared<::Battles::StatusEffects::NpcStatusEffects::AbyssalAegisStatusEffect>(opponent, opponent, charges));
}

void Dungeon::OnBattleInit(Engine::Ref<::Battles::BattleController> fight) {
    const auto run = Manager()->CurrentRunData;
    if (!run || fight->Player != Diver()) return;
    // Who leaves the game in the middle of fights is expected.
    if (run->TimesQuitDuringBattle > 1) fight->OpponentActsFirst = true;
    DungeonManager::MarkInBattle(true);
}

void Dungeon::OnBattleFinished(Engine::Ref<::Battles::BattleController> fight, ::Backend::MatchType) {
    const auto run = Manager()->CurrentRunData;
    if (!run || fight->Player != Diver()) return;
    // Until the run's end is saved, closing the game counts as leaving the fight.
    if (Diver()->Health() == 0 || fight->PlayerFleeing) return Manager()->LeaveDungeon();
    DungeonManager::MarkInBattle(false);
    CountDead();
    // A safe room needs no kills and is open from the start, so CountDead returns before it
    // records the depth. It is recorded here instead.
    if (DungeonRoomType == ::World::Dungeons::DungeonRoomType::Safe) run->ClearedDepth = run->CurrentDepth;
}

// Who has vanished counts as dead, or there would be no way on.
static bool IsGone(const Engine::Ref<Enemy>& enemy) { return !enemy || enemy->Health() <= 0; }

// Not everybody dies in a fight.
void Dungeon::OnFrame() {
    // During a battle the counting is left to OnBattleFinished. The check for a run is needed
    // because CountDead uses it without asking.
    const bool isWatching = _isListening && !IsExitOpen() && Manager()->CurrentRunData && !::Battles::BattleController::IsAnyBattleActive();
    if (isWatching && std::ranges::count_if(Enemies, IsGone) > CurrentKills) CountDead();
}

// From the east against the clock, in eighths of a circle.
static int DirectionTo(Engine::Vector2 way) {
    constexpr int Directions = 8;
    // Lies between -0.5 and 0.5. North is 0.25, times 8 gives 2; south is -0.25 and gives -2,
    // which becomes 6. The 8 is added before the remainder because the remainder of a negative
    // number would be negative.
    const float turns = std::atan2(way.Y, way.X) / (2 * std::numbers::pi_v<float>);
    return (::Util::ExtensionMethods::FloatExtensions::RoundToInt(turns * Directions) + Directions) % Directions;
}

// Counts all the dead anew instead of adding one, so a repeated call adds nothing. The caller must
// have made sure that there is a run.
void Dungeon::CountDead() {
    const auto run = Manager()->CurrentRunData;
    // Read before CurrentKills changes, or the step from closed to open could not be noticed.
    const bool wasOpen = IsExitOpen();
    const int before = std::exchange(CurrentKills, static_cast<int>(std::ranges::count_if(Enemies, IsGone)));
    // Only the difference goes to the run: from 2 dead to 4 adds 2.
    run->Kills += CurrentKills - before;
    Signals::Get<::Core::Signals::OnDungeonRoomProgression>().Dispatch();
    if (ExitDoor) ExitDoor->ShowExit(IsExitOpen());
    // Only the call that turns the exit from closed to open goes further, so the notice isn't
    // repeated by later counts.
    if (wasOpen || !IsExitOpen()) return;
    if (const auto chest = ExitDoor ? ExitDoor->Chest() : nullptr) chest->UpdateState();  // he may stand before it already
    TellWayOn();
    run->ClearedDepth = run->CurrentDepth;
}

void Dungeon::TellWayOn() const {
    // Points from the player to the exit, or to the room's own position if there is no exit door.
    const Engine::Vector2 way = (ExitDoor ? ExitDoor->Owner() : Owner()).Position() - Diver()->Owner().Position();
    ::Services::Instance->NotificationsManager->AddNotification(
        LocalizationHelper::GetLocalizedString("Dungeons/ExitOpenedNotification", DirectionTo(way)));
}

}
