#include "game/ui/menus/InventoryView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::InventoryView, Engine::Component)
END
