#pragma once
#include "engine/object/Component.h"

namespace UI {

// The wardrobe of relics.
class RelicsPanel : public Engine::Component {
public:
    virtual bool HasColorPickerOpen() const { return false; }
    virtual bool HasSortingDropdownOpen() const { return false; }
    virtual bool HasPurchaseTransmogPopupOpen() const { return false; }

    REFLECTED
};

}
