/*
 * Declares a scene that leads into a talk. It doesn't restore the camera by itself when it stops,
 * because the talk that follows usually needs it where it is.
 */
#pragma once
#include "game/world/scripting/Cutscene.h"

namespace Character {
class NPC;
}

namespace World::Cutscenes {

// The camera goes to somebody who then begins to talk.
class MoveToNpcAndStartDialogueCutscene : public Cutscene {
public:
    MoveToNpcAndStartDialogueCutscene() { _restoreCameraToDefaultsOnCutsceneStopped = false; }

protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override;

private:
    Engine::Ref<::Character::NPC> _npc;
    float _moveDuration = 2, _intervalBetweenDialogue = 0.5f;

    REFLECTED
};

}
