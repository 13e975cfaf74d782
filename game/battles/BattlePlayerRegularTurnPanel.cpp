#include "game/battles/BattlePlayerRegularTurnPanel.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::UI::BattlePlayerRegularTurnPanel, Engine::Component)
END
