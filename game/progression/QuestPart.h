#pragma once

namespace QuestSystem {

// One step of a quest.
class QuestPart {
public:
    int id = 0;
};

}
