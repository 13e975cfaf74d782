/*
 * Answers whether a quest, one part of it or a whole group of quests stands as content wants it.
 * The conditions for a single quest or part register with QuestEventsManager in Setup and leave it
 * in CleanUp. The group conditions inherit their listening from SignalCondition and add only the
 * question and a filter. The answers are read from the quest system whenever they are asked for;
 * no copy of a quest's state is kept here.
 */
#include "game/world/scripting/QuestConditions.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestsInGame.h"
#include "game/world/scripting/QuestEventsManager.h"

#include <algorithm>

REFLECT_ENUM(World::ConditionalEvents::QuestConditionState, Unassigned, Active, CompletedCommon, CompletedRare, CompletedEpic, CompletedAny)
REFLECT_ENUM(World::ConditionalEvents::QuestPartConditionState, Unassigned, Active, Completed)
REFLECT(World::ConditionalEvents::QuestCondition, World::ConditionalEvents::Condition)
    FIELD(_questId)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::QuestPartCondition, World::ConditionalEvents::Condition)
    FIELD(_questId)
    FIELD(_questPartId)
    FIELD(_condition)
END
REFLECT(World::ConditionalEvents::AllQuestsOfTypeCompleted, World::ConditionalEvents::Condition)
    FIELD(_questType)
END
REFLECT(World::ConditionalEvents::AllQuestsWithTagsCompleted, World::ConditionalEvents::Condition)
    FIELD(_questTags)
END

namespace World::ConditionalEvents {

using ::Core::Signals::QuestProgressed;
using ::Core::Signals::Signals;
using ::QuestSystem::Quest;
using ::QuestSystem::QuestManager;
using ::QuestSystem::QuestSolutionQuality;

static Engine::Ref<QuestManager> Quests() { return ::Services::Instance->QuestManager; }

// --- one quest ---

void QuestCondition::Setup(Engine::Callback<void()> reevaluate) {
    // The base receives the callback before the listener is added, so a change of the quest cannot
    // reach Reevaluate ahead of it.
    Condition::Setup(std::move(reevaluate));
    QuestEventsManager::RegisterQuestListener(_questId, Engine::Bind<&QuestCondition::Reevaluate>(this));
}
void QuestCondition::CleanUp() {
    // Binding the same method and object again names the handler that Setup added. It is looked up
    // under _questId, so the id must not change between the two calls.
    QuestEventsManager::RemoveQuestListener(_questId, Engine::Bind<&QuestCondition::Reevaluate>(this));
    Condition::CleanUp();
}

bool QuestCondition::IsConditionMetInternal() {
    const auto quality = QuestManager::GetQuestSolutionQuality(_questId);
    switch (_condition) {
        // NotAnEnding is also the quality of a quest that is still running, so the quest must be
        // inactive as well to count as unassigned.
        case QuestConditionState::Unassigned: return !QuestManager::IsQuestActive(_questId) && quality == QuestSolutionQuality::NotAnEnding;
        case QuestConditionState::Active: return QuestManager::IsQuestActive(_questId);
        case QuestConditionState::CompletedCommon: return quality == QuestSolutionQuality::Common;
        case QuestConditionState::CompletedRare: return quality == QuestSolutionQuality::Rare;
        case QuestConditionState::CompletedEpic: return quality == QuestSolutionQuality::Epic;
        // Whatever differs from NotAnEnding counts, so a newly added ending would be included here
        // without a change, but not in the three cases above.
        case QuestConditionState::CompletedAny: return quality != QuestSolutionQuality::NotAnEnding;
    }
    // Each named state returns above; only a number outside the enum gets here.
    throw Engine::OutOfRangeError("_condition", "no state of a quest");
}

// --- one part ---

void QuestPartCondition::Setup(Engine::Callback<void()> reevaluate) {
    Condition::Setup(std::move(reevaluate));
    // News comes from three sources: the part itself, the quest as a whole, and progress in any
    // quest. CleanUp has to take back all three, or a handler bound to this object would stay
    // behind.
    QuestEventsManager::RegisterQuestPartListener(_questId, _questPartId, Engine::Bind<&QuestPartCondition::Reevaluate>(this));
    QuestEventsManager::RegisterQuestListener(_questId, Engine::Bind<&QuestPartCondition::OnQuestChanged>(this));
    Signals::Get<QuestProgressed>().AddListener(Engine::Bind<&QuestPartCondition::OnQuestProgressed>(this));
}
void QuestPartCondition::CleanUp() {
    QuestEventsManager::RemoveQuestPartListener(_questId, _questPartId, Engine::Bind<&QuestPartCondition::Reevaluate>(this));
    QuestEventsManager::RemoveQuestListener(_questId, Engine::Bind<&QuestPartCondition::OnQuestChanged>(this));
    Signals::Get<QuestProgressed>().RemoveListener(Engine::Bind<&QuestPartCondition::OnQuestProgressed>(this));
    Condition::CleanUp();
}

bool QuestPartCondition::IsConditionMetInternal() {
    const auto quests = Quests();
    switch (_condition) {
        case QuestPartConditionState::Active: return quests->IsQuestPartActive(_questId, _questPartId);
        case QuestPartConditionState::Completed: return quests->IsQuestPartCompleted(_questId, _questPartId);
        // This state has no query of its own. It is what remains when the part is neither active
        // nor completed.
        case QuestPartConditionState::Unassigned:
            return !quests->IsQuestPartActive(_questId, _questPartId) && !quests->IsQuestPartCompleted(_questId, _questPartId);
    }
    throw Engine::OutOfRangeError("_condition", "no state of a quest's part");
}

void QuestPartCondition::OnQuestChanged() {
    // The quest listener is also called for changes that do not end the quest; those are passed
    // over here.
    if (QuestManager::IsQuestCompleted(_questId)) Reevaluate();
}

void QuestPartCondition::OnQuestProgressed(Engine::Shared<Quest> quest) {
    // The signal comes for every quest, so the id is compared first. Then Reevaluate runs only if
    // the answer differs from the last one, which avoids repeating it when the part's own listener
    // has already dealt with the step.
    if (quest->id == _questId && LastEvaluation() != Peek()) Reevaluate();
}

// --- many quests ---

bool AllQuestsOfTypeCompleted::IsConditionMetInternal() {
    // One unfinished quest of the type is enough for false. If there is no quest of the type at
    // all, the condition is met.
    return std::ranges::none_of(Quests()->Quests(),
        [this](const auto& quest) { return quest->questType == _questType && !QuestManager::IsQuestCompleted(quest->id); });
}
bool AllQuestsOfTypeCompleted::Concerns(Engine::Shared<Quest> quest) {
    // Progress that leaves a quest unfinished does not lead to a new evaluation; its completion
    // does.
    return quest->questType == _questType && QuestManager::IsQuestCompleted(quest->id);
}

bool AllQuestsWithTagsCompleted::IsConditionMetInternal() { return Quests()->AreAllQuestsWithTagCompleted(_questTags); }
bool AllQuestsWithTagsCompleted::Concerns(Engine::Shared<Quest> quest) {
    // One shared tag is enough to pass. With 0b110 wanted, a quest tagged 0b010 concerns this
    // condition once it is completed.
    return ::QuestSystem::QuestTagExtensions::HasAnyFlag(quest->questTags, _questTags) && QuestManager::IsQuestCompleted(quest->id);
}

}
