#pragma once
#include "game/progression/QuestSolutionQuality.h"

#include <cstdint>

// How and when a quest ended; in ticks of DateTime, UTC.
struct QuestCompletionData {
    ::QuestSystem::QuestSolutionQuality QuestSolutionQuality{};
    std::int64_t CompletionTimestamp = 0;
};
