#include "engine/draw/Sprite.h"

namespace Engine {

Sprite::Sprite(Asset<Engine::Texture> texture, const Rect& area, Vector2 pivot, float pixelsPerUnit, const PictureBorder& border)
    : _texture(std::move(texture)), _area(area), _pivot(pivot), _pixelsPerUnit(pixelsPerUnit), _border(border) {
    const Vector2 size = _texture->Size();
    _source = {area.X / size.X, area.Y / size.Y, area.Width / size.X, area.Height / size.Y};
    const Vector2 units = area.Size() / pixelsPerUnit;
    _bounds = {-pivot.X * units.X, -pivot.Y * units.Y, units.X, units.Y};
}

}
