#pragma once
#include "engine/object/Component.h"

namespace UI {

// The numbers of the player's character.
class CharacterStatsView : public Engine::Component {
public:
    virtual bool HasPopupOpen() const { return false; }

    REFLECTED
};

}
