/*
 * Makes quality and time of a quest's end known to reflection.
 */
#include "game/progression/QuestCompletionData.h"

#include "engine/object/Reflect.h"

REFLECT(QuestCompletionData)
    FIELD(QuestSolutionQuality)
    FIELD(CompletionTimestamp)
END
