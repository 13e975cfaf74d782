/*
 * Requests a picture when enabled, shows the image beside it once the picture has come, and gives
 * the picture back when disabled.
 */
#include "engine/ui/LateImage.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::LateImage, Engine::Component)
    FIELD(_picture)
END

namespace Engine {

void LateImage::OnEnabled() {
    Component::OnEnabled();
    const Ref<Image> image = Get<Image>();
    image->SetEnabled(false);  // without its picture it would be a plain area
    _request.Request(_picture.RuntimeKey(), {this, [image](Asset<Sprite> picture) {
                                                 image->SetPicture(picture);
                                                 image->SetEnabled(static_cast<bool>(picture));
                                             }});
}

void LateImage::OnDisabled() {
    _request.Release();
    const Ref<Image> image = Get<Image>();
    // A copy of its own, since Picture returns a reference to the field that SetPicture clears
    // next.
    Asset<Sprite> picture = image->Picture();
    image->SetPicture({});
    AssetStore::Release(std::move(picture));
    Component::OnDisabled();
}

}
