#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

namespace Engine {
class Camera;
class Material;
class RawImage;
class RenderTexture;
class Texture;
}

namespace Util {

// A picture that a camera draws while the game runs: the minimap, the figure in the menus.
class RuntimeRenderTexture : public Engine::Component {
public:
    // Made at the first call, and again when the system took it away; the camera draws into it from then on.
    Engine::Asset<Engine::Texture> RenderTexture();
    // The right way up, whatever way it is stored.
    static void ApplyTo(Engine::RawImage& image, const Engine::Asset<Engine::Texture>& texture);
    static void ApplyTo(Engine::Material& material, const Engine::Asset<Engine::Texture>& texture);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Engine::Ref<Engine::Camera> _camera;
    int _width = 1024, _height = 1024;
    Engine::Shared<Engine::RenderTexture> _renderTexture;

    REFLECTED
};

}
