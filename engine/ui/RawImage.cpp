/*
 * Paints the element as one textured quad over its local rectangle, taking the _source part of the
 * texture.
 */
#include "engine/ui/RawImage.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Texture.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::RawImage, Engine::Graphic)
    FIELD(_texture)
    FIELD(_source)
END

namespace Engine {

void RawImage::Paint(DrawList& list, const Engine::Color& color, const UiContext&) {
    list.AddQuad(_texture.Get(), Rectangle().LocalRect(), _source, color, Look());
}

}
