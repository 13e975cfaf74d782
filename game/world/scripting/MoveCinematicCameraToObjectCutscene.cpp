/*
 * Moves the camera to a target and, if asked, changes its size during the same time. The settings
 * are read when the sequence is built, so a caller writes them before he starts the scene.
 */
#include "game/world/scripting/MoveCinematicCameraToObjectCutscene.h"

#include "engine/object/Reflect.h"
#include "game/presentation/CameraController.h"

REFLECT(World::Cutscenes::MoveCinematicCameraToObjectCutscene, World::Cutscenes::Cutscene)
    FIELD(_target)
    FIELD(_useTargetOrthoSize)
    FIELD(_targetOrthoSize)
    FIELD(_moveDuration)
    FIELD(_ease)
END
REFLECT(World::Cutscenes::GlobalGenericMoveCinematicCameraToObjectCutscene, World::Cutscenes::MoveCinematicCameraToObjectCutscene)
END

namespace World::Cutscenes {

MoveCinematicCameraToObjectCutscene::MoveCinematicCameraToObjectCutscene() : _ease(Engine::Ease::InOutQuad) {
    // The camera is meant to stay at its target, so the end of the scene must not send it back.
    _restoreCameraToDefaultsOnCutsceneStopped = false;
}

std::optional<Engine::Sequence> MoveCinematicCameraToObjectCutscene::StartCinematicSequence() {
    const auto camera = ::CameraStuff::CameraController::Instance;
    Engine::Sequence sequence;
    Join(sequence, camera->DOFollow(_target, _moveDuration), _ease);
    // Without the flag the camera keeps the size that it has.
    if (_useTargetOrthoSize) Join(sequence, camera->DOOrthographicSize(_targetOrthoSize, _moveDuration), _ease);
    return sequence;
}

Engine::Ref<GlobalGenericMoveCinematicCameraToObjectCutscene> GlobalGenericMoveCinematicCameraToObjectCutscene::Instance;

void GlobalGenericMoveCinematicCameraToObjectCutscene::OnCreated() {
    MoveCinematicCameraToObjectCutscene::OnCreated();
    // The first one created becomes the shared one, and later ones don't replace it.
    if (!Instance) Instance = this;
}

}
