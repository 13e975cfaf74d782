#include "game/ui/menus/RelicsPanel.h"

#include "engine/object/Reflect.h"

REFLECT(UI::RelicsPanel, Engine::Component)
END
