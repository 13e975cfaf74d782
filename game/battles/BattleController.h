#pragma once

namespace Battles {

// Leads a fight from its set-up to its rewards.
class BattleController {
public:
    static bool IsAnyBattleActive() { return false; }
    static bool IsAnyBattleScheduled() { return false; }
};

}
