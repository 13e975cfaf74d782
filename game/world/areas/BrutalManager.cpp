/*
 * Runs the hunts: counts the world's fixed great enemies as they fall, and puts out one enemy a
 * day from a seeded rotation. Loading, a new day, a kill and an unlock lead to
 * UpdateDailyBrutalState, which settles old pay, has the clock checked and lets OnClockCompared
 * spawn, keep or clear the day's enemy. _dailyBrutalData holds the present hunt, DailyBrutalStreak
 * the kills of the running week, which PayStreakDay turns into experience and loot. The rotation
 * must exist before a save is loaded, and pay must be settled before the streak is cleared.
 */
#include "game/world/areas/BrutalManager.h"

#include "engine/object/Format.h"
#include "engine/object/Log.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/scene/Template.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/ServerClock.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/character/statemachine/EnemyStates.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/Guarded.h"
#include "game/core/HelperMethods.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/RandomStateScope.h"
#include "game/core/Services.h"
#include "game/core/TempBool.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/economy/ShrineMenu.h"
#include "game/progression/AchievementsManager.h"
#include "game/progression/KnownQuests.h"
#include "game/progression/Quest.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/FloatExtensions.h"
#include "game/util/IntExtensions.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NpcOverrideData.h"
#include "game/world/characters/PatrolRoute.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/PremiumChestType.h"
#include "game/world/scripting/EnemyConditions.h"

#include <algorithm>
#include <limits>

// Only what is set up as data is listed; what arises while the game runs, such as the enemies
// already made and the rotation, is not.
REFLECT(World::DailyBrutalPatrolRoute)
    FIELD(Route)
    FIELD(LocalizedHint)
END
REFLECT(World::WorldBrutal)
    FIELD(AddressablePortrait)
    FIELD(LocalizedDescription)
    FIELD(Brutal)
    FIELD(IsGodBrutal)
END
REFLECT(World::DailyBrutalTiers)
    FIELD(ID)
    FIELD(AddressablePortrait)
    FIELD(LocalizedName)
    FIELD(LocalizedDescription)
    FIELD(Kind)
    FIELD(SkillSet)
END
REFLECT(World::DailyBrutalTier)
    FIELD(Size)
    FIELD(HealthFactor)
    FIELD(DamageFactor)
    FIELD(GoldDrop)
    FIELD(ShardsDrop)
    FIELD(BloodstoneDrop)
    FIELD(ExperienceDrop)
END
REFLECT(World::DailyBrutalReward)
    FIELD(MinExperience)
    FIELD(MaxExperience)
    FIELD(MinGold)
    FIELD(MaxGold)
    FIELD(MinShards)
    FIELD(MaxShards)
END
REFLECT(World::ConditionalDailyBrutalPatrolRoutes)
    FIELD(Condition)
    FIELD(PatrolRoutes)
END
REFLECT(World::BrutalManager, Engine::Component)
    FIELD(_worldBrutals)
    FIELD(_worldBrutalsBronzeAchievementThreshold)
    FIELD(_worldBrutalsSilverAchievementThreshold)
    FIELD(_worldBrutalsGoldAchievementThreshold)
    FIELD(_dailyBrutalsRequiredLevel)
    FIELD(_conditionalDailyBrutalPatrolRoutes)
    FIELD(_dailyBrutals)
    FIELD(_dailyBrutalTiers)
    FIELD(_dailyBrutalRewards)
    FIELD(_xpBonusPerStreakDay)
END

namespace World {

using namespace ::Core::Signals;
using ::Battles::BattleController;
using ::Character::CharacterStat, ::Character::Player;
using ::Core::SaveManager;
using Engine::DateTime;

static constexpr int DaysOfAWeek = 7;

Engine::Ref<BrutalManager> BrutalManager::Instance;

// Gives the live save data, not a copy, so writing through it changes the save at once.
// SaveManager and its data must exist by then.
static ::SaveDataDTO& Save() { return *SaveManager::Instance->SaveDataDTO; }

// --- its life ---

void BrutalManager::OnCreated() {
    Component::OnCreated();
    // Only the instance that claims the place draws a rotation. LoadSaveData looks families up in
    // it, so it has to be ready before the first load.
    if (!ClaimInstance(Instance)) return;
    MakeRotation();
}

void BrutalManager::OnStarted() {
    Component::OnStarted();
    Signals::Get<::Core::Signals::OnNewDay>().AddListener(Engine::Bind<&BrutalManager::OnNewDay>(this));
    Signals::Get<::Core::Signals::OnOpponentsDefeated>().AddListener(Engine::Bind<&BrutalManager::OnOpponentsDefeated>(this));
    Signals::Get<QuestProgressed>().AddListener(Engine::Bind<&BrutalManager::OnQuestProgressed>(this));
    // Without a player at this point nobody listens for experience, and a new level alone would
    // not open the hunt.
    if (const auto services = ::Services::Instance; services && services->Player)
        services->Player->AddListenerOnCharacterStatChanged(
            CharacterStat::Experience, Engine::Bind<&BrutalManager::OnExperienceChanged>(this));
    if (const auto saves = SaveManager::Instance) {
        saves->AddOnSaveListener(Engine::Bind<&BrutalManager::SaveData>(this));
        saves->AddOnLoadListener(Engine::Bind<&BrutalManager::LoadSaveData>(this));
    }
}

// The lists are copied, so that later kills don't reach a save that has already been filled.
void BrutalManager::SaveData(Engine::Shared<::SaveDataDTO> save) {
    save->dailyBrutalSaveData = Engine::MakeShared<std::vector<DailyBrutalSaveData>>(DailyBrutalStreak);
    save->lastTenDailyBrutalKills = Engine::MakeShared<std::vector<DateTime>>(LastTenDailyBrutalKills);
    save->ongoingDailyBrutalStreaks = OngoingStreaks;
    // An empty streak leaves the date as it was: after a full week has been cleared, the day of
    // the last kill is still known.
    if (!DailyBrutalStreak.empty()) save->lastDailyBrutalKilledDate = DailyBrutalStreak.back().Date.Date();
}

void BrutalManager::LoadSaveData(Engine::Shared<::SaveDataDTO> save) {
    DailyBrutalStreak = save->dailyBrutalSaveData ? *save->dailyBrutalSaveData : std::vector<DailyBrutalSaveData>();
    // Without families the rotation is empty as well, and looking up a date in the loop below
    // would take a remainder by zero.
    if (_dailyBrutals.empty()) DailyBrutalStreak.clear();
    // A week, and no more of them than can be counted in days.
    if (DailyBrutalStreak.size() > DaysOfAWeek) DailyBrutalStreak.erase(DailyBrutalStreak.begin(), DailyBrutalStreak.end() - DaysOfAWeek);
    // A kill of somebody who is no longer hunted still counts: it shows who would have been hunted that day.
    for (DailyBrutalSaveData& kill : DailyBrutalStreak) {
        if (std::ranges::find(_dailyBrutals, kill.DailyBrutalId, &DailyBrutalTiers::ID) == _dailyBrutals.end())
            kill.DailyBrutalId = GetDailyBrutalTiersForDate(kill.Date).ID;
        // A tier outside 1 to 6 would throw later, when the reward for this kill is looked up.
        kill.Tier = std::clamp(kill.Tier, 1, DailyBrutalTiers::Count);
    }
    save->lastChosenDailyBrutalTier = std::clamp(save->lastChosenDailyBrutalTier, 1, DailyBrutalTiers::Count);
    LastTenDailyBrutalKills = save->lastTenDailyBrutalKills ? *save->lastTenDailyBrutalKills : std::vector<DateTime>();
    // The upper limit keeps the count of all days within an int: 7 * 100,000,000 plus a running
    // week is about 700 million, well below 2,147,483,647.
    OngoingStreaks = std::clamp(save->ongoingDailyBrutalStreaks, 0, 100'000'000);
    // Taken from the save rather than from the player, who may not have loaded his own part yet.
    // OnExperienceChanged compares the next level with this one.
    CachedPlayerLevel = ::Character::Experience::GetLevelFromTotalExperience(save->playerTotalXP, false);
    CachedQuestConditionMet = ::UI::ShrineMenu::IsMaridLairUnlocked();
    StartRoutine(UpdateWhenConnected());
}

// One frame later everybody else has loaded, too.
Engine::Routine BrutalManager::UpdateWhenConnected() {
    co_await Engine::NextFrame();
    // Asked only after the frame has passed, since the answer depends on the player's level and on
    // the lair, both of which come from the load.
    if (!IsDailyBrutalFeatureUnlocked()) co_return;
    CheckDailyBrutalTutorialPopup();
    // Waits without a time limit; until the backend is initialized this routine brings no hunt.
    // UpdateDailyBrutalState asks for the unlock again afterwards.
    co_await Engine::Until([] { return ::Backend::FirebaseWrapper::Instance && ::Backend::FirebaseWrapper::Instance->Initialized(); });
    UpdateDailyBrutalState();
}

// --- the world's own ---

int BrutalManager::GetWorldBrutalsCount(bool includeGodBrutals) const {
    return static_cast<int>(std::ranges::count_if(
        _worldBrutals, [includeGodBrutals](const WorldBrutal& each) { return includeGodBrutals || !each.IsGodBrutal; }));
}
// Each entry counts once, however often he fell, and one without an enemy doesn't count as killed.
int BrutalManager::GetWorldBrutalsKilledCount() const {
    return static_cast<int>(
        std::ranges::count_if(_worldBrutals, [](const WorldBrutal& each) { return each.Brutal && each.Brutal->TimesKilled > 0; }));
}
bool BrutalManager::HasKilledAllWorldBrutals(bool includingGodBrutals) const {
    return GetWorldBrutalsKilledCount() >= GetWorldBrutalsCount(includingGodBrutals);
}
bool BrutalManager::HasUnlockedWorldBrutalsBronzeAchievement() const {
    return GetWorldBrutalsKilledCount() >= _worldBrutalsBronzeAchievementThreshold;
}
bool BrutalManager::HasUnlockedWorldBrutalsSilverAchievement() const {
    return GetWorldBrutalsKilledCount() >= _worldBrutalsSilverAchievementThreshold;
}
bool BrutalManager::HasUnlockedWorldBrutalsGoldAchievement() const {
    return GetWorldBrutalsKilledCount() >= _worldBrutalsGoldAchievementThreshold;
}

// The pointer leads into _worldBrutals and holds only as long as that list isn't changed. The
// check for an empty character keeps it from matching an entry whose Brutal is empty, too.
const WorldBrutal* BrutalManager::GetWorldBrutalFromCharacter(Engine::Ref<::Character::Character> character) const {
    for (const WorldBrutal& each : _worldBrutals)
        if (character && each.Brutal == character) return &each;
    return nullptr;
}

// The flag may be set while the lair is still locked; it stays in the save and shows once the lair
// is open.
bool BrutalManager::HasUnseenWorldBrutalUpdates() const {
    return Save().hasUnseenWorldBrutalChanges && ::UI::ShrineMenu::IsMaridLairUnlocked();
}
void BrutalManager::SetHasUnseenWorldBrutalUpdates(bool hasUnseen) {
    Save().hasUnseenWorldBrutalChanges = hasUnseen;
    Signals::Get<OnHasUnseenWorldBrutalUpdatesChanged>().Dispatch();
}

// --- whose day it is ---

// Four rounds through all families. Nobody returns within seven days, nor from the last round to the first.
void BrutalManager::MakeRotation() {
    // A fixed seed gives the same order for the same number of families. Changing the seed, the
    // rounds or that number changes whose day it is, also for past days, which LoadSaveData may
    // look up.
    constexpr int Seed = 69420, Rounds = 4;
    constexpr std::size_t Rest = DaysOfAWeek;
    std::vector<int>& rotation = _dailyBrutalRotation;
    const int count = static_cast<int>(_dailyBrutals.size());
    const ::Util::RandomStateScope random(Seed);
    bool isTooShort = false;
    // Takes one family out of the pool, by chance among those for whom rests is false. The pool
    // must not be empty, which the loops below see to.
    const auto draw = [&](std::vector<int>& pool, auto rests) {
        if (std::ranges::all_of(pool, rests)) {  // with too few families: the one whose turn is longest ago
            isTooShort = true;
            // Counts from the end of the rotation: the latest family gives 0, and one that has
            // never come gives the full length, so it is taken before all others.
            const auto lastTurn = [&](int family) { return std::find(rotation.rbegin(), rotation.rend(), family) - rotation.rbegin(); };
            const auto oldest = std::ranges::max_element(pool, {}, lastTurn);
            const int family = *oldest;
            pool.erase(oldest);
            return family;
        }
        int place = 0;
        // Draws again until somebody is found who doesn't rest. This ends because the check above
        // has made sure that there is at least one.
        do place = Engine::Random::Range(0, static_cast<int>(pool.size()));
        while (rests(pool[static_cast<std::size_t>(place)]));
        const int family = pool[static_cast<std::size_t>(place)];
        pool.erase(pool.begin() + place);
        return family;
    };
    // True for a family among the last seven entries; while there are fewer than seven, all of
    // them are searched.
    const auto cameLately = [&](int family) {
        const auto begin = rotation.end() - static_cast<std::ptrdiff_t>(std::min(Rest, rotation.size()));
        return std::find(begin, rotation.end(), family) != rotation.end();
    };
    // True for a family among the first seven entries, which follow the last ones when the
    // rotation starts over.
    const auto comesFirst = [&](int family) {
        const auto end = rotation.begin() + static_cast<std::ptrdiff_t>(std::min(Rest, rotation.size()));
        return std::find(rotation.begin(), end, family) != end;
    };
    for (int round = 0; round < Rounds; ++round) {
        std::vector<int> pool, held;
        for (int family = 0; family < count; ++family) pool.push_back(family);
        // In the last round the final seven are set aside first, from families that don't open the
        // rotation, so the step from its end to its start keeps the gap. With 20 families this
        // round places 13 from the pool and then the 7 held ones, and the rotation is 80 days
        // long.
        if (round == Rounds - 1)
            while (held.size() < Rest && !pool.empty()) held.push_back(draw(pool, comesFirst));
        while (!pool.empty()) rotation.push_back(draw(pool, cameLately));
        while (!held.empty()) rotation.push_back(draw(held, [](int) { return false; }));
    }
    if (isTooShort) Engine::Log::Warning("{0} families of Brutals are too few: some return within a week", count);
}

// Throws on an unknown ID. LoadSaveData has already replaced such IDs in the streak, so they don't
// get here from an old save.
const DailyBrutalTiers& BrutalManager::GetDailyBrutalTiers(int id) const {
    for (const DailyBrutalTiers& family : _dailyBrutals)
        if (family.ID == id) return family;
    throw Engine::OutOfRangeError("ID was not found. (Parameter 'id')");
}

const DailyBrutalTiers& BrutalManager::GetDailyBrutalTiersForDate(DateTime date) const {
    // Whole days since 1970, wrapped around the rotation. With 10 families it has 40 places, and
    // day 20,005 falls on place 5.
    const auto days = static_cast<std::size_t>((date.Date() - DateTime(1970, 1, 1)).Days());
    return _dailyBrutals.at(static_cast<std::size_t>(_dailyBrutalRotation.at(days % _dailyBrutalRotation.size())));
}

Engine::Ref<::Character::Enemy> DailyBrutalTiers::GetBrutalForTier(int tier) const {
    if (tier < 1 || tier > Count) throw Engine::OutOfRangeError("Tier must be between 1 and 6. (Parameter 'tier')");
    // Tier 1 is at index 0. The reference fills the family's own slot, so the enemy is made once
    // and every later call for this tier gets the same one.
    auto& brutal = _brutals[static_cast<std::size_t>(tier) - 1];
    if (!brutal) brutal = BrutalManager::Instance->MakeBrutal(*this, tier);
    return brutal;
}

Engine::Ref<::Character::Enemy> BrutalManager::MakeBrutal(const DailyBrutalTiers& family, int tier) {
    // He wakes up when he is ready.
    const auto cradle = Engine::Object::Create("Cradle", Engine::Ref<Engine::Object>(&Owner()));
    // Has to happen before he is instantiated below it; otherwise he would be active before his
    // name, ID and strength are set.
    cradle->SetActive(false);
    const auto object = Engine::Instantiate(family.Kind, cradle);
    const auto enemy = object->Get<::Character::Enemy>();
    const DailyBrutalTier& strength = _dailyBrutalTiers.at(static_cast<std::size_t>(tier) - 1);
    object->SetName("Brutal " + std::to_string(family.ID) + "-" + std::to_string(tier));
    object->SetLocalScale(object->LocalScale() * strength.Size);
    enemy->SetName(family.LocalizedName.Get());
    enemy->SetShownName(family.LocalizedName);
    enemy->SetEnemyType(::Character::EnemyType::Brutal);
    // His deaths are remembered, but he doesn't lie dead on the day on which he is hunted again.
    constexpr std::uint64_t Family = 0x4272757461c00000;
    // The ID is the same in each run, so his record in the save is found again. Sixteen numbers
    // per family leave room for the six tiers: family 3 has 49 to 54, family 4 starts at 65.
    const Engine::Guid id{Family, static_cast<std::uint64_t>(family.ID) * 16 + static_cast<std::uint64_t>(tier)};
    object->GetOrAdd<Engine::PersistentGuid>()->SetId(id);
    if (const auto record = Save().GetEnemySaveData(id)) record->isDead = false;
    ::Character::NpcOverrideData data;
    data.NpcID = ::Character::NpcID::DailyBrutal;
    data.Respawnable = true;
    data.HealthMultiplier = strength.HealthFactor;
    data.DamageMultiplier = strength.DamageFactor;
    data.GoldDrop = strength.GoldDrop;
    data.ShardsDrop = strength.ShardsDrop;
    data.BloodstoneDrop = strength.BloodstoneDrop;
    data.ExperienceDrop = strength.ExperienceDrop;
    // The condition is tied to this very enemy, so each tier of a family is judged by itself.
    data.SpawnCondition =
        Engine::Shared<ConditionalEvents::Condition>(Engine::MakeShared<ConditionalEvents::IsEnemyActiveDailyBrutal>(enemy));
    enemy->ApplyNpcOverrides(data);
    if (family.SkillSet) enemy->SetSkillSetAsset(family.SkillSet);
    // Moving him out of the inactive cradle comes after all settings and before the cradle is
    // destroyed, so that he doesn't go with it.
    object->SetParent(&Owner());
    cradle->Destroy();
    return enemy;
}

// --- today ---

bool BrutalManager::IsDailyBrutalPlayerLevelRequirementMet() const {
    const auto services = ::Services::Instance;
    return services && services->Player && services->Player->Level() >= _dailyBrutalsRequiredLevel;
}
bool BrutalManager::IsDailyBrutalFeatureUnlocked() const {
    return IsDailyBrutalPlayerLevelRequirementMet() && ::UI::ShrineMenu::IsMaridLairUnlocked();
}
bool BrutalManager::HasUnseenDailyBrutalUpdates() const {
    return Save().dailyStats->HasUnseenDailyBrutalUpdates() && IsDailyBrutalFeatureUnlocked();
}
void BrutalManager::SetHasUnseenDailyBrutalUpdates(bool hasUnseen) {
    Save().dailyStats->SetHasUnseenDailyBrutalUpdates(hasUnseen);
    Signals::Get<OnHasUnseenDailyBrutalUpdatesChanged>().Dispatch();
}

// Where no bag can be laid beside him.
static bool IsAway() { return BattleController::IsAnyBattleActive() || ::World::Dungeons::DungeonManager::IsPlayerAway(); }

// May be called at any time and repeatedly. It does nothing while the hunt is locked, waits while
// the player is away, and otherwise settles pay before it decides about the day's enemy.
void BrutalManager::UpdateDailyBrutalState() {
    if (!IsDailyBrutalFeatureUnlocked() || _dailyBrutals.empty()) return;
    if (IsAway()) {
        // The handle keeps it to one waiting routine, however often an update is asked for during
        // a fight or a dungeon.
        if (!_delayedUpdateRoutine.IsRunning()) _delayedUpdateRoutine = StartRoutine(UpdateOnceBack());
        return;
    }
    // The latest kill is left for the player to claim: with three kills, days 0 and 1 are brought
    // and day 2 stays. The check for an empty streak matters because 0 - 1 would wrap to a huge
    // number.
    if (!DailyBrutalStreak.empty()) BringPay(DailyBrutalStreak.size() - 1);
    const auto& today = _dailyBrutalData;
    // Another tier on the same day needs no new answer about the clock, as the hunt is already
    // open. A Brutal without health isn't exchanged, or a beaten one could be replaced by a fresh
    // one before his kill is counted.
    if (today.IsValid() && today.Date == DateTime::Today() && today.Brutal->Health() > 0 && today.Tier != Save().lastChosenDailyBrutalTier)
        return RespawnDailyBrutal();
    ::Backend::ServerClock::CompareWithDevice({this, &BrutalManager::OnClockCompared},
        {this, [this](::Backend::FailureType type, std::string message) {
             ::Util::Analytics::LogErrorToCrashlytics(
                 Engine::Format("Failed to get server time for daily brutal update: {0} - {1}", Engine::EnumName(type), message));
             // Without an answer there is no hunt, the same as when the clocks disagree.
             ResetDailyBrutal();
         }});
}

Engine::Routine BrutalManager::UpdateOnceBack() {
    co_await Engine::Until([] { return !IsAway(); });
    UpdateDailyBrutalState();
}

void BrutalManager::OnClockCompared(bool agrees) {
    const DateTime today = DateTime::Today();
    // Much may have happened until the answer came.
    if (IsAway()) return UpdateDailyBrutalState();
    // A device clock that the server doesn't confirm opens no hunt, and the streak stays
    // untouched.
    if (!agrees) return ResetDailyBrutal();
    if (!DailyBrutalStreak.empty()) {
        const DateTime last = DailyBrutalStreak.back().Date.Date();
        // One kill a day: today's is already in the streak, so nobody is left to hunt.
        if (last == today) return ResetDailyBrutal();
        // The last kill lies in the future, so the device's date has gone back. Nothing is changed
        // until that day has passed.
        if (last > today) return;
        // Reached only on a later day than the seventh kill, so the player has the rest of that
        // day to claim the week's chest himself.
        if (DailyBrutalStreak.size() >= DaysOfAWeek) {
            // Before the streak is cleared and the week counted, because the chest depends on
            // both. After three full weeks the seventh day is number 7 + 21 = 28, which gives a
            // Mythic chest; with the counter already raised it would be 35.
            BringPay(DailyBrutalStreak.size());
            DailyBrutalStreak.clear();
            ++OngoingStreaks;
        }
    }
    // Today's enemy is already out; spawning again would put him at another place on his route.
    if (_dailyBrutalData.IsValid() && _dailyBrutalData.Date == today) return;
    SpawnDailyBrutal();
}

void BrutalManager::SpawnDailyBrutal() {
    const DailyBrutalTiers& family = GetDailyBrutalTiersForDate(DateTime::Today());
    const int tier = Save().lastChosenDailyBrutalTier;
    // The tier is stored with the hunt, so a later choice of the player shows as a difference and
    // leads to RespawnDailyBrutal.
    _dailyBrutalData = {DateTime::Today(), family.ID, tier, family.GetBrutalForTier(tier), GetPatrolRoute()};
    PlaceDailyBrutal();
}

// Date, family and route stay; only the tier and the enemy change, and he gets a new starting
// point on the same route.
void BrutalManager::RespawnDailyBrutal() {
    _dailyBrutalData.Tier = Save().lastChosenDailyBrutalTier;
    _dailyBrutalData.Brutal = GetDailyBrutalTiers(_dailyBrutalData.DailyBrutalId).GetBrutalForTier(_dailyBrutalData.Tier);
    PlaceDailyBrutal();
}

void BrutalManager::ResetDailyBrutal() {
    // Empties the whole record before listeners are told, so they find no hunt when they look.
    _dailyBrutalData = {};
    Signals::Get<OnDailyBrutalDataChanged>().Dispatch(_dailyBrutalData);
}

void BrutalManager::PlaceDailyBrutal() {
    using namespace ::Character::StateMachine;
    const auto& [date, id, tier, brutal, route] = _dailyBrutalData;
    // Without a route or places on it he stays where he is, and the listeners are told all the
    // same.
    if (route.Route && !route.Route->PatrolData().empty()) {
        const auto& places = route.Route->PatrolData();
        const int start = Engine::Random::Range(0, static_cast<int>(places.size()));
        const auto patrol = brutal->StateMachine()->GetState<Enemies::EnemyPatrolState>(true);
        // Read before SetData replaces it, to keep the walking speed he already had; without
        // earlier data he walks normally.
        const auto before = Engine::SharedCast<PatrolStateData>(patrol->GetData());
        patrol->SetData(StateDataPool<PatrolStateData>::Get()->SetData(
            route.Route, before ? before->movementSpeed : ::Character::MovementSpeed::NormalWalk, start));
        // He is set down at the very point from which the patrol starts, and it also becomes his
        // original position.
        brutal->OriginalPosition = places[static_cast<std::size_t>(start)].WorldPosition;
        brutal->Owner().SetPosition(brutal->OriginalPosition);
    }
    // Comes last, so that listeners find him already in his place.
    Signals::Get<OnDailyBrutalDataChanged>().Dispatch(_dailyBrutalData);
}

// Only the low half of a date's ticks fits into a seed.
static int SeedFor(DateTime date) {
    // Unsigned, so that the sum wraps around instead of overflowing: 4,294,967,295 + 2 gives 1.
    // The save's own seed lets two saves draw differently on the same date.
    return static_cast<int>(static_cast<std::uint32_t>(Save().seed) + static_cast<std::uint32_t>(date.Ticks()));
}

DailyBrutalPatrolRoute BrutalManager::GetPatrolRoute() const {
    // The whole day the same, also after a new start. Noon's seed, since midnight's decides his pay: the place mustn't tell what he is worth.
    const ::Util::RandomStateScope random(SeedFor(DateTime::Today().AddDays(0.5)));
    std::vector<DailyBrutalPatrolRoute> open;
    // A group without a condition is always open; the routes of all open groups then have the same
    // chance, whichever group they belong to.
    for (const auto& group : _conditionalDailyBrutalPatrolRoutes)
        if (!group.Condition || group.Condition->IsConditionMet())
            open.insert(open.end(), group.PatrolRoutes.begin(), group.PatrolRoutes.end());
    return open.empty() ? DailyBrutalPatrolRoute()
                        : open[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(open.size())))];
}

// --- rewards ---

const DailyBrutalReward& BrutalManager::GetDailyBrutalTierReward(int tier) const {
    // Tier 1 is at index 0. Tier 0 would wrap to a huge index, which at() answers with an
    // exception.
    return _dailyBrutalRewards.at(static_cast<std::size_t>(tier) - 1);
}

BrutalManager::Rewards BrutalManager::GetDailyBrutalRewards(DateTime date, int tier, int streak) const {
    // Date and save alone decide the draws, so a preview and the later payment agree. Another
    // order of the three draws below would change what an unpaid kill is worth.
    const ::Util::RandomStateScope random(SeedFor(date));
    const DailyBrutalReward& range = GetDailyBrutalTierReward(tier);
    Rewards rewards;
    // The upper end of Range is excluded, hence the + 1 that lets the maximum itself come up.
    const int experience = Engine::Random::Range(range.MinExperience, range.MaxExperience + 1);
    // The first day has streak 0 and no bonus. At 0.25 a day, 100 experience on the fifth day,
    // streak 4, gets a bonus of 100 and comes to 200.
    const float bonus = _xpBonusPerStreakDay * static_cast<float>(streak) * static_cast<float>(experience);
    rewards.Experience = experience + ::Util::ExtensionMethods::FloatExtensions::RoundToInt(bonus);
    rewards.Gold = Engine::Random::Range(range.MinGold, range.MaxGold + 1);
    rewards.Shards = Engine::Random::Range(range.MinShards, range.MaxShards + 1);
    return rewards;
}

PremiumChestType BrutalManager::GetWeeklyRewardRarity(DateTime date, int totalStreakDays) const {
    constexpr float MythicChance = 0.2f;
    // Every fourth full week is Mythic for certain: days 28, 56 and so on. For the others, such as
    // 7 or 35, the seeded roll decides, and it gives the same answer each time it is asked.
    if (totalStreakDays % 28 == 0) return PremiumChestType::Mythic;
    const ::Util::RandomStateScope random(SeedFor(date));
    return ::Util::HelperMethods::RollChance(MythicChance) ? PremiumChestType::Mythic : PremiumChestType::Unique;
}

PremiumChestType BrutalManager::GetChestForStreakDay(std::size_t day) const {
    // Days count from 0, so 0 to 5 are common and 6 is the week's. The streak is read only for the
    // latter; the first six can be asked about before there is a kill for them.
    return day + 1 < DaysOfAWeek ? PremiumChestType::Common
                                 : GetWeeklyRewardRarity(DailyBrutalStreak.at(day).Date, GetTotalDailyBrutalStreakDayCount());
}

// Doesn't look at Claimed itself: whoever calls it must make sure that the day is still unpaid, as
// BringPay does.
Engine::Ref<LootBags::LootBag> BrutalManager::PayStreakDay(std::size_t day, bool isBrought) {
    using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;
    // Looked up before the day is marked, so a day that isn't in the streak throws without
    // anything having been paid.
    const PremiumChestType chest = GetChestForStreakDay(day);
    DailyBrutalSaveData& kill = DailyBrutalStreak.at(day);
    // Marked before the experience is given, because that calls listeners, and a BringPay among
    // what follows would otherwise pay this day again.
    kill.Claimed = true;
    // Worked out by value here, while the kill is surely still in the streak; the reference to it
    // isn't used after this line.
    const Rewards rewards = GetDailyBrutalRewards(kill.Date, kill.Tier, static_cast<int>(day));
    const auto player = Player::Current();
    // Much happens at a new level; whatever fails there, the bag comes.
    ::Core::TryTo("the experience of a hunt", [&] { player->SetXP(player->XP() + rewards.Experience); });

    LootBags::LootBagContent content;
    // A common chest holds just the day's gold and shards; for the others these are added to the
    // chest's own loot.
    if (chest != PremiumChestType::Common) content = ::UI::PremiumChestPopup::GetLoot(chest);
    content.Gold = AddWithinLimits(content.Gold, rewards.Gold);
    content.Shards = AddWithinLimits(content.Shards, rewards.Shards);
    const auto bags = LootBags::LootBagManager::Instance;
    const float lifetime = isBrought ? std::numeric_limits<float>::max() : LootBags::LootBagManager::MaxLifetimeInSeconds;
    return bags->SpawnLootBag(bags->GetSuggestedLootBagSpawnPosition(), std::move(content), lifetime, chest);
}

// For the first days of the streak, as far as he hasn't fetched it.
void BrutalManager::BringPay(std::size_t days) {
    bool isSomethingOwed = false;
    for (std::size_t day = 0; day < days; ++day) {
        // Makes repeated calls harmless: what the player has fetched, or what was brought before,
        // is passed over.
        if (DailyBrutalStreak[day].Claimed) continue;
        PayStreakDay(day, true);
        isSomethingOwed = true;
    }
    // One notice and one save for all the days together, and neither if nothing was owed. The save
    // comes after the payments, so the claimed marks are in it.
    if (!isSomethingOwed) return;
    if (const auto notices = ::Services::Instance->NotificationsManager)
        notices->AddNotification(::Localization::LocalizationHelper::GetLocalizedString("Hunts/PayBrought"));
    SaveManager::Instance->AutoSave();
}

void BrutalManager::RememberKill(DateTime date) {
    LastTenDailyBrutalKills.push_back(date);
    // The list runs from oldest to newest, so the eleventh kill pushes out the first.
    if (LastTenDailyBrutalKills.size() > 10) LastTenDailyBrutalKills.erase(LastTenDailyBrutalKills.begin());
}

Engine::Routine BrutalManager::ForceStreakOnceBack(int streak) {
    co_await Engine::Until([] { return !IsAway(); });
    ForceSetDailyBrutalStreak(streak);
}

// While the player is away the whole call is put off, since settling the old pay lays bags beside
// him.
void BrutalManager::ForceSetDailyBrutalStreak(int streak) {
    if (IsAway()) {
        StartRoutine(ForceStreakOnceBack(streak));
        return;
    }
    // All days, the latest included, because clearing the streak below would lose what is still
    // unpaid.
    BringPay(DailyBrutalStreak.size());
    streak = std::max(streak, 0);
    // A streak of 17 becomes 2 full weeks and 3 days: kills three, two and one days ago. Today
    // stays free, so a hunt can still open.
    OngoingStreaks = streak / DaysOfAWeek;
    DailyBrutalStreak.clear();
    for (int ago = streak % DaysOfAWeek; ago > 0; --ago) {
        const DateTime day = DateTime::Today().AddDays(-ago).Date();
        // Entered as claimed, so these made-up kills bring no pay.
        DailyBrutalStreak.push_back({day, GetDailyBrutalTiersForDate(day).ID, Save().lastChosenDailyBrutalTier, true});
        RememberKill(day);
    }
    UpdateDailyBrutalState();
    SetHasUnseenDailyBrutalUpdates(true);
}

// --- what happens in the world ---

void BrutalManager::OnOpponentsDefeated(Engine::Ref<BattleController>, Fighters opponents) {
    using ::Achievements::Achievement, ::Achievements::AchievementsManager;
    // A copy, so that date and tier stay the same whatever the calls below do to the member.
    const auto today = _dailyBrutalData;
    if (today.IsValid() && std::ranges::find(opponents, today.Brutal) != opponents.end()) {
        // Takes the date of the hunt, not of the moment: a fight won after midnight still counts
        // for the day on which he was put out.
        DailyBrutalStreak.push_back({today.Date, today.DailyBrutalId, today.Tier, false});
        RememberKill(today.Date);
        Save().lastDailyBrutalKilledDate = today.Date;
        auto& defeated = *Save().defeatedDailyBrutalTiers;
        // Each tier is listed once, and the achievements are evaluated only when a new one joins.
        if (std::ranges::find(defeated, today.Tier) == defeated.end()) {
            defeated.push_back(today.Tier);
            // Relies on the tier achievements standing one after another in the enum.
            for (int each = static_cast<int>(Achievement::ACH_BRUTALTIER1); each <= static_cast<int>(Achievement::ACH_BRUTALTIER5); ++each)
                AchievementsManager::EvaluateAchievement(static_cast<Achievement>(each));
        }
        // The kill is in the streak by now, so the update below finds the day done, or opens the
        // next hunt if midnight has passed. If the battle still counts as active, the update waits
        // for its end.
        ResetDailyBrutal();
        SetHasUnseenDailyBrutalUpdates(true);
        UpdateDailyBrutalState();
    }
    // Apart from the day's hunt, as one battle may hold both kinds. With several of the world's
    // own in it, the last in the list is remembered.
    for (const auto& opponent : opponents)
        if (const WorldBrutal* brutal = GetWorldBrutalFromCharacter(opponent)) {
            _lastKilledWorldBrutal = brutal;
            SetHasUnseenWorldBrutalUpdates(true);
        }
}

void BrutalManager::OnQuestProgressed(Engine::Shared<QuestSystem::Quest> quest) {
    // Refreshed at progress of any quest, so wasMet tells whether the lair was already open before
    // this step.
    const bool wasMet = std::exchange(CachedQuestConditionMet, ::UI::ShrineMenu::IsMaridLairUnlocked());
    if (quest->id != KnownQuests::TheHuntingBoard || ::Services::IsStarting || !CachedQuestConditionMet) return;
    // The lair is open now, so there is nothing more to wait for. If it was open before, loading
    // has already started the hunt, and the return below keeps it from starting twice.
    Signals::Get<QuestProgressed>().RemoveListener(Engine::Bind<&BrutalManager::OnQuestProgressed>(this));
    if (wasMet) return;
    SetHasUnseenWorldBrutalUpdates(true);
    StartRoutine(UpdateWhenConnected());
}

void BrutalManager::OnExperienceChanged(CharacterStat) {
    const int before = std::exchange(CachedPlayerLevel, ::Services::Instance->Player->Level());
    // True only for the step across the required level: with 10, going from 9 to 10 starts the
    // hunt and 10 to 11 doesn't. If the lair is still locked then, OnQuestProgressed starts it
    // later.
    if (!::Services::IsStarting && before < _dailyBrutalsRequiredLevel && IsDailyBrutalFeatureUnlocked())
        StartRoutine(UpdateWhenConnected());
}

void BrutalManager::CheckDailyBrutalTutorialPopup() {
    constexpr const char* Shown = "$shownDailyBrutalUnlockedTutorial";
    bool wasShown = false;
    // Both parts are needed: the value may be missing in a save, and only a stored true means that
    // it was shown.
    if (SaveManager::Instance->TryGetValue(Shown, wasShown) && wasShown) return;
    ::Util::TempBool::SetBool("ShouldShowDailyBrutalTutorialPopup", true);
    // Noted as soon as the popup is asked for, so the next load doesn't ask for it again.
    SaveManager::Instance->SetValue(Shown, true);
    SetHasUnseenDailyBrutalUpdates(true);
}

}
