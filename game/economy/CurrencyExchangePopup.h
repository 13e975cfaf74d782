#pragma once
#include "game/input/PriorityComponent.h"

enum class ResourceType;

namespace UI {

// To be built: changes shards into essence or bloodstones, at three fixed rates.
class CurrencyExchangePopup : public ControllerSupport::PriorityComponent {
public:
    // Other pairs are ignored.
    void Open(ResourceType from, ResourceType to);
    void Close();

    REFLECTED
};

}
