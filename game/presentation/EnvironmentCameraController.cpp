/*
 * Draws the environment with a second camera into a texture and shows it on a mesh that fills the
 * world camera's view. Enabling gives the world camera a different layer mask, shows the mesh and
 * hooks into the event before drawing; disabling undoes this. Before the world camera draws, the
 * handler copies its zoom, rebuilds the texture if the shape has changed and renders the
 * environment again where needed.
 */
#include "game/presentation/EnvironmentCameraController.h"

#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/RendererTweens.h"
#include "engine/object/Reflect.h"
#include "game/presentation/CameraController.h"
#include "game/util/FloatExtensions.h"

REFLECT(CameraStuff::EnvironmentCameraController, Engine::Component)
    FIELD(_worldCamera)
    FIELD(_environmentCamera)
    FIELD(_environmentRenderer)
    FIELD(_worldCameraDefaultCullingMask)
    FIELD(_worldCameraEnvironmentCullingMask)
    FIELD(_onlyRenderEnvironmentOnChange)
END

namespace CameraStuff {

using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual;

// When a CameraController exists the mask goes through it, and the camera is set directly only
// without one.
static void SetWorldLayers(Engine::Camera& camera, Engine::LayerMask layers) {
    if (const auto controller = CameraController::Instance) controller->SetCullingMask(layers);
    else camera.SetLayers(layers);
}

void EnvironmentCameraController::OnEnabled() {
    Component::OnEnabled();
    if (const auto controller = CameraController::Instance) {
        Engine::LayerMask layers = _environmentCamera->Layers();
        const auto particles = controller->LessParticlesLayerMask();
        // Only the particle bits change: they are cleared when fewer particles are wanted and set
        // otherwise, and the other layers stay as they were.
        layers.Bits = CameraController::HasLessParticles() ? layers.Bits & ~particles.Bits : layers.Bits | particles.Bits;
        _environmentCamera->SetLayers(layers);
    }
    SetWorldLayers(*_worldCamera, _worldCameraEnvironmentCullingMask);
    _environmentRenderer->Owner().SetActive(true);
    Engine::Camera::BeforeDrawing.Add(Engine::Bind<&EnvironmentCameraController::OnBeginCameraRendering>(this));
    ForceUpdate();
}

void EnvironmentCameraController::OnDisabled() {
    Engine::Camera::BeforeDrawing.Remove(Engine::Bind<&EnvironmentCameraController::OnBeginCameraRendering>(this));
    // The checks let this run when the cameras or the mesh are already gone.
    if (_worldCamera) SetWorldLayers(*_worldCamera, _worldCameraDefaultCullingMask);
    if (_environmentRenderer) _environmentRenderer->Owner().SetActive(false);
    // The camera lets go of the texture before the reference here is dropped.
    if (_environmentCamera) _environmentCamera->SetTarget(nullptr);
    _renderTexture = nullptr;
    Component::OnDisabled();
}

void EnvironmentCameraController::ForceUpdate() {
    UpdateRenderTextureResolution();
    UpdateMeshSize();
    // Otherwise the handler renders before each drawing of the world camera anyway.
    if (_onlyRenderEnvironmentOnChange) _environmentCamera->Render();
}

void EnvironmentCameraController::OnBeginCameraRendering(Engine::Ref<Engine::Camera> camera) {
    // Other cameras are passed over, the environment camera among them, so rendering it below
    // can't start this work again.
    if (camera != _worldCamera) return;
    const bool isZoomed = !ApproximatelyEqual(_worldCamera->OrthographicSize(), _environmentCamera->OrthographicSize());
    const bool isReshaped = !_renderTexture || !ApproximatelyEqual(_worldCamera->Aspect(), _aspect);
    // The zoom is copied first because UpdateMeshSize reads it from the environment camera.
    if (isZoomed) _environmentCamera->SetOrthographicSize(_worldCamera->OrthographicSize());
    if (isReshaped) UpdateRenderTextureResolution();
    if (isZoomed || isReshaped) UpdateMeshSize();
    if (isZoomed || isReshaped || !_onlyRenderEnvironmentOnChange) _environmentCamera->Render();
}

void EnvironmentCameraController::UpdateRenderTextureResolution() {
    _aspect = _worldCamera->Aspect();
    const int height = std::clamp(_worldCamera->PixelHeight(), 1, MaxRenderTextureHeightMobile);
    // Width follows from the capped height, so the shape survives the cap: 720 high at 16:9 gives
    // 1280. Both sides are at least 1.
    const int width = std::max(1, ::Util::ExtensionMethods::FloatExtensions::RoundToInt(_aspect * static_cast<float>(height)));
    _renderTexture = Engine::MakeShared<Engine::RenderTexture>(width, height, Engine::RenderTexture::DepthFormat::Bits16);
    _environmentCamera->SetTarget(_renderTexture);
    Engine::Material& material = _environmentRenderer->OwnMaterial();
    material.SetMainTexture(_renderTexture.Pointer());
    // A negative texel height marks a texture stored upside down. Scale -1 and offset 1 then turn
    // a vertical coordinate of 0.25 into 0.75.
    const bool isOnItsHead = _renderTexture->TexelSize().Y < 0;
    material.SetMainTextureScaleAndOffset({1, isOnItsHead ? -1.0f : 1.0f}, {0, isOnItsHead ? 1.0f : 0.0f});
}

void EnvironmentCameraController::UpdateMeshSize() {
    // Orthographic size is half the visible height: size 5 at aspect 1.5 makes the mesh 15 by 10.
    const float height = 2 * _environmentCamera->OrthographicSize();
    _environmentRenderer->Owner().SetLocalScale({height * _worldCamera->Aspect(), height, 1});
}

Engine::Tween EnvironmentCameraController::Fade(float alpha, float duration) {
    Engine::Material& material = _environmentRenderer->OwnMaterial();
    // The material is the tween's identity, so a new fade ends the one before and the two don't
    // fight over alpha.
    Engine::Tween::KillAll(&material);
    return Engine::FadeTo(material, alpha, duration).SetLink(&_environmentRenderer->Owner()).SetIdentity(&material);
}

}
