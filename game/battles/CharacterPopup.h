#pragma once
#include "engine/object/Component.h"

namespace Battles::UI {

// Tells about one of the two fighters.
class CharacterPopup : public Engine::Component {
public:
    virtual bool HasNavigables() const { return false; }
    virtual void Navigate(int /*x*/, int /*y*/) {}
    virtual void SubmitSelected() {}
    virtual void ClearSelection() {}

    REFLECTED
};

}
