/*
 * Lays out an event's chests at drawn places, anew in each time slot, and decides whether opening
 * one brings a reward or an enemy. SpawnRoutine drives the slots: it waits until no chest is busy,
 * clears the old ones and spawns the next. An opened chest calls OnChestOpened, which leads
 * through GiveReward to a reward or to Ambush and a fight, whose outcome comes back through battle
 * signals. _instanceData ties these steps together, and SeedFor makes the draws repeatable. An
 * opening counts only once SetOpenedTime has put it in the save data.
 */
#include "game/world/objects/EventChestManager.h"

#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CoroutineManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/RandomStateScope.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/AmbushAbility.h"
#include "game/util/PoolManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NpcOverrideData.h"
#include "game/world/objects/EventChest.h"
#include "game/world/scripting/Condition.h"

#include <algorithm>

REFLECT(World::ConditionalSpawnPoints)
    FIELD(Condition)
    FIELD(SpawnPointsRoot)
END
REFLECT(World::EventChestManager, Engine::Component)
    FIELD(_eventId)
    FIELD(_spawnIntervalMinutes)
    FIELD(_eventChestPrefab)
    FIELD(_spawnPoints)
    FIELD(_simultaneousSpawns)
    FIELD(_randomRewards)
    FIELD(_randomEnemies)
    FIELD(_rewardChance)
END

namespace World {

using ::Battles::BattleController;
using ::Character::Player;
using ::Core::SaveManager;
using ::Core::Signals::Signals;
using Engine::DateTime;

EventChestManager::EventChestManager() : _eventId(::Backend::EventID::None) {}

static ::SaveDataDTO& Save() { return *SaveManager::Instance->SaveDataDTO; }
static Engine::Ref<Engine::Object> Loose() { return ::Util::Pooling::PoolManager::Instance->ParentlessTransform(); }
template <class T>
static const T* PickFrom(const std::vector<T>& all) {
    // An empty list gives null and draws no number.
    return all.empty() ? nullptr : &all[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(all.size())))];
}

// --- the event ---

void EventChestManager::OnStarted() {
    Component::OnStarted();
    Signals::Get<::Core::Signals::OnEventStateChanged>().AddListener(Engine::Bind<&EventChestManager::OnEventStateChanged>(this));
    Signals::Get<::Core::Signals::OnOpponentsDefeated>().AddListener(Engine::Bind<&EventChestManager::OnOpponentsDefeated>(this));
    Signals::Get<::Core::Signals::OnBattleFinished>().AddListener(Engine::Bind<&EventChestManager::OnBattleFinished>(this));
    // The signal tells of changes, so an event that already runs when this starts is picked up
    // from the cached data.
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    const auto bootstrap = backend ? backend->CachedBootstrapData() : nullptr;
    if (const auto event = bootstrap && bootstrap->Events ? bootstrap->Events->GetEvent(_eventId) : nullptr;
        event && event->IsEventActive())
        OnEventStateChanged(event);
}

void EventChestManager::OnEventStateChanged(Engine::Shared<::Backend::EventEntry> event) {
    if (event->EventID != _eventId) return;
    // The old routine stops first, or two of them would clear and fill _instanceData side by side.
    // An event that has ended gets the cleanup alone, which may still wait for a fight.
    _coroutine.Stop();
    _isEventActive = event->IsEventActive();
    _coroutine = StartRoutine(_isEventActive ? SpawnRoutine() : CleanUpRoutine());
}

// An ambush that is broken off gives everything back.
void EventChestManager::OnDisabled() {
    GiveScreenBack();
    Component::OnDisabled();
}
// --- where they lie ---

DateTime EventChestManager::GetSpawnSlotStart(DateTime utc) const {
    // With 30 minutes, 14:47 gives 14:30: the remainder of 17 minutes is taken off. At least one
    // minute is used, so an interval of 0 doesn't lead to a division by zero.
    const std::int64_t slot = std::max(_spawnIntervalMinutes, 1) * 60 * Engine::TimeSpan::TicksPerSecond;
    return DateTime(utc.Ticks() - utc.Ticks() % slot, utc.GetKind());
}

Engine::Routine EventChestManager::SpawnRoutine() {
    for (;;) {
        co_await CleanUpRoutine();
        _currentDateTime = GetSpawnSlotStart(DateTime::UtcNow());
        SpawnChests();
        // A clock set back gives an earlier slot, which isn't greater, so the chests stay until
        // time has passed the slot they were laid out in.
        co_await Engine::Until([this] { return GetSpawnSlotStart(DateTime::UtcNow()) > _currentDateTime; });
    }
}

Engine::Routine EventChestManager::CleanUpRoutine() {
    co_await Engine::Until([this] { return CanCleanUpChests(); });
    CleanUpChests();
}

// Never below a fight.
bool EventChestManager::CanCleanUpChests() const {
    // One busy chest holds back the clearing of all. IsSpawningEnemy covers the time in which the
    // enemy doesn't exist yet or isn't in a battle yet.
    return std::ranges::none_of(_instanceData, [](const EventChestInstanceData& data) {
        return data.IsSpawningEnemy || (data.Enemy && BattleController::IsCharacterPartOfAnyBattle(data.Enemy, true));
    });
}

void EventChestManager::CleanUpChests() {
    // The list is emptied before anything is destroyed, so code that runs meanwhile finds no chest
    // in it that is about to go.
    for (const EventChestInstanceData& data : std::exchange(_instanceData, {})) {
        if (data.Enemy) data.Enemy->Owner().Destroy();
        if (data.Chest) data.Chest->Owner().Destroy();
    }
}

// Only the low half of a time's ticks fits into a seed.
int EventChestManager::SeedFor(int index) const {
    // Unsigned sums wrap where signed ones would overflow: a seed of -1 becomes 4294967295, and
    // index 1 brings it to 0 before the ticks are added. The index gives each chest its own seed,
    // so the order of opening doesn't change what is in them.
    return static_cast<int>(
        static_cast<std::uint32_t>(Save().seed) + static_cast<std::uint32_t>(index) + static_cast<std::uint32_t>(_currentDateTime.Ticks()));
}

void EventChestManager::SpawnChests() {
    std::vector<Engine::Ref<Engine::Object>> places;
    for (const ConditionalSpawnPoints& group : _spawnPoints)
        if (group.SpawnPointsRoot && (!group.Condition || group.Condition->IsConditionMet()))
            for (const auto& place : group.SpawnPointsRoot->Children()) places.push_back(place);
    // Holds for the markers too, since Setup draws from the same generator. A draw added or
    // dropped in this loop shifts the places of the chests after it.
    const ::Util::RandomStateScope random(SeedFor(0));
    const auto* opened = Save().eventChestsLastOpenedTimesUTC->Find(_eventId);
    // Each place is erased once used, so no two chests share one. With fewer places than
    // _simultaneousSpawns there are fewer chests.
    for (int index = 0; index < _simultaneousSpawns && !places.empty(); ++index) {
        const auto place = places.begin() + Engine::Random::Range(0, static_cast<int>(places.size()));
        const auto chest = Engine::Instantiate(_eventChestPrefab, (*place)->Position(), (*place)->Rotation(), Loose())->Get<EventChest>();
        places.erase(place);
        const DateTime* lastTime = opened ? opened->Find(index) : nullptr;
        // In the slot from 14:30, a last opening at 14:41 shows the chest open, one at 14:20 shows
        // it closed.
        chest->Setup(index, lastTime && *lastTime >= _currentDateTime, {this, &EventChestManager::OnChestOpened});
        _instanceData.push_back({.Index = index, .Chest = chest});
    }
}

// --- what is in them ---

EventChestInstanceData* EventChestManager::Find(int index) {
    const auto found = std::ranges::find(_instanceData, index, &EventChestInstanceData::Index);
    return found == _instanceData.end() ? nullptr : &*found;
}

void EventChestManager::OnChestOpened(int index) {
    EventChestInstanceData* data = Find(index);
    if (!data) return;
    // Whoever turns his clock back gets nothing.
    const DateTime now = DateTime::UtcNow();
    const auto* opened = Save().eventChestsLastOpenedTimesUTC->Find(_eventId);
    if (const DateTime* lastTime = opened ? opened->Find(index) : nullptr; lastTime && now <= *lastTime) return;
    // Not saved yet: SetOpenedTime does that right away for a reward, but only after a won fight
    // for an enemy.
    data->OpenedTime = now;
    GiveReward(*data);
}

void EventChestManager::GiveReward(EventChestInstanceData& data) {
    // The same chest rolls the same result again within its slot, as after a lost fight. The roll
    // comes before the pick, and a new draw ahead of either would change the results.
    const ::Util::RandomStateScope random(SeedFor(data.Index));
    if (::Util::HelperMethods::RollChance(_rewardChance)) {
        if (const Reward* reward = PickFrom(_randomRewards)) reward->GiveReward(Player::Current());
        data.Chest->PlayOpenSound(true);
        SetOpenedTime(data);
        SaveManager::Instance->AutoSaveSoon();  // another one lies there in half an hour
    } else if (const auto* enemy = PickFrom(_randomEnemies)) {
        data.Chest->PlayOpenSound(false);
        // Takes the index and not the data, because a reference into _instanceData might not
        // outlast the waits.
        StartRoutine(Ambush(data.Index, *enemy));
    }
}

void EventChestManager::SetOpenedTime(const EventChestInstanceData& data) {
    // The brackets add missing entries, and max keeps a later time that is already there.
    DateTime& lastTime = (*Save().eventChestsLastOpenedTimesUTC)[_eventId][data.Index];
    lastTime = std::max(lastTime, data.OpenedTime);
}

// --- an ambush ---

void EventChestManager::TakeScreen() {
    // The flag pairs each taking with one giving back, so a repeated call doesn't block or pause
    // twice.
    if (std::exchange(_hasScreen, true)) return;
    _input.Block();
    _hud.Hide();
    ::Character::StateMachine::StateMachine::SetGlobalPause(true);
}
void EventChestManager::GiveScreenBack() {
    if (!std::exchange(_hasScreen, false)) return;
    _input.Release();
    _hud.Show();
    // Otherwise CanCleanUpChests would go on refusing after an ambush that failed or was broken
    // off.
    for (EventChestInstanceData& data : _instanceData) data.IsSpawningEnemy = false;
    ::Character::StateMachine::StateMachine::SetGlobalPause(false);
}

Engine::Routine EventChestManager::Ambush(int index, Engine::Asset<Engine::Template> kind) {
    TakeScreen();
    std::exception_ptr error;
    try {
        co_await SpawnEnemy(index, kind);
    } catch (...) {
        // Held until the screen is given back, or a failed spawn would leave the input blocked,
        // the HUD hidden and the game paused.
        error = std::current_exception();
    }
    GiveScreenBack();
    if (error) std::rethrow_exception(error);
    // There must be no wait between GiveScreenBack and StartFight: IsSpawningEnemy is already
    // cleared, and a waiting cleanup could destroy the enemy before he is in a battle.
    const auto enemy = Find(index)->Enemy;
    if (!enemy) co_return;
    BattleController::PVEInstance->OpponentActsFirst = true;
    BattleController::PVEInstance->StartFight(Player::Current(), enemy);
}

Engine::Routine EventChestManager::SpawnEnemy(int index, Engine::Asset<Engine::Template> kind) {
    constexpr float SmokeHeight = 1.5f, SmokeSize = 1.75f;
    const Engine::Vector3 place = Find(index)->Chest->Owner().Position();
    // Keeps the cleanup routine away during the waits below, which is why the results of Find
    // aren't checked.
    Find(index)->IsSpawningEnemy = true;
    const auto ambush =
        ::Skills::SkillRepository::GetInstance()->GetSkill<::Skills::Abilities::Physical::AmbushAbility>(::Skills::SkillID::Ambush);
    if (const auto smoke = ::Skills::SkillVisual::Show(ambush->SkillVisual(), {}, {}, place + Engine::Vector3{0, SmokeHeight, 0}))
        smoke->Owner().SetLocalScale(smoke->Owner().LocalScale() * SmokeSize);
    co_await Engine::Seconds(0.5f);

    Find(index)->Chest->Owner().SetActive(false);
    // Goes to 0 at once, so that the fade after a won fight starts from nothing.
    Find(index)->Chest->DOFade(0, 0);
    const auto enemy = Engine::Instantiate(kind, place, Loose())->Get<::Character::Enemy>();
    // Entered as soon as he exists: if a later step fails, CleanUpChests still knows him and
    // destroys him with his chest.
    Find(index)->Enemy = enemy;
    ::Character::NpcOverrideData data;  // or the save would grow with each of them
    data.ShouldSaveNpcData = data.ShouldSaveEnemyData = false;
    enemy->ApplyNpcOverrides(data);
    enemy->SetForceKeepPuppet(true);
    enemy->SetLookDirectionByTargetPosition(Player::Current()->Owner().Position());
    if (enemy->NpcID() == ::Character::NpcID::HalloweenChest) SetupHalloweenChestEnemy(*enemy);
    // The screen is still taken during this second, so the player sees the enemy before the fight
    // starts.
    co_await Engine::Seconds(1);
}

// He fights with what the player holds, and is as strong.
void EventChestManager::SetupHalloweenChestEnemy(::Character::Enemy& enemy) const {
    using enum ::Character::CharacterStat;
    constexpr ::Character::CharacterStat copied[] = {MaxHealth, MaxFocus, FocusRegen, CritChance, CritDamage, DodgeChance,
        BlockChanceModifier, WeaponDamageModifier, Armor, SlashingResistance, PiercingResistance, BluntResistance, ArcaneResistance,
        DarkResistance, HolyResistance, SlashingDamage, PiercingDamage, BluntDamage, ArcaneDamage, DarkDamage, HolyDamage, HumanoidDamage,
        SpectreDamage, BeastDamage, VampireDamage};
    const auto player = Player::Current();
    enemy.TakeWeaponsOf(*player);
    // An empty list, or a reward without a fixed item, guarantees no loot.
    if (const Reward* reward = PickFrom(_randomRewards); reward && reward->FixedItemId()) enemy.GuaranteeLoot(*reward->FixedItemId());
    for (const auto stat : copied) enemy.SetCharacterStat(stat, player->GetCharacterStat(stat));
}

void EventChestManager::OnOpponentsDefeated(Engine::Ref<BattleController>, Fighters defeated) {
    for (const EventChestInstanceData& data : _instanceData) {
        if (!data.Enemy || std::ranges::find(defeated, data.Enemy) == defeated.end()) continue;
        // It comes back opened, since its own flag was set when the player opened it.
        data.Chest->Owner().SetActive(true);
        data.Chest->DOFade(1, 0.5f);
        // Saves the time of opening, not of victory. Opened at 14:58 and won at 15:03, it stores
        // 14:58, so the chest of the slot from 15:00 is still closed.
        SetOpenedTime(data);
    }
}

// A lost one lies there again, closed.
void EventChestManager::OnBattleFinished(Engine::Ref<BattleController> battle, ::Backend::MatchType) {
    // PvP, a victory and a fight that nobody won all leave the chests as they are.
    if (battle->IsPvp() || battle->PlayerWon || !battle->OpponentWon) return;
    if (std::ranges::none_of(
            _instanceData, [&](const auto& data) { return data.Enemy && battle->IsCharacterPartOfBattle(data.Enemy, true); }))
        return;
    ::Util::CoroutineManager::CoroutineManager::ExecuteEndOfFrame({this, [this] {
                                                                       // Put off to the end of the frame, so the enemy
                                                                       // still exists while this signal is handled. All
                                                                       // chests are replaced, not just the lost one. The
                                                                       // slot and its seed are unchanged, and no opening
                                                                       // was saved for the lost chest, so it comes back
                                                                       // closed with the same roll.
                                                                       CleanUpChests();
                                                                       if (_isEventActive) SpawnChests();
                                                                   }});
}

}
