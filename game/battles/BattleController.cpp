#include "game/battles/BattleController.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::BattleController, Engine::Component)
END

namespace Battles {

Engine::Ref<BattleController> BattleController::Instance;

}
