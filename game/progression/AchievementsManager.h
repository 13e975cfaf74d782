#pragma once

namespace Achievements {

// Tells the platform what the player has achieved.
class AchievementsManager {
public:
    static void EvaluateAllAchievements() {}
};

}
