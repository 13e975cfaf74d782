#include "game/ui/menus/LevelUpPopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::LevelUpPopup, ControllerSupport::PriorityComponent)
END
