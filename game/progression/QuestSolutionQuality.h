#pragma once

namespace QuestSystem {

// How well a quest ended.
enum class QuestSolutionQuality {
    NotAnEnding = 0,
    Common,
    Rare,
    Epic,
    Abandoned = 666,
};

}
