/*
 * Decides which achievements are earned and reports them to the backend of the platform. Signals
 * and story variables only tell when to look: their handlers pick the achievements concerned, and
 * IsAchieved then judges by the player, the quests and the save. While no backend is ready, single
 * looks are dropped, and EvaluateAllAchievements waits to catch up on them. Unlocking and
 * resetting share one upload at the end of the frame.
 */
#include "game/progression/AchievementsManager.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/items/HandHeldType.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/Rarity.h"
#include "game/progression/AchievementsBackend.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/world/areas/AreaID.h"
#include "game/world/areas/BelltowerBuff.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/scripting/YarnVariableEventsManager.h"

#include <algorithm>

REFLECT(Achievements::AchievementsManager, Engine::Component)
END

namespace Achievements {

using enum Achievement;
using ::Character::NpcID;
using ::Character::Player;
using ::Core::Signals::Signals;
using ::QuestSystem::QuestManager;
using ::QuestSystem::QuestSolutionQuality;
using ::Util::CoroutineManager::CoroutineManager;
using ::World::AreaID;

Engine::Ref<AchievementsManager> AchievementsManager::Instance;

// --- its life ---

void AchievementsManager::OnCreated() {
    Component::OnCreated();
    // A second manager destroys its own object and leaves Instance with the first.
    if (Instance && Instance.Get() != this) return Owner().Destroy();
    Instance = this;
}

void AchievementsManager::OnStarted() {
    Component::OnStarted();
    Listen(true);
}
void AchievementsManager::OnDestroyed() {
    Component::OnDestroyed();
    Listen(false);
}

// Adding and removing run through the same list, so the two can't drift apart. The handlers are
// bound anew each time, so removal relies on two bindings of the same method and object being
// equal. Levels, belltowers, weapon types, the forge, duels, deaths and brutal tiers have no
// handler here: they are found only when somebody calls EvaluateAchievement or
// EvaluateAllAchievements.
void AchievementsManager::Listen(bool starts) {
    using Variables = ::World::ConditionalEvents::YarnVariableEventsManager;
    const auto hear = [starts](auto& signal, auto handler) { starts ? signal.AddListener(handler) : signal.RemoveListener(handler); };
    hear(Signals::Get<::Core::Signals::OnOpponentsDefeated>(), Engine::Bind<&AchievementsManager::OnOpponentsDefeated>(this));
    hear(Signals::Get<::Core::Signals::OnPlayerAreaChanged>(), Engine::Bind<&AchievementsManager::OnPlayerAreaChanged>(this));
    hear(Signals::Get<::Core::Signals::QuestProgressed>(), Engine::Bind<&AchievementsManager::OnQuestProgressed>(this));
    hear(Signals::Get<::Core::Signals::OnPlayerItemEquipped>(), Engine::Bind<&AchievementsManager::OnPlayerItemEquipped>(this));
    // The names have to match those of the story variables to the letter. IsAchieved reads the two
    // about Milena again from the save.
    const std::pair<const char*, Engine::Handler<bool>> variables[] = {
        {"$playerIsVampire", Engine::Bind<&AchievementsManager::OnPlayerIsVampire>(this)},
        {"$MilenaPlayerVampire", Engine::Bind<&AchievementsManager::OnMilenaTurned>(this)},
        {"$MilenaAuberonVampire", Engine::Bind<&AchievementsManager::OnMilenaLeft>(this)},
    };
    for (const auto& [name, handler] : variables)
        starts ? Variables::RegisterBoolListener(name, handler) : Variables::RemoveBoolListener(name, handler);
}

// --- the platform ---

void AchievementsManager::SetBackend(Engine::Shared<AchievementsBackend> backend) {
    // Null detaches the backend, and IsReady is false from then on. Init alone doesn't make it
    // ready: that is the backend's own flag. Nothing is evaluated from here either, so a call to
    // EvaluateAllAchievements has to follow.
    _achievementsBackend = std::move(backend);
    if (_achievementsBackend) _achievementsBackend->Init();
}
bool AchievementsManager::IsReady() const { return _achievementsBackend && _achievementsBackend->IsReady; }

// Goes one way only: a fact that no longer holds doesn't lock anything again. An achievement that
// is already unlocked is sent to the backend once more.
void AchievementsManager::EvaluateAchievement(Achievement achievement) {
    if (!Instance || !Instance->IsReady()) return;
    try {
        if (IsAchieved(achievement)) Instance->UnlockAchievement(achievement);
    } catch (const std::exception&) {
        // A fact that can't be told yet, such as a hunt in a world without one: it isn't achieved.
    }
}

void AchievementsManager::EvaluateAllAchievements() {
    if (!Instance) return;
    if (Instance->IsReady()) {
        // Goes through the enum itself, so a new achievement is included without a change here.
        // Each is tried on its own, and one that throws doesn't keep the rest from their turn.
        for (const auto& member : Engine::EnumTypeOf<Achievement>().Members()) EvaluateAchievement(static_cast<Achievement>(member.Value));
        return;
    }
    // Replaces a wait from an earlier call, so however often this is asked, a single routine
    // waits.
    CoroutineManager::StopRoutine(Instance->_waitForReadyRoutine);
    Instance->_waitForReadyRoutine = CoroutineManager::StartRoutine(Instance->EvaluateWhenReady());
}

Engine::Routine AchievementsManager::EvaluateWhenReady() {
    // The routine is run by the CoroutineManager and can outlive this component. The reference
    // lets it notice that: the wait ends when the manager is gone, and nothing is evaluated.
    const Engine::Ref<AchievementsManager> self = this;
    co_await Engine::Until([self] { return !self || self->IsReady(); });
    if (self) EvaluateAllAchievements();
}

// Takes the caller's word for it; only EvaluateAchievement asks first whether it is earned.
void AchievementsManager::UnlockAchievement(Achievement achievement) {
    if (!IsReady()) return;
    _achievementsBackend->UnlockAchievement(achievement);
    UploadAtEndOfFrame();
}
// Clears the backend's record but not the facts behind it, so the next look unlocks the
// achievement again if they still hold.
void AchievementsManager::ResetAchievement(Achievement achievement) {
    if (!IsReady()) return;
    _achievementsBackend->ResetAchievement(achievement);
    UploadAtEndOfFrame();
}
void AchievementsManager::ResetAchievements() {
    if (!IsReady()) return;
    _achievementsBackend->ResetAchievements();
    UploadAtEndOfFrame();
}

// Several in one frame go together.
void AchievementsManager::UploadAtEndOfFrame() {
    // Drops the upload that is still waiting and orders a new one, so three unlocks in a frame end
    // in one UploadState.
    CoroutineManager::StopRoutine(_uploadAtEndOfFrameRoutine);
    _uploadAtEndOfFrameRoutine = CoroutineManager::ExecuteEndOfFrame({this, [this] { _achievementsBackend->UploadState(); }});
}

// False can also mean that the backend isn't ready, so it is no proof that the achievement is
// locked.
bool AchievementsManager::IsAchievementUnlocked(Achievement achievement) const {
    return IsReady() && _achievementsBackend->GetAchievement(achievement);
}
// Has an entry for each member of the enum, all of them false while the backend isn't ready.
Engine::OrderedMap<Achievement, bool> AchievementsManager::GetAllAchievementsBackendStatus() const {
    Engine::OrderedMap<Achievement, bool> all;
    for (const auto& member : Engine::EnumTypeOf<Achievement>().Members())
        all[static_cast<Achievement>(member.Value)] = IsAchievementUnlocked(static_cast<Achievement>(member.Value));
    return all;
}

// --- what is achieved ---

static const SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }
static bool Contains(const auto& list, auto value) { return std::ranges::find(list, value) != list.end(); }
static bool HasDefeated(NpcID npc) {
    // An enemy without an entry and one with a count of zero both pass as undefeated.
    const int* count = Save().defeatedEnemies->Find(npc);
    return count && *count > 0;
}
static bool Says(const char* variable) {
    // A variable that was never set reads as false.
    const bool* value = Save().YarnBooleans->Find(variable);
    return value && *value;
}
static bool HasDiscovered(AreaID area) { return Contains(Player::Current()->DiscoveredAreas, area); }
static bool EndedAs(int quest, QuestSolutionQuality quality) { return QuestManager::GetQuestSolutionQuality(quest) == quality; }
// All eleven slots have to be filled: a single empty one, be it the fourth finger, fails the whole
// test.
static bool WearsEverywhere(bool (*isGoodEnough)(const PersistentItem&)) {
    using enum ItemSlotType;
    return std::ranges::all_of(
        std::array{Head, HandHeldRight, HandHeldLeft, Body, Hands, Legs, Feet, Finger1, Finger2, Finger3, Finger4}, [&](ItemSlotType slot) {
            const auto item = Player::Current()->GetInventoryItemInSlot(slot);
            return item && isGoodEnough(*item);
        });
}

// Used by IsAchieved and by OnQuestProgressed, so the test and its trigger speak of the same
// quests.
constexpr int AbyssQuest = 1023, LastQuest = 1033, WindchimeQuest = 2084, RachelQuest = 2085;

// Only reads, and may throw when something it asks isn't there yet; EvaluateAchievement takes that
// as not achieved.
bool AchievementsManager::IsAchieved(Achievement achievement) {
    const auto player = Player::Current();
    const auto quests = ::Services::Instance->QuestManager;
    switch (achievement) {
        case ACH_VAMPIRE: return player->CharacterArchetype() == ::Character::CharacterArchetype::Vampire;
        case ACH_DURARURUVU: return HasDefeated(NpcID::Blackwin);
        case ACH_WESTWOOD: return HasDiscovered(AreaID::WestwoodMarket);
        case ACH_AVAN: return HasDiscovered(AreaID::AreaAvan);
        case ACH_NORTHLANDS: return HasDiscovered(AreaID::AreaFanghold);
        case ACH_AENDISEA: return HasDiscovered(AreaID::AreaAendisea);
        case ACH_STEPPE: return HasDiscovered(AreaID::AreaSteppeLands);
        case ACH_SIBYLLASOLON: return HasDefeated(NpcID::LordSolon) && HasDefeated(NpcID::LadySibylla);
        case ACH_ABYSSRETURN: return QuestManager::IsQuestCompleted(AbyssQuest);
        case ACH_MILENATURN: return Says("$MilenaPlayerVampire");
        case ACH_MILENALEAVE: return Says("$MilenaAuberonVampire");
        case ACH_MORDRA: return HasDefeated(NpcID::Mordra);
        case ACH_ALARIC: return HasDefeated(NpcID::VampireKingAlaric);
        // The three endings are three solution qualities of one quest, so at most one of them
        // holds at a time.
        case ACH_ENDLIBERATOR: return EndedAs(LastQuest, QuestSolutionQuality::Common);
        case ACH_ENDTYRANT: return EndedAs(LastQuest, QuestSolutionQuality::Rare);
        case ACH_ENDLEONTARI: return EndedAs(LastQuest, QuestSolutionQuality::Epic);
        // Both lists hold None once.
        case ACH_BELLTOWERS:
            // Compares sizes alone. If the enum had five members with None among them, the
            // discovered list would need five entries, its own None included.
            return player->DiscoveredBelltowerBuffs.size() == Engine::EnumTypeOf<::World::BelltowerBuff>().Members().size();
        case ACH_EQUIPWEAPON: return Save().discoveredHandHeldTypes->size() == Engine::EnumTypeOf<HandHeldType>().Members().size();
        case ACH_QUESTALLHQ: return quests->AreAllQuestsWithTagCompleted(::QuestSystem::QuestTag::Stalker);
        case ACH_QUESTALLSQ: return quests->AreAllQuestsWithTagCompleted(::QuestSystem::QuestTag::Seeker);
        case ACH_ALLBRUTALS: return ::World::BrutalManager::Instance->HasKilledAllWorldBrutals(false);
        case ACH_LEVEL10: return player->Level() >= 10;
        case ACH_LEVEL25: return player->Level() >= 25;
        case ACH_LEVEL50: return player->Level() >= 50;
        case ACH_BLOODSTONEFORGE: return Save().hasUsedBloodstoneForge;
        case ACH_MAXBLOODSTONE:
            return WearsEverywhere([](const PersistentItem& item) { return item.ItemUpgradeLevel() == PersistentItem::MaxUpgradeLevel; });
        // Rare or anything above it will do, but a piece without item data counts as not good
        // enough.
        case ACH_RARE: return WearsEverywhere([](const PersistentItem& item) { return item.item && item.item->Rarity >= Rarity::Rare; });
        case ACH_WINDCHIME: return QuestManager::IsQuestCompleted(WindchimeQuest);
        case ACH_KILLRACHEL: return EndedAs(RachelQuest, QuestSolutionQuality::Epic);
        case ACH_PVPWIN: return Save().pvpWins > 0;
        case ACH_DIE: return Save().playerDeaths > 0;
        // No deaths alone would hold from the first minute, so the last quest has to be completed
        // as well.
        case ACH_NEVERDIE: return QuestManager::IsQuestCompleted(LastQuest) && Save().playerDeaths == 0;
        case ACH_BRUTALTIER1:
        case ACH_BRUTALTIER2:
        case ACH_BRUTALTIER3:
        case ACH_BRUTALTIER4:
        case ACH_BRUTALTIER5:
            // The tier comes from the distance to the first: ACH_BRUTALTIER3 lies 2 behind
            // ACH_BRUTALTIER1, and 2 + 1 gives tier 3. This needs the five members to stay next to
            // each other and in this order.
            return Contains(*Save().defeatedDailyBrutalTiers, static_cast<int>(achievement) - static_cast<int>(ACH_BRUTALTIER1) + 1);
    }
    // Reached by a member without a case above, so a new achievement stays locked until it gets
    // one.
    return false;
}

// --- when to look ---

void AchievementsManager::OnOpponentsDefeated(
    Engine::Ref<::Battles::BattleController>, std::vector<Engine::Ref<::Character::Character>> defeated) {
    // Sibylla and Solon lead to the same achievement, as either may fall last. The look counts
    // defeats in the save, so they have to be entered there before this signal for it to succeed.
    constexpr std::pair<NpcID, Achievement> foes[] = {{NpcID::Blackwin, ACH_DURARURUVU}, {NpcID::LadySibylla, ACH_SIBYLLASOLON},
        {NpcID::LordSolon, ACH_SIBYLLASOLON}, {NpcID::Mordra, ACH_MORDRA}, {NpcID::VampireKingAlaric, ACH_ALARIC}};
    for (const auto& each : defeated) {
        // Null for somebody who is no NPC, hence the test in the loop; the cast to Enemy below is
        // treated likewise.
        const auto npc = Engine::RefCast<::Character::NPC>(each);
        for (const auto& [id, achievement] : foes)
            if (npc && npc->NpcID() == id) EvaluateAchievement(achievement);
        const auto enemy = Engine::RefCast<::Character::Enemy>(each);
        const auto brutals = ::World::BrutalManager::Instance;
        // Counting all the brutals is left until one that belongs to the world has fallen.
        if (enemy && enemy->EnemyType() == ::Character::EnemyType::Brutal && brutals && brutals->GetWorldBrutalFromCharacter(each))
            EvaluateAchievement(ACH_ALLBRUTALS);
    }
}

void AchievementsManager::OnPlayerAreaChanged() {
    constexpr std::pair<AreaID, Achievement> areas[] = {{AreaID::WestwoodMarket, ACH_WESTWOOD}, {AreaID::AreaAvan, ACH_AVAN},
        {AreaID::AreaFanghold, ACH_NORTHLANDS}, {AreaID::AreaAendisea, ACH_AENDISEA}, {AreaID::AreaSteppeLands, ACH_STEPPE}};
    // Being in an area is only the prompt. IsAchieved looks at the discovered areas, so the area
    // has to be listed there by the time this runs.
    for (const auto& [area, achievement] : areas)
        if (Contains(Player::Current()->CurrentAreas, area)) EvaluateAchievement(achievement);
}

void AchievementsManager::OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest) {
    using ::QuestSystem::QuestTagExtensions::HasAnyFlag;
    // The last quest stands here four times, for its three endings and for getting through without
    // dying; each is judged by itself.
    constexpr std::pair<int, Achievement> quests[] = {{AbyssQuest, ACH_ABYSSRETURN}, {LastQuest, ACH_ENDLIBERATOR},
        {LastQuest, ACH_ENDTYRANT}, {LastQuest, ACH_ENDLEONTARI}, {LastQuest, ACH_NEVERDIE}, {WindchimeQuest, ACH_WINDCHIME},
        {RachelQuest, ACH_KILLRACHEL}};
    for (const auto& [id, achievement] : quests)
        if (quest->id == id) EvaluateAchievement(achievement);
    // The tags are flags, so a quest that bears both leads to both looks.
    if (HasAnyFlag(quest->questTags, ::QuestSystem::QuestTag::Stalker)) EvaluateAchievement(ACH_QUESTALLHQ);
    if (HasAnyFlag(quest->questTags, ::QuestSystem::QuestTag::Seeker)) EvaluateAchievement(ACH_QUESTALLSQ);
}

void AchievementsManager::OnPlayerItemEquipped(Engine::Shared<::PersistentItem> item) {
    // One finished piece is a cheap sign that the whole outfit is worth checking. The check reads
    // the slots, so the item has to be in its slot already.
    if (item->ItemUpgradeLevel() == PersistentItem::MaxUpgradeLevel) EvaluateAchievement(ACH_MAXBLOODSTONE);
    // Wider than the test itself: anything above Common prompts a look, while IsAchieved asks for
    // Rare at least in every slot.
    if (item->item && item->item->Rarity > Rarity::Common) EvaluateAchievement(ACH_RARE);
}

// The variable only prompts the look, and the player's archetype decides. If it has not changed by
// then, nothing is unlocked.
void AchievementsManager::OnPlayerIsVampire(bool value) {
    if (value) EvaluateAchievement(ACH_VAMPIRE);
}
void AchievementsManager::OnMilenaTurned(bool value) {
    if (value) EvaluateAchievement(ACH_MILENATURN);
}
void AchievementsManager::OnMilenaLeft(bool value) {
    if (value) EvaluateAchievement(ACH_MILENALEAVE);
}

}
