#include "game/battles/BattlePlayerComboAbilityPanel.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::UI::BattlePlayerComboAbilityPanel, Engine::Component)
END
