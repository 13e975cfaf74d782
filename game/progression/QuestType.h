#pragma once

namespace UI {
enum class NotificationType;
}

namespace QuestSystem {

// The kind of a quest.
enum class QuestType {
    Main = 0,
    Side,
    Hidden,
    DungeonSide,
    Event,
};

namespace QuestTypeExtensions {
// The player chooses one of these to follow; the main quest is followed anyway.
bool IsTrackableSideQuestType(QuestType questType);
// How the notices look. Nobody hears of the start of a hidden quest: that raises an out-of-range error.
::UI::NotificationType GetStartedNotificationType(QuestType questType);
::UI::NotificationType GetCompletedNotificationType(QuestType questType);
}

}
