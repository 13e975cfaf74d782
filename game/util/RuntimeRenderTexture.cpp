/*
 * Keeps a texture for a camera to draw into and shows textures the right way up. RenderTexture
 * makes the object once, and creates its storage and connects the camera whenever that storage is
 * absent. Disabling releases the storage, and enabling brings it back through the same method.
 */
#include "game/util/RuntimeRenderTexture.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Material.h"
#include "engine/draw/RenderTexture.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RawImage.h"

REFLECT(Util::RuntimeRenderTexture, Engine::Component)
    FIELD(_camera)
    FIELD(_width)
    FIELD(_height)
END

namespace Util {

Engine::Asset<Engine::Texture> RuntimeRenderTexture::RenderTexture() {
    if (!_renderTexture)
        _renderTexture = Engine::MakeShared<Engine::RenderTexture>(_width, _height, Engine::RenderTexture::DepthFormat::Bits24AndStencil8);
    if (!_renderTexture->IsCreated()) {
        _renderTexture->Create();
        _camera->SetTarget(_renderTexture);
    }
    return std::shared_ptr<const Engine::Texture>(_renderTexture.Pointer());
}

void RuntimeRenderTexture::OnEnabled() {
    Component::OnEnabled();
    // Until somebody has asked for the texture there is nothing to restore.
    if (_renderTexture && !_renderTexture->IsCreated()) RenderTexture();
}

void RuntimeRenderTexture::OnDisabled() {
    // The camera lets go first, so that it isn't left with a released target.
    if (_camera) _camera->SetTarget(nullptr);
    if (_renderTexture) _renderTexture->Release();
    Component::OnDisabled();
}

static bool IsUpsideDown(const Engine::Asset<Engine::Texture>& texture) {
    // A null or ordinary texture fails the cast and counts as upright.
    const auto* const drawn = dynamic_cast<const Engine::RenderTexture*>(texture.Get());
    return drawn && drawn->TexelSize().Y < 0;
}

void RuntimeRenderTexture::ApplyTo(Engine::RawImage& image, const Engine::Asset<Engine::Texture>& texture) {
    image.SetPicture(texture);
    image.SetSource(IsUpsideDown(texture) ? Engine::Rect{0, 1, 1, -1} : Engine::Rect{0, 0, 1, 1});
}

void RuntimeRenderTexture::ApplyTo(Engine::Material& material, const Engine::Asset<Engine::Texture>& texture) {
    const float direction = IsUpsideDown(texture) ? -1.0f : 1.0f;
    material.SetMainTexture(texture);
    // A scale of -1 alone would read from 0 to -1; the offset of 1 makes that 1 to 0.
    material.SetMainTextureScaleAndOffset({1, direction}, {0, direction < 0 ? 1.0f : 0.0f});
}

}
