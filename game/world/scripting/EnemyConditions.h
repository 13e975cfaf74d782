#pragma once
#include "game/world/scripting/Condition.h"

namespace World::ConditionalEvents {

// To be built: this enemy is the Brutal that everybody hunts today.
class IsEnemyActiveDailyBrutal : public Condition {
public:
    REFLECTED
};

}
