#include "game/progression/AchievementsManager.h"

#include "engine/object/Reflect.h"

REFLECT(Achievements::AchievementsManager, Engine::Component)
END

namespace Achievements {

Engine::Ref<AchievementsManager> AchievementsManager::Instance;

}
