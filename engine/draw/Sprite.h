#pragma once
#include "engine/draw/PictureQuads.h"
#include "engine/draw/Texture.h"

namespace Engine {

class RandomGenerator;

// A picture as designers know it, "items/sword_rare": a part of a texture that many share, with the point by which it is placed
// and its size in the world. The build makes it of content/art/items/sword_rare.svg.
class Sprite : public AssetObject {
public:
    // `area` in pixels from the texture's lower left corner; the pivot 0..1 across it.
    Sprite(Asset<Engine::Texture> texture, const Rect& area, Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100,
        const PictureBorder& border = {});

    const Asset<Engine::Texture>& Texture() const { return _texture; }
    Vector2 PixelSize() const { return _area.Size(); }
    const Rect& PixelArea() const { return _area; }
    // The part of the texture, 0..1.
    const Rect& Source() const { return _source; }
    Rect SourceOf(const Rect& part) const {  // `part` 0..1 across the sprite
        return {_source.X + part.X * _source.Width, _source.Y + part.Y * _source.Height, part.Width * _source.Width,
            part.Height * _source.Height};
    }
    Vector2 Pivot() const { return _pivot; }
    float PixelsPerUnit() const { return _pixelsPerUnit; }
    // In world units, about the pivot.
    const Rect& Bounds() const { return _bounds; }
    Vector2 Size() const { return _bounds.Size(); }
    const PictureBorder& Border() const { return _border; }

    // The polygon around what can be seen of it, in units about the pivot.
    const std::vector<Vector2>& Outline() const;
    // Somewhere on what can be seen of it, in units about the pivot.
    Vector2 RandomPoint(RandomGenerator& generator) const;

private:
    Vector2 ToUnits(Vector2 pixel) const;
    const std::vector<Vector2>& VisibleSpots() const;

    Asset<Engine::Texture> _texture;
    Rect _area, _source, _bounds;
    Vector2 _pivot;
    float _pixelsPerUnit;
    PictureBorder _border;
    mutable std::vector<Vector2> _outline, _visibleSpots;
};

}
