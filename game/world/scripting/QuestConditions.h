#pragma once
#include "game/core/ContentKinds.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/world/scripting/SignalCondition.h"

namespace QuestSystem {
class Quest;
enum class QuestTag;
enum class QuestType;
}

namespace World::ConditionalEvents {

enum class QuestConditionState { Unassigned = 0, Active, CompletedCommon, CompletedRare, CompletedEpic, CompletedAny };
enum class QuestPartConditionState { Unassigned = 0, Active, Completed };

// How a quest stands. An abandoned one is completed, too.
class QuestCondition : public Condition {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;

private:
    Content::QuestId _questId;
    QuestConditionState _condition{};

    REFLECTED
};

// How one part of a quest stands.
class QuestPartCondition : public Condition {
public:
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;

private:
    void OnQuestChanged();
    // A quest may jump over this part, or begin anew, and then nobody speaks of the part.
    void OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest);

    Content::QuestId _questId;
    Content::QuestPartId _questPartId;
    QuestPartConditionState _condition{};

    REFLECTED
};

// No quest of the kind is left to do.
class AllQuestsOfTypeCompleted : public SignalCondition<::Core::Signals::QuestProgressed> {
public:
    AllQuestsOfTypeCompleted() : _questType{} {}

protected:
    bool IsConditionMetInternal() override;
    bool Concerns(Engine::Shared<::QuestSystem::Quest> quest) override;

private:
    ::QuestSystem::QuestType _questType;

    REFLECTED
};

// No quest that has one of the tags is left to do.
class AllQuestsWithTagsCompleted : public SignalCondition<::Core::Signals::QuestProgressed> {
public:
    AllQuestsWithTagsCompleted() : _questTags{} {}

protected:
    bool IsConditionMetInternal() override;
    bool Concerns(Engine::Shared<::QuestSystem::Quest> quest) override;

private:
    ::QuestSystem::QuestTag _questTags;

    REFLECTED
};

}
