#pragma once
#include "engine/object/Component.h"

namespace QuestSystem {

// Where the map shows a quest: a place, or an area around it.
class QuestMapMarker : public Engine::Component {
public:
    bool hasArea = false;
    float radius = 1;

    REFLECTED
};

}
