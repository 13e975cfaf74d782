#pragma once
#include "engine/object/Component.h"

namespace UI {

// The player's quests.
class QuestLogView : public Engine::Component {
public:
    REFLECTED
};

}
