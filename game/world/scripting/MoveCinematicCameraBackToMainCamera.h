/*
 * Declares the scene that gives the camera back to the player, with its duration and ease open to
 * whoever starts it through Instance.
 */
#pragma once
#include "game/world/scripting/Cutscene.h"

namespace World::Cutscenes {

// The camera returns to the player.
class MoveCinematicCameraBackToMainCamera : public Cutscene {
public:
    MoveCinematicCameraBackToMainCamera();

    static Engine::Ref<MoveCinematicCameraBackToMainCamera> Instance;

    float _moveDuration = 2;
    Engine::Ease _ease;

protected:
    void OnCreated() override;
    std::optional<Engine::Sequence> StartCinematicSequence() override;

    REFLECTED
};

}
