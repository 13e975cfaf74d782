#include "game/battles/BattleEnvironmentController.h"

#include "engine/object/Reflect.h"

REFLECT_ENUM(Battles::BattleEnvironmentHideFlags, None, Environment, CharacterPuppets, All)

REFLECT(Battles::BattleEnvironmentController, Engine::Component)
    FIELD(_targetEnvironmentAlpha)
END

namespace Battles {

void BattleEnvironmentController::FadeOutEnvironment(float, std::vector<Fighter>) {}

void BattleEnvironmentController::FadeInEnvironment(float) {}

}
