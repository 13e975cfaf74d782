#include "engine/ui/Image.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::Image, Engine::Graphic)
    FIELD(_fillAmount)
    FIELD(_fillDirection)
    FIELD(_preservesAspect)
END

namespace Engine {

void Image::SetPicture(Asset<Sprite> sprite) {
    _sprite = std::move(sprite);
    MarkLayout();
}

}
