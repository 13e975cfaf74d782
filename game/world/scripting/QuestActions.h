#pragma once
#include "game/core/ContentKinds.h"
#include "game/progression/QuestSolutionQuality.h"
#include "game/world/scripting/CustomAction.h"

namespace World::Actions {

class StartQuestAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Content::QuestId _questId;

    REFLECTED
};

// To its next part, to a given one, or with a quality to its end.
class ProgressQuestAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Content::QuestId _questId;
    bool _setToQuestPartId = false;
    Content::QuestPartId _questPartId;
    ::QuestSystem::QuestSolutionQuality _solutionQuality{};

    REFLECTED
};

class CompleteQuestAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Content::QuestId _questId;
    ::QuestSystem::QuestSolutionQuality _solutionQuality{};

    REFLECTED
};

// What the scripts remember becomes what they declare, and everybody hears of it.
class ResetYarnVariablesAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    std::vector<Engine::VariableName> variablesToReset;

    REFLECTED
};

}
