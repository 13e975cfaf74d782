#include "game/battles/BattlePlayerRegularConsumablePanel.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::UI::BattlePlayerRegularConsumablePanel, Engine::Component)
END
