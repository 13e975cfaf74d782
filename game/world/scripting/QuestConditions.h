#pragma once
#include "game/world/scripting/Condition.h"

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
    int _questId = 0;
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

    int _questId = 0, _questPartId = 0;
    QuestPartConditionState _condition{};

    REFLECTED
};

// No quest of the kind is left to do.
class AllQuestsOfTypeCompleted : public Condition {
public:
    AllQuestsOfTypeCompleted() : _questType{} {}
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;

private:
    void OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest);

    ::QuestSystem::QuestType _questType;

    REFLECTED
};

// No quest that has one of the tags is left to do.
class AllQuestsWithTagsCompleted : public Condition {
public:
    AllQuestsWithTagsCompleted() : _questTags{} {}
    void Setup(Engine::Callback<void()> reevaluate) override;
    void CleanUp() override;

protected:
    bool IsConditionMetInternal() override;

private:
    void OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest);

    ::QuestSystem::QuestTag _questTags;

    REFLECTED
};

}
