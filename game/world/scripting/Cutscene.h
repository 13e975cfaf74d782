#pragma once
#include "engine/object/Component.h"

namespace World::Cutscenes {

// A staged scene during which the world holds its breath.
class Cutscene : public Engine::Component {
public:
    static bool AnyCutsceneRunning() { return false; }
    virtual void StartCutscene() {}

    REFLECTED
};

}
