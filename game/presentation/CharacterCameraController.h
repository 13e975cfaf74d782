#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {
class Camera;
}

namespace Character {

// The camera before a figure in menus: all of him, or his face. Short and tall people fill the picture alike; heights are
// centimetres, and places are in the units of the figure's template, below which the camera hangs.
class CharacterCameraController : public Engine::Component {
public:
    static constexpr float MinHeight = 145, MaxHeight = 200;

    // What is shown already changes only when it is instant.
    void MoveCameraDefault(float characterHeight, bool instant) { Move(0, characterHeight, instant); }
    void MoveCameraFace(float characterHeight, bool instant) { Move(1, characterHeight, instant); }
    int CameraState() const { return _cameraState; }  // 0: all of him, 1: his face

private:
    void Move(int state, float characterHeight, bool instant);

    Engine::Ref<Engine::Camera> _camera;
    // For the shortest and the tallest.
    Engine::Vector3 _minDefaultCameraPosition{-0.35f, 5.74f, 0}, _maxDefaultCameraPosition{-0.35f, 3.26f, 0};
    Engine::Vector3 _minFaceCameraPosition{-0.35f, 8, 0}, _maxFaceCameraPosition{-0.35f, 8, 0};
    float _minDefaultCameraSize = 1.2f, _maxDefaultCameraSize = 1.2f;
    float _minFaceCameraSize = 0.5f, _maxFaceCameraSize = 0.5f;
    float _cameraMoveDuration = 0.5f;
    int _cameraState = 0;

    REFLECTED
};

}
