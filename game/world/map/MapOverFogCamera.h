#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

namespace Engine {
class Camera;
class RawImage;
class RenderTexture;
}

namespace Map {

// What lies above the open map's fog: a camera of its own draws it, and the interface shows that picture over the map.
class MapOverFogCamera : public Engine::Component {
public:
    static constexpr int MaxRenderTextureHeightMobile = 720;

protected:
    void OnEnabled() override;
    void OnLate() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void MakeTexture();
    void SetShown(bool isShown);

    Engine::Ref<Engine::Camera> _mapCamera, _overFogCamera;
    Engine::Ref<Engine::RawImage> _rawImage;
    float _aspect = 0;  // that the texture was made for
    Engine::Shared<Engine::RenderTexture> _renderTexture;

    REFLECTED
};

}
