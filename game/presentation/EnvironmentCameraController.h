#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Tween.h"
#include "engine/scene/LayerMask.h"

namespace Engine {
class Camera;
class MeshRenderer;
class RenderTexture;
}

namespace CameraStuff {

// Draws the layers of the surroundings for themselves, at most 720 pixels high, onto a plane behind everything else. So a fight can
// let the world around it go dark, and a phone needn't draw what doesn't change.
class EnvironmentCameraController : public Engine::Component {
public:
    static constexpr int MaxRenderTextureHeightMobile = 720;

    // The picture of the surroundings.
    Engine::Tween Fade(float alpha, float duration);
    void ForceUpdate();
    // Anew only when the zoom or the shape of the picture changes.
    bool OnlyRenderEnvironmentOnChange() const { return _onlyRenderEnvironmentOnChange; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnBeginCameraRendering(Engine::Ref<Engine::Camera> camera);
    void UpdateRenderTextureResolution();
    void UpdateMeshSize();

    Engine::Ref<Engine::Camera> _worldCamera, _environmentCamera;
    Engine::Ref<Engine::MeshRenderer> _environmentRenderer;
    Engine::LayerMask _worldCameraDefaultCullingMask, _worldCameraEnvironmentCullingMask;
    bool _onlyRenderEnvironmentOnChange = false;
    float _aspect = 0;
    Engine::Shared<Engine::RenderTexture> _renderTexture;

    REFLECTED
};

}
