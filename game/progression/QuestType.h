#pragma once

namespace QuestSystem {

// The kind of a quest.
enum class QuestType {
    Main = 0,
    Side,
    Hidden,
    DungeonSide,
    Event,
};

}
