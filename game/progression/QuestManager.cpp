/*
 * Moves the player's quests through their parts and keeps the result in the save. There a quest
 * stands among the active ones with its current part, among the completed ones with quality and
 * time, or in neither if it hasn't begun. Starting, progressing, completing and resetting change
 * the save first and send out the news afterwards, so that listeners who ask back find the new
 * state. Init has to come before the parts are started, since it links them to their quests and
 * mends the save.
 */
#include "game/progression/QuestManager.h"

#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/backend/EventEntry.h"
#include "game/backend/EventsData.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/Guarded.h"
#include "game/core/Services.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ResourceType.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/progression/QuestsInGame.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/IntExtensions.h"
#include "game/world/scripting/CustomAction.h"
#include "game/world/scripting/QuestEventsManager.h"

#include <algorithm>

REFLECT(QuestSystem::QuestManager, Engine::Component)
    FIELD(questsInGame)
END

namespace QuestSystem {

using ::Core::TryTo;
using ::Core::Signals::ChangedTrackedSideQuest;
using ::Core::Signals::QuestProgressed;
using ::Core::Signals::Signals;
using ::Util::Analytics;
using ::Util::ExtensionMethods::IntExtensions::AddWithinLimits;
using ::World::ConditionalEvents::QuestEventsManager;

// Doesn't check for a loaded save. The static questions ask HasSave first; everything else that
// comes here needs a loaded character.
static SaveDataDTO& Save() { return *::Core::SaveManager::Instance->SaveDataDTO; }

// The notices of quests are the same whoever raises them.
static void Notify(const std::string& text, ::UI::NotificationType type) {
    if (const auto notices = ::Services::Instance->NotificationsManager) notices->AddNotification(text, type);
}

// A part that fails to start is caught here: the quest stays active in the save, and the caller
// goes on with its news.
static void Start(QuestPart& part) {
    TryTo("the start of a quest's part", [&] { part.Start(); });
}

// --- the life of the manager ---

void QuestManager::Init() {
    for (const auto& quest : Quests()) quest->Init();
    // The world asks how far they are while it starts.
    for (auto& [id, record] : *Save().activeQuests) {
        // An unknown quest is only reported and its record stays; later lookups find no quest for
        // the id and pass it over. With an unknown part the quest begins again at its first one,
        // and the new record drops what was counted.
        const auto quest = GetQuest(id);
        if (!quest || quest->questParts.empty()) {
            Analytics::LogErrorToCrashlytics(Engine::Format("The save has an unknown quest: {0}", id));
        } else if (!quest->GetQuestPart(record.QuestPartId)) {
            Analytics::LogErrorToCrashlytics(Engine::Format("The save has an unknown part of quest {0}: {1}", id, record.QuestPartId));
            record = {quest->questParts.front()->id};
        }
    }
}

void QuestManager::OnStarted() {
    Component::OnStarted();
    Signals::Get<::Core::Signals::OnEventStateChanged>().AddListener(Engine::Bind<&QuestManager::OnEventStateChanged>(this));
}

void QuestManager::OnDestroyed() {
    Component::OnDestroyed();
    // Runs over a copy, so that a Stop which takes its requirement off the shared list can't upset
    // the loop.
    for (const auto& requirement : std::vector(QuestPartRequirement::RunningQuestPartRequirements)) requirement->Stop();
}

// Picks up the quests that the save already has as active. Only their ids are copied, and the part
// is looked up at its turn: a quest that ended meanwhile has none and is passed over. One that
// began meanwhile isn't in the copy, but StartQuest has already started its part.
void QuestManager::StartQuestParts() {
    std::vector<int> ids;
    for (const auto& [id, record] : *Save().activeQuests) ids.push_back(id);
    // The start of one may end another.
    for (const int id : ids)
        if (const auto part = GetActiveQuestPartForQuest(id)) Start(*part);
}

void QuestManager::OnEventStateChanged(Engine::Shared<::Backend::EventEntry>) { CheckEventQuests(); }

void QuestManager::CheckEventQuests() {
    const auto backend = ::Backend::FirebaseWrapper::Instance;
    // Without data from the backend nothing is known about events, and no quest is reset on a
    // guess.
    const auto events = backend && backend->CachedBootstrapData() ? backend->CachedBootstrapData()->Events : nullptr;
    if (!events) return;
    for (const auto& quest : Quests()) {
        if (quest->questType != QuestType::Event || quest->eventID == ::Backend::EventID::None) continue;
        const auto event = events->GetEvent(quest->eventID);
        // An event that is over puts its quest back to not begun, so that it can be done again
        // next time. After that it is neither active nor completed, which keeps the next signal
        // from running its onReset actions again.
        if (event && !event->IsEventActive() && (IsQuestActive(quest->id) || IsQuestCompleted(quest->id))) ResetQuest(quest);
    }
}

// --- what happens to a quest ---

// Conditions of the world first, then everybody. Whoever fails at the news doesn't hold up the story.
void QuestManager::Announce(const Engine::Shared<Quest>& quest, bool wholeQuest, std::initializer_list<int> parts) const {
    // Start, end and reset concern the quest as a whole; a step from one part to the next is news
    // of these two parts only.
    if (wholeQuest) TryTo("the news of a quest", [&] { QuestEventsManager::InvokeQuestChanged(quest->id); });
    for (const int part : parts) TryTo("the news of a quest's part", [&] { QuestEventsManager::InvokeQuestPartChanged(quest->id, part); });
    ::Core::Announce<QuestProgressed>(quest);
}

// False if the quest is unknown, has no parts, is active or is over. An abandoned quest counts as
// over, so it takes a reset before it can start again.
bool QuestManager::StartQuest(int id) {
    const auto quest = GetQuest(id);
    if (!quest || quest->questParts.empty() || IsQuestActive(id) || IsQuestCompleted(id)) return false;
    const auto part = quest->questParts.front();
    (*Save().activeQuests)[id] = {part->id};
    // The record is already in the save: a part that progresses its quest right at the start would
    // otherwise find it inactive and be refused.
    Start(*part);
    Analytics::OnQuestStarted(*quest);
    Analytics::OnQuestPartStarted(*quest, *part);
    // An id of 0 means that no side quest is tracked. Only then does a new one take the place, so
    // the player's own choice isn't overridden.
    if (QuestTypeExtensions::IsTrackableSideQuestType(quest->questType) && Save().trackedSideQuestID == 0) {
        Save().trackedSideQuestID = id;
        ::Core::Announce<ChangedTrackedSideQuest>(nullptr, quest);
    }
    if (quest->questType != QuestType::Hidden) Notify(quest->GetTitle(), QuestTypeExtensions::GetStartedNotificationType(quest->questType));
    Announce(quest, true, {part->id});
    return true;
}

// Goes to the given part, else to the next in the list, else ends the quest. With parts 1, 2, 3
// and the player at 2, the index 1 + 1 leads to part 3; at 3 a real quality completes the quest,
// while NotAnEnding changes nothing and gives false. Before the last part the quality goes only to
// the analytics.
bool QuestManager::ProgressQuest(int questID, QuestSolutionQuality quality, std::optional<int> overrideQuestPartIdToMoveTo) {
    const auto quest = GetQuest(questID);
    const auto part = GetActiveQuestPartForQuest(questID);
    if (!quest || IsQuestCompleted(questID) || !part) return false;
    Engine::Shared<QuestPart> next;
    // An override wins at the last part too and may lead backwards. If the quest has no such part,
    // next stays null and nothing changes.
    if (overrideQuestPartIdToMoveTo) next = quest->GetQuestPart(*overrideQuestPartIdToMoveTo);
    else if (part != quest->questParts.back()) next = quest->questParts[static_cast<std::size_t>(quest->GetQuestPartIndex(part->id)) + 1];
    else if (quality != QuestSolutionQuality::NotAnEnding) {
        CompleteQuest(quest, quality);
        return true;
    }
    if (!next) return false;
    // The old part stops before the record changes, so that its requirements don't count into the
    // record of the next.
    part->Stop();
    // A new record: kills count from the beginning of a part.
    (*Save().activeQuests)[questID] = {next->id};
    Start(*next);
    Announce(quest, false, {part->id, next->id});
    Analytics::OnQuestPartCompleted(*quest, part.Get(), quality);
    Analytics::OnQuestPartStarted(*quest, *next);
    return true;
}

void QuestManager::CompleteQuest(int questID, QuestSolutionQuality quality) {
    if (const auto quest = GetQuest(questID)) CompleteQuest(quest, quality);
}

void QuestManager::CompleteQuest(const Engine::Shared<Quest>& quest, QuestSolutionQuality quality) {
    // Keeps a second call from paying again. The completed record is written before the rewards,
    // so a call that comes back here while they are given ends at this line too.
    if (IsQuestCompleted(quest->id)) return;
    for (const auto& part : quest->questParts) part->Stop();
    // Has to be read before the record goes. It is null if the quest wasn't active; the news then
    // carries part 0 and the analytics get a null part.
    const auto part = GetActiveQuestPartForQuest(quest->id);
    Save().activeQuests->Remove(quest->id);
    (*Save().completedQuests)[quest->id] = {quality, Engine::DateTime::UtcNow().Ticks()};
    // Who abandons a quest gets neither notice nor rewards.
    if (quality != QuestSolutionQuality::Abandoned) {
        Notify(quest->GetTitle(), QuestTypeExtensions::GetCompletedNotificationType(quest->questType));
        if (const QuestEnding* ending = quest->GetQuestEnding(quality)) GiveRewardsAndShowNotifs(ending->rewards);
    }
    TryTo("the day's count of quests",
        [] { Save().dailyStats->SetQuestsCompleted(AddWithinLimits(Save().dailyStats->QuestsCompleted(), 1)); });
    Announce(quest, true, {part ? part->id : 0});
    Analytics::OnQuestCompleted(*quest, quality);
    Analytics::OnQuestPartCompleted(*quest, part.Get(), quality);
    // The follow-up starts before tracking moves on, so it is already among the quests that can be
    // tracked next.
    if (quest->nextQuest) StartQuest(quest->nextQuest->id);
    if (QuestTypeExtensions::IsTrackableSideQuestType(quest->questType) && IsQuestTracked(quest)) TrackFirstActiveSideQuest();
}

// NotAnEnding means that the save has no ending for the quest, so one that is over keeps the
// quality it has.
void QuestManager::AbandonQuest(int questID) {
    if (GetQuestSolutionQuality(questID) == QuestSolutionQuality::NotAnEnding) CompleteQuest(questID, QuestSolutionQuality::Abandoned);
}

// Takes the quest out of both lists, as if it had never begun. That happens before the onReset
// actions, so one of them could start it again. Each action is tried on its own and a failing one
// doesn't stop the rest.
void QuestManager::ResetQuest(const Engine::Shared<Quest>& quest) {
    for (const auto& part : quest->questParts) part->Stop();
    const auto part = GetActiveQuestPartForQuest(quest->id);
    Save().activeQuests->Remove(quest->id);
    Save().completedQuests->Remove(quest->id);
    for (const auto& action : quest->onReset)
        if (action) TryTo("the reset of a quest", [&] { action->Invoke(); });
    Announce(quest, true, {part ? part->id : 0});
    if (QuestTypeExtensions::IsTrackableSideQuestType(quest->questType) && IsQuestTracked(quest)) TrackFirstActiveSideQuest();
}

// --- rewards ---

void QuestManager::GiveRewardsAndShowNotifs(const std::vector<QuestReward>& rewards) {
    using ::Character::CharacterStat;
    namespace Stats = ::Character::CharacterStatExtensions;
    if (rewards.empty()) return;
    // Rewards are given one by one but shown as sums. Gold of 50 and 30 becomes one entry of 80.
    // For an item the amount is its id, so two rewards with item 12 count as 2 under key 12 and
    // appear as its name with "x2".
    Engine::OrderedMap<ResourceType, int> sums;
    Engine::OrderedMap<int, int> items;
    for (const QuestReward& reward : rewards) {
        TryTo("a quest's reward", [&] { ::Services::Instance->Player->AddResource(reward.resourceType, reward.amount, "Quest Reward"); });
        if (reward.resourceType == ResourceType::Item) ++items[reward.amount];
        else sums[reward.resourceType] += reward.amount;
    }
    std::string text;
    const auto add = [&text](const std::string& line) { text += (text.empty() ? "" : ", ") + line; };
    // Fixes the order in the notice. A type that isn't listed here is given all the same but not
    // mentioned.
    const std::pair<ResourceType, std::string> names[] = {
        {ResourceType::XP, Stats::GetLocalizedShortHand(CharacterStat::Experience)},
        {ResourceType::Gold, Stats::GetLocalizedName(CharacterStat::PrimaryCurrency)},
        {ResourceType::Shards, Stats::GetLocalizedName(CharacterStat::PremiumCurrency)},
        {ResourceType::BloodStone, Stats::GetLocalizedName(CharacterStat::BloodStone)},
        {ResourceType::Essence, Stats::GetLocalizedName(CharacterStat::Essence)},
    };
    for (const auto& [type, name] : names)
        if (sums[type] > 0) add(Engine::Format("{0} {1}", sums[type], name));
    for (const auto& [id, count] : items) {
        const auto item = ::Services::Instance->ItemRepository()->GetItem(id);
        if (item) add(count == 1 ? item->GetName() : Engine::Format("{0} x{1}", item->GetName(), count));
    }
    Notify(text, ::UI::NotificationType::Rewards);
}

// --- questions ---

const QuestManager::QuestList& QuestManager::Quests() const {
    // The function returns a reference, so the empty list has to outlive the call.
    static const QuestList none;
    return questsInGame ? questsInGame->Quests() : none;
}
Engine::Shared<Quest> QuestManager::GetQuest(int questID) const { return questsInGame ? questsInGame->GetQuestById(questID) : nullptr; }

// The interface asks also where no character is loaded.
static bool HasSave() { return ::Core::SaveManager::Instance && ::Core::SaveManager::Instance->SaveDataDTO; }

bool QuestManager::IsQuestActive(int questID) { return HasSave() && Save().activeQuests->Contains(questID); }
bool QuestManager::IsQuestCompleted(int questID) { return HasSave() && Save().completedQuests->Contains(questID); }

// NotAnEnding for a quest that isn't over, also where no save is loaded. An abandoned one has a
// quality of its own.
QuestSolutionQuality QuestManager::GetQuestSolutionQuality(int questID) {
    const QuestCompletionData* completion = HasSave() ? Save().completedQuests->Find(questID) : nullptr;
    return completion ? completion->QuestSolutionQuality : QuestSolutionQuality::NotAnEnding;
}
std::string QuestManager::GetQuestCompletedSolution(int questID) { return Engine::EnumName(GetQuestSolutionQuality(questID)); }

bool QuestManager::IsQuestPartActive(int questID, int questPartID) {
    const QuestPartSaveData* record = HasSave() ? Save().activeQuests->Find(questID) : nullptr;
    return record && record->QuestPartId == questPartID;
}

bool QuestManager::IsQuestPartCompleted(int questID, int questPartID) const {
    const QuestPartSaveData* record = HasSave() ? Save().activeQuests->Find(questID) : nullptr;
    // Without a record the quest either hasn't begun or is over. Once it is over every part counts
    // as completed, also after abandoning and also parts that were jumped over.
    if (!record) return GetQuestSolutionQuality(questID) != QuestSolutionQuality::NotAnEnding;
    const auto quest = GetQuest(questID);
    // Compares positions, not ids: with parts 10, 5, 7 and the player at 7, parts 10 and 5 are
    // completed and 7 isn't. A jump back makes later parts open again. For an active quest, a part
    // that it doesn't have raises the error of GetQuestPartIndex.
    return quest && quest->GetQuestPartIndex(questPartID) < quest->GetQuestPartIndex(record->QuestPartId);
}

bool QuestManager::AreAllQuestsWithTagCompleted(QuestTag questTag) const {
    // One shared flag is enough to be asked about. True if no quest has the tag; abandoned quests
    // count as completed.
    return std::ranges::none_of(Quests(), [questTag](const auto& quest) {
        return QuestTagExtensions::HasAnyFlag(quest->questTags, questTag) && !IsQuestCompleted(quest->id);
    });
}

QuestManager::QuestList QuestManager::GetActiveQuests() const {
    QuestList quests;
    for (const auto& [id, record] : *Save().activeQuests)
        if (const auto quest = GetQuest(id)) quests.push_back(quest);
    return quests;
}

QuestManager::QuestList QuestManager::GetCompletedQuests() const {
    QuestList quests;
    for (const auto& [id, completion] : *Save().completedQuests)
        if (const auto quest = GetQuest(id)) quests.push_back(quest);
    // The latest comes first, and equal times keep the order of the save. Find can't miss here, as
    // the ids were just taken from the same records.
    std::ranges::stable_sort(
        quests, std::greater(), [](const auto& quest) { return Save().completedQuests->Find(quest->id)->CompletionTimestamp; });
    return quests;
}

std::vector<Engine::Shared<QuestPart>> QuestManager::GetActiveQuestParts() const {
    std::vector<Engine::Shared<QuestPart>> parts;
    for (const auto& quest : GetActiveQuests())
        if (const auto part = GetActiveQuestPartForQuest(quest->id)) parts.push_back(part);
    return parts;
}

// Null if the quest isn't active, is unknown or lacks the recorded part. Callers use it to tell
// whether there is anything to start or progress.
Engine::Shared<QuestPart> QuestManager::GetActiveQuestPartForQuest(int questID) const {
    const QuestPartSaveData* record = Save().activeQuests->Find(questID);
    const auto quest = GetQuest(questID);
    return record && quest ? quest->GetQuestPart(record->QuestPartId) : nullptr;
}

// --- tracking ---

bool QuestManager::IsQuestTracked(const Engine::Shared<Quest>& quest) {
    // Main quests are tracked without being recorded; the save has room for one side quest beside
    // them.
    return quest->questType == QuestType::Main || Save().trackedSideQuestID == quest->id;
}

void QuestManager::AddQuestToTracked(const Engine::Shared<Quest>& quest) {
    if (quest->questType == QuestType::Main) return;
    // The new id is in the save before the signal goes out, so listeners who ask IsQuestTracked
    // get the new answer.
    const int previous = std::exchange(Save().trackedSideQuestID, quest->id);
    Signals::Get<ChangedTrackedSideQuest>().Dispatch(GetQuest(previous), quest);
}

void QuestManager::TrackFirstActiveSideQuest() {
    for (const auto& quest : GetActiveQuests()) {
        if (!QuestTypeExtensions::IsTrackableSideQuestType(quest->questType)) continue;
        // If the first suitable quest is tracked already, no signal is sent, and the search ends
        // there all the same.
        if (Save().trackedSideQuestID != quest->id) AddQuestToTracked(quest);
        return;
    }
}

}
