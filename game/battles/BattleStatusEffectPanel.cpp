#include "game/battles/BattleStatusEffectPanel.h"

#include "engine/object/Reflect.h"

REFLECT(Battles::UI::BattleStatusEffectPanelEntry, Engine::Component)
END

REFLECT(Battles::UI::BattleStatusEffectPanel, Engine::Component)
END
