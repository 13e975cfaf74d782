#include "game/economy/ShrineMenu.h"

#include "engine/object/Reflect.h"

REFLECT(UI::ShrineMenu, ControllerSupport::PriorityComponent)
END
