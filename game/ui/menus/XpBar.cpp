#include "game/ui/menus/XpBar.h"

#include "engine/object/Reflect.h"

REFLECT(UI::XpBar, Engine::Component)
END
