#include "game/progression/QuestManager.h"

#include "engine/object/Reflect.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"

REFLECT(QuestSystem::QuestManager, Engine::Component)
END

namespace QuestSystem {

bool QuestManager::IsQuestCompleted(int questId) {
    const auto saves = ::Core::SaveManager::Instance;
    return saves && saves->SaveDataDTO && saves->SaveDataDTO->completedQuests->Contains(questId);
}

}
