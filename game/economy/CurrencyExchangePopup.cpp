#include "game/economy/CurrencyExchangePopup.h"

#include "engine/object/Reflect.h"

REFLECT(UI::CurrencyExchangePopup, ControllerSupport::PriorityComponent)
    OPERATION(Close)
END

namespace UI {

void CurrencyExchangePopup::Open(ResourceType, ResourceType) {}
void CurrencyExchangePopup::Close() {}

}
