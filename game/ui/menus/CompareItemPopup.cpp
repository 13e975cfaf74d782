#include "game/ui/menus/CompareItemPopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::CompareItemPopup, ControllerSupport::PriorityComponent)
END
