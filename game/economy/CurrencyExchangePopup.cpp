#include "game/economy/CurrencyExchangePopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::CurrencyExchangePopup, ControllerSupport::PriorityComponent)
END
