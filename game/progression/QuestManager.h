#pragma once
#include "engine/object/Component.h"

namespace QuestSystem {

// Starts, progresses and completes quests.
class QuestManager : public Engine::Component {
public:
    void Init() {}
    void StartQuestParts() {}
    void CheckEventQuests() {}
    static bool IsQuestCompleted(int questId);

    REFLECTED
};

}
