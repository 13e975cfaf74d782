#include "game/ui/menus/InspectOnlineCharacter.h"

#include "engine/object/Reflect.h"

REFLECT(UI::InspectOnlineCharacter, ControllerSupport::PriorityComponent)
END
