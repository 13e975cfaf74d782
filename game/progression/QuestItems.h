#pragma once

namespace QuestSystem {

// What quests ask for.
class QuestItems {
public:
    // A quest that isn't over asks for it, and he has no other: he can't sell it, and a bag on the ground keeps it.
    static bool IsNeeded(int itemID);
};

}
