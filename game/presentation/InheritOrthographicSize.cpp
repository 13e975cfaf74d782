/*
 * Copies orthographic size and viewport from one camera to another whenever the virtual cameras
 * have been placed, for as long as the component is enabled.
 */
#include "game/presentation/InheritOrthographicSize.h"

#include "engine/draw/Camera.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Reflect.h"

REFLECT(CameraStuff::InheritOrthographicSize, Engine::Component)
    FIELD(_parent)
    FIELD(_camera)
END

namespace CameraStuff {

// Earlier in the frame the other camera doesn't know yet what it will see.
void InheritOrthographicSize::OnEnabled() {
    Component::OnEnabled();
    Engine::VirtualCamera::CamerasPlaced.Add(Engine::Bind<&InheritOrthographicSize::Copy>(this));
}
void InheritOrthographicSize::OnDisabled() {
    // Names the same method and object as the Add above; otherwise the callback would stay behind
    // and run for a disabled component.
    Engine::VirtualCamera::CamerasPlaced.Remove(Engine::Bind<&InheritOrthographicSize::Copy>(this));
    Component::OnDisabled();
}

void InheritOrthographicSize::Copy() {
    if (!_parent || !_camera) return;
    _camera->SetOrthographicSize(_parent->OrthographicSize());
    _camera->SetViewport(_parent->Viewport());
}

}
