#pragma once
#include "game/progression/QuestSolutionQuality.h"

#include <cstdint>

// How and when a quest ended; Unix milliseconds.
struct QuestCompletionData {
    ::QuestSystem::QuestSolutionQuality QuestSolutionQuality{};
    std::int64_t CompletionTimestamp = 0;
};
