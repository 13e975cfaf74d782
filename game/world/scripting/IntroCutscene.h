#pragma once
#include "game/world/scripting/Cutscene.h"

namespace World::Cutscenes {

// The first thing that a new character sees.
class IntroCutscene : public Cutscene {
public:
    bool skipIntroCutscene = false;

protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override { return Engine::Sequence(); }

    REFLECTED
};

}
