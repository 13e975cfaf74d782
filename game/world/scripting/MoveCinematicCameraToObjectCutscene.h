#pragma once
#include "game/world/scripting/Cutscene.h"

namespace World::Cutscenes {

// The camera goes to something and stays there.
class MoveCinematicCameraToObjectCutscene : public Cutscene {
public:
    MoveCinematicCameraToObjectCutscene();

    Engine::Ref<Engine::Object> _target;
    bool _useTargetOrthoSize = false;  // for one run
    float _targetOrthoSize = 7;
    float _moveDuration = 2;
    Engine::Ease _ease;

protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override { _useTargetOrthoSize = false; }

    REFLECTED
};

// The one that scripts and other scenes use for their moves.
class GlobalGenericMoveCinematicCameraToObjectCutscene : public MoveCinematicCameraToObjectCutscene {
public:
    static Engine::Ref<GlobalGenericMoveCinematicCameraToObjectCutscene> Instance;

protected:
    void OnCreated() override;

    REFLECTED
};

}
