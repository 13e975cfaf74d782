/*
 * Paints a sprite, or a plain area without one, as a list of quads. Paint first fits the place,
 * then picks the part of the picture or splits it at its borders, and last cuts the quads to the
 * fill amount. SetPicture asks for a new layout, because Wish follows the picture's size.
 */
#include "engine/ui/Image.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"

REFLECT(Engine::Image, Engine::Graphic)
    FIELD(_sprite)
    FIELD(_fillAmount)
    FIELD(_fillDirection)
    FIELD(_preservesAspect)
    FIELD(_coversArea)
END

namespace Engine {

// Pictures are drawn for canvas units; a finer one has more pixels for each.
static float UnitOf(const Sprite& sprite) { return 100 / sprite.PixelsPerUnit(); }

void Image::SetPicture(Asset<Sprite> sprite) {
    if (sprite == _sprite) return;
    _sprite = std::move(sprite);
    MarkLayout();
}

RoomWish Image::Wish(Axis axis) const {
    if (!_sprite) return {};
    // A picture 200 pixels wide with 200 pixels per unit asks for 200 * 0.5 = 100 units.
    return {-1, Along(_sprite->PixelSize(), axis) * UnitOf(*_sprite), -1, 0};
}

void Image::Paint(DrawList& list, const Engine::Color& color, const UiContext&) {
    Rect place = Rectangle().LocalRect();
    std::vector<PictureQuad> quads;
    if (_sprite) {
        if (_preservesAspect) place = FitProportions(place, _sprite->PixelSize());
        if (_coversArea) {
            // A square picture in a place of 200 by 100 shows its whole width and the middle half
            // of its height.
            const Rect seen = FitProportions({0, 0, 1, 1}, {place.Width / _sprite->PixelSize().X, place.Height / _sprite->PixelSize().Y});
            quads = {{place, seen}};
        } else {
            quads = MakePictureQuads(place, _sprite->PixelSize(), _sprite->Border(), UnitOf(*_sprite));
        }
    } else {
        quads = MakePictureQuads(place, {}, {});
    }
    CutToFill(quads, place, _fillAmount, _fillDirection);
    const PictureLook look = Look();
    for (const PictureQuad& quad : quads)
        list.AddQuad(
            _sprite ? _sprite->Texture().Get() : nullptr, quad.Place, _sprite ? _sprite->SourceOf(quad.Source) : quad.Source, color, look);
}

}
