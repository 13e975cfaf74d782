#include "game/presentation/CameraController.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"

REFLECT(CameraStuff::CameraController, Engine::Component)
END

namespace CameraStuff {

Engine::Ref<CameraController> CameraController::Instance;

void CameraController::Init() { Instance = nullptr; }

void CameraController::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

Engine::Ref<Engine::Camera> CameraController::RealCamera() const { return Get<Engine::Camera>(); }
void CameraController::SetWorldCameraEnabled(bool isEnabled) { _isWorldCameraEnabled = isEnabled; }

}
