#pragma once
#include "engine/dialogue/DialogueNames.h"
#include "game/world/scripting/Cutscene.h"

#include <string>

namespace Character {
class Character;
}

namespace World::Cutscenes {

// The first thing that a new character sees of the world: from far above the camera comes down to him, and somebody speaks.
class IntroCutscene : public Cutscene {
public:
    // For whoever opens the world directly, to try something. A game that begins with its title always shows the scene.
    bool skipIntroCutscene = false;

protected:
    void OnCreated() override;
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override;

private:
    Engine::Ref<Engine::Object> _target;  // where the camera begins
    float zoomedOutOrthoSize = 10, zoomTime = 6;
    Engine::Ref<::Character::Character> character;  // turns to the newcomer
    Engine::Ref<Engine::Object> _characterWaitsAt;  // until the talk calls; none: where he is
    Engine::NodeName dialogueName = "Milena";

    REFLECTED
};

}
