#include "game/presentation/CameraController.h"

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

void CameraController::SetWorldCameraEnabled(bool isEnabled) { _isWorldCameraEnabled = isEnabled; }

}
