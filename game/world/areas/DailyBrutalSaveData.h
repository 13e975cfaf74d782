#pragma once
#include "engine/object/DateTime.h"

namespace World {

// One daily Brutal fight that was offered.
struct DailyBrutalSaveData {
    Engine::DateTime Date;
    int DailyBrutalId = 0, Tier = 0;
    bool Claimed = false;
};

}
