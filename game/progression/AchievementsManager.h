#pragma once
#include "engine/object/Component.h"
#include "game/progression/Achievement.h"

namespace Achievements {

// To be built: tells the platform what the player has achieved.
class AchievementsManager : public Engine::Component {
public:
    static Engine::Ref<AchievementsManager> Instance;

    // Whoever changes a fact that an achievement asks for has it looked at anew. Does nothing without a manager.
    static void EvaluateAchievement(Achievement) {}
    static void EvaluateAllAchievements() {}

    REFLECTED
};

}
