/*
 * Lists the picture's fields for reflection and takes its proportion from the sprite's pixels, 1
 * without a sprite.
 */
#include "engine/text/TextPicture.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::TextPicture, Engine::AssetObject)
    FIELD(_sprite)
    FIELD(_scale)
    FIELD(_rise)
END

namespace Engine {

float TextPicture::Proportion() const { return _sprite ? _sprite->PixelSize().X / _sprite->PixelSize().Y : 1; }

}
