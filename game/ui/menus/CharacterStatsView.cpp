#include "game/ui/menus/CharacterStatsView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::CharacterStatsView, Engine::Component)
END
