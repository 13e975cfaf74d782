#include "game/battles/BattlePlayerRegularAttackPanel.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::UI::BattlePlayerRegularAttackPanel, Engine::Component)
END
