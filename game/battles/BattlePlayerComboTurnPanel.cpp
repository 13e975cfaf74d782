#include "game/battles/BattlePlayerComboTurnPanel.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::UI::BattlePlayerComboTurnPanel, Engine::Component)
END
