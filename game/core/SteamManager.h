#pragma once
#include "engine/object/Component.h"

namespace Core {

// The desktop store, which this edition of the game doesn't have: whoever would talk to it asks Initialized first.
class SteamManager : public Engine::Component {
public:
    static bool Initialized() { return false; }

    REFLECTED
};

// What friends would see there of the player's game.
class SteamRichPresence : public Engine::Component {
    REFLECTED
};

}
