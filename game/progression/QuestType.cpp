/*
 * Tells, for a kind of quest, whether the player can track it and which notices go with its start
 * and its end. The functions share one constant table, searched by kind. A kind without a row
 * raises an error, so a new QuestType needs one here.
 */
#include "game/progression/QuestType.h"

#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "game/ui/framework/NotificationsManager.h"

namespace QuestSystem::QuestTypeExtensions {

using enum ::UI::NotificationType;

struct Row {
    QuestType Type;
    bool IsTrackable;
    ::UI::NotificationType Started, Completed;
};
// Rows are found by Type, so their order is free.
static constexpr Row Rows[] = {
    {QuestType::Main, false, MainQuestStarted, MainQuestCompleted},
    {QuestType::Side, true, SideQuestStarted, SideQuestCompleted},
    {QuestType::Hidden, false, Normal, HiddenQuestCompleted},
    {QuestType::DungeonSide, true, DungeonSideQuestStarted, DungeonSideQuestCompleted},
    {QuestType::Event, true, EventQuestStarted, EventQuestCompleted},
};

static const Row& RowOf(QuestType questType) {
    for (const Row& row : Rows)
        if (row.Type == questType) return row;
    throw Engine::OutOfRangeError("questType", Engine::Format("{0}", questType));
}

bool IsTrackableSideQuestType(QuestType questType) { return RowOf(questType).IsTrackable; }
::UI::NotificationType GetStartedNotificationType(QuestType questType) {
    // The Normal in the row of Hidden merely fills the column; this check keeps it from being
    // returned.
    if (questType == QuestType::Hidden) throw Engine::OutOfRangeError("questType", Engine::Format("{0}", questType));
    return RowOf(questType).Started;
}
::UI::NotificationType GetCompletedNotificationType(QuestType questType) { return RowOf(questType).Completed; }

}
