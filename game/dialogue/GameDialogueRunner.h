#pragma once
#include "engine/object/Component.h"

// Runs the talks of the game.
class GameDialogueRunner : public Engine::Component {
public:
    // A talk runs now; or also, it is about to.
    bool IsDialogueRunning() const { return false; }
    static bool IsDialogueScheduledOrRunning() { return false; }

    REFLECTED
};
