/*
 * Brings the camera back to the player in one sequence: whom it follows, its size and its offset
 * change side by side over the same duration. Size and offset end at the values of the Main
 * preset, read when the scene starts. A player and a camera controller must exist by then.
 */
#include "game/world/scripting/MoveCinematicCameraBackToMainCamera.h"

#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/presentation/CameraController.h"

REFLECT(World::Cutscenes::MoveCinematicCameraBackToMainCamera, World::Cutscenes::Cutscene)
    FIELD(_moveDuration)
    FIELD(_ease)
END

namespace World::Cutscenes {

Engine::Ref<MoveCinematicCameraBackToMainCamera> MoveCinematicCameraBackToMainCamera::Instance;

MoveCinematicCameraBackToMainCamera::MoveCinematicCameraBackToMainCamera() : _ease(Engine::Ease::InOutQuad) {}

void MoveCinematicCameraBackToMainCamera::OnCreated() {
    Cutscene::OnCreated();
    // The first one created takes the place, and later ones leave it alone.
    if (!Instance) Instance = this;
}

std::optional<Engine::Sequence> MoveCinematicCameraBackToMainCamera::StartCinematicSequence() {
    const auto camera = ::CameraStuff::CameraController::Instance;
    const auto preset = camera->GetCameraPreset(::CameraStuff::CameraPresetID::Main);
    Engine::Sequence sequence;
    Join(sequence, camera->DOFollow(::Character::Player::Current()->GetLookAtTransform(), _moveDuration), _ease);
    Join(sequence, camera->DOOrthographicSize(preset.OrthographicSize(), _moveDuration), _ease);
    Join(sequence, camera->DOOffset(preset.Offset(), _moveDuration), _ease);
    return sequence;
}

}
