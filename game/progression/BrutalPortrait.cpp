/*
 * Loads a sprite into an image on demand and keeps the image hidden until the sprite has arrived.
 */
#include "game/progression/BrutalPortrait.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Object.h"
#include "engine/ui/Image.h"

namespace UI::Brutals {

void BrutalPortrait::Show(Engine::Ref<Engine::Image> image, const Engine::AssetReference& picture) {
    // This comes before the null check, so a call without an image still gives up the earlier
    // request.
    _picture.Release();
    if (!image) return;
    image->SetPicture({});
    image->Owner().SetActive(false);
    if (!picture.IsValid()) return;
    _picture.Request(picture.RuntimeKey(), {image, [image](Engine::Asset<Engine::Sprite> sprite) {
                                                if (!sprite) return;
                                                image->SetPicture(std::move(sprite));
                                                image->Owner().SetActive(true);
                                            }});
}

}
