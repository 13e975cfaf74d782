#include "game/progression/ChallengeManager.h"

#include "engine/object/Reflect.h"
#include "game/progression/Challenge.h"

REFLECT(Challenges::ChallengeManager, Engine::Component)
    FIELD(_challenges)
END

namespace Challenges {

Engine::Ref<ChallengeManager> ChallengeManager::Instance;

}
