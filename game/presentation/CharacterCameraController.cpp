/*
 * Moves and zooms a camera between two framings, each blended by body height. Both public calls
 * end in Move, which picks the framing, works out place and size, and then either sets them at
 * once or tweens them together.
 */
#include "game/presentation/CharacterCameraController.h"

#include "engine/draw/Camera.h"
#include "engine/draw/RendererTweens.h"
#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"

REFLECT(Character::CharacterCameraController, Engine::Component)
    FIELD(_camera)
    FIELD(_minDefaultCameraPosition)
    FIELD(_maxDefaultCameraPosition)
    FIELD(_minFaceCameraPosition)
    FIELD(_maxFaceCameraPosition)
    FIELD(_minDefaultCameraSize)
    FIELD(_maxDefaultCameraSize)
    FIELD(_minFaceCameraSize)
    FIELD(_maxFaceCameraSize)
    FIELD(_cameraMoveDuration)
END

namespace Character {

void CharacterCameraController::Move(int state, float characterHeight, bool instant) {
    if (state == _cameraState && !instant) return;
    // Set before the tween runs, so CameraState names the framing being approached.
    _cameraState = state;
    // At 172.5 cm t is 0.5, which puts the default framing at height 4.5. Heights outside the
    // range count as its nearest end.
    const float t = std::clamp((characterHeight - MinHeight) / (MaxHeight - MinHeight), 0.0f, 1.0f);
    const bool isFace = state == 1;
    const auto place = Engine::Vector3::Lerp(
        isFace ? _minFaceCameraPosition : _minDefaultCameraPosition, isFace ? _maxFaceCameraPosition : _maxDefaultCameraPosition, t);
    const float size =
        std::lerp(isFace ? _minFaceCameraSize : _minDefaultCameraSize, isFace ? _maxFaceCameraSize : _maxDefaultCameraSize, t);
    // Needed for the instant case too, or a running move would overwrite the new place.
    Engine::Tween::KillAll(this);
    Engine::Object& camera = _camera->Owner();
    if (instant) {
        camera.SetLocalPosition(place);
        _camera->SetOrthographicSize(size);
        return;
    }
    Engine::Sequence move;
    move.Append(Engine::MoveLocalTo(camera, place, _cameraMoveDuration));
    move.Join(Engine::ZoomTo(*_camera, size, _cameraMoveDuration));
    move.SetLink(&camera);
    move.SetIdentity(this);
}

}
