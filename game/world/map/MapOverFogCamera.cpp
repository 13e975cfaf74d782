/*
 * Draws a second camera into a texture and shows it in an interface image, matching the map
 * camera's zoom in each late update. The texture is made on the first late update, remade when the
 * aspect changes, and released on destruction.
 */
#include "game/world/map/MapOverFogCamera.h"

#include "engine/draw/Camera.h"
#include "engine/draw/RenderTexture.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RawImage.h"
#include "game/util/FloatExtensions.h"
#include "game/util/RuntimeRenderTexture.h"

#include <algorithm>

REFLECT(Map::MapOverFogCamera, Engine::Component)
    FIELD(_mapCamera)
    FIELD(_overFogCamera)
    FIELD(_rawImage)
    ORDER(100)  // once the map's camera has moved
END

namespace Map {

using namespace ::Util::ExtensionMethods::FloatExtensions;

void MapOverFogCamera::OnEnabled() {
    Component::OnEnabled();
    SetShown(true);
}

void MapOverFogCamera::OnDisabled() {
    SetShown(false);
    Component::OnDisabled();
}

void MapOverFogCamera::SetShown(bool isShown) {
    if (_rawImage) _rawImage->SetEnabled(isShown);
}

void MapOverFogCamera::OnLate() {
    Component::OnLate();
    // A new pixel height with the same aspect keeps the old texture.
    if (!_renderTexture || !ApproximatelyEqual(_mapCamera->Aspect(), _aspect)) MakeTexture();
    _overFogCamera->SetOrthographicSize(_mapCamera->OrthographicSize());
}

void MapOverFogCamera::MakeTexture() {
    if (_renderTexture) _renderTexture->Release();
    _aspect = _mapCamera->Aspect();
    // The height is capped and the width follows the aspect: 1080 pixels at aspect 2 give 1440 by
    // 720.
    const int height = std::min(_mapCamera->PixelHeight(), MaxRenderTextureHeightMobile);
    _renderTexture = Engine::MakeShared<Engine::RenderTexture>(
        RoundToInt(_aspect * static_cast<float>(height)), height, Engine::RenderTexture::DepthFormat::Bits24AndStencil8);
    _overFogCamera->SetTarget(_renderTexture);
    if (_rawImage) ::Util::RuntimeRenderTexture::ApplyTo(*_rawImage, std::shared_ptr<const Engine::Texture>(_renderTexture.Pointer()));
}

void MapOverFogCamera::OnDestroyed() {
    // The camera lets go of the texture before it is released, so it is not left with a released
    // target.
    if (_overFogCamera) _overFogCamera->SetTarget(nullptr);
    if (_renderTexture) _renderTexture->Release();
    Component::OnDestroyed();
}

}
