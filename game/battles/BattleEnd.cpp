#include "game/battles/BattleController.h"

namespace Battles {

void BattleController::Flee() {}

}
