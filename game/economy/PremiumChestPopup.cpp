#include "game/economy/PremiumChestPopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::PremiumChestPopup, ControllerSupport::PriorityComponent)
END
