#include "game/ui/menus/CauldronView.h"

#include "engine/object/Reflect.h"

REFLECT(UI::CauldronView, UI::Views::View)
END
