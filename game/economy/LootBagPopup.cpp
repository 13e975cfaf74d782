#include "game/economy/LootBagPopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::LootBagPopup, ControllerSupport::PriorityComponent)
END
