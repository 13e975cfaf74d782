#pragma once
#include "game/progression/QuestSolutionQuality.h"

#include <string>
#include <vector>

enum class ResourceType;

namespace QuestSystem {

struct QuestReward {
    QuestReward();
    void ExpectNames() const;

    ResourceType resourceType;
    int amount = 0;  // of an item: its id, and one reward gives one
};

// One way in which a quest ends, and what it pays.
struct QuestEnding {
    ::QuestSystem::QuestSolutionQuality questSolutionQuality{};
    std::string endingText;
    std::vector<QuestReward> rewards;
};

}
