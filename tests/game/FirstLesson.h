#pragma once
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/progression/QuestCompletionData.h"

// Only after it the player arranges his own things.
inline void FinishFirstLesson() {
    constexpr int Quest = 1001;
    auto& save = *Core::SaveManager::Instance->SaveDataDTO;
    save.activeQuests->Remove(Quest);
    (*save.completedQuests)[Quest] = {QuestSystem::QuestSolutionQuality::Common, 1};
}
