#include "game/ui/menus/InspectOnlineCharacter.h"

#include "engine/object/Reflect.h"

REFLECT(UI::InspectOnlineCharacter, ControllerSupport::PriorityComponent)
END

namespace UI {

void InspectOnlineCharacter::OpenUserId(const std::string&, bool, bool) {}

}
