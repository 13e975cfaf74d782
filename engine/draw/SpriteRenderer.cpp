#include "engine/draw/SpriteRenderer.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::SpriteRenderer, Engine::Renderer)
    FIELD(_sprite)
    FIELD(_flipX)
    FIELD(_size)
    WRITABLE_PROPERTY(Picture)  // for animations
END

namespace Engine {

void SpriteRenderer::SetPicture(Asset<Sprite> sprite) {
    _sprite = std::move(sprite);
    _isShapeStale = true;
    BoundsChanged();
}

void SpriteRenderer::SetFlipX(bool flip) {
    _flipX = flip;
    _isShapeStale = true;
    BoundsChanged();
}

Vector2 SpriteRenderer::Size() const { return _size != Vector2{} || !_sprite ? _size : _sprite->Size(); }
void SpriteRenderer::SetSize(Vector2 size) {
    _size = size;
    _isShapeStale = true;
    BoundsChanged();
}

Rect SpriteRenderer::LocalBounds() const {
    const Vector2 size = Size();
    const Vector2 pivot = _sprite->Pivot();
    return {-(_flipX ? 1 - pivot.X : pivot.X) * size.X, -pivot.Y * size.Y, size.X, size.Y};
}

// Most things in a world stand still, so their corners are kept.
const SpriteRenderer::Shape& SpriteRenderer::GetShape() const {
    const std::uint32_t placement = Owner().PlacementVersion();
    if (!_isShapeStale && placement == _placement) return _shape;
    _isShapeStale = false;
    _placement = placement;
    if (!_sprite) return _shape = {};
    const Rect local = LocalBounds();
    const Matrix& matrix = Owner().LocalToWorld();
    const Vector2 start = matrix.Point({local.X, local.Y}), x = matrix.X * local.Width, y = matrix.Y * local.Height;
    _shape = {{start, start + x, start + x + y, start + y}, ToWorld(Owner(), local)};
    if (_flipX) {
        std::swap(_shape.Corners[0], _shape.Corners[1]);
        std::swap(_shape.Corners[2], _shape.Corners[3]);
    }
    return _shape;
}

Rect SpriteRenderer::Bounds() const { return GetShape().Bounds; }

std::vector<Vector2> SpriteRenderer::Outline() const {
    if (!_sprite) return {};
    auto outline = _sprite->Outline();
    const Vector2 stretch{Size().X / _sprite->Size().X * (_flipX ? -1.0f : 1.0f), Size().Y / _sprite->Size().Y};
    for (Vector2& point : outline) point = point * stretch;
    if (_flipX) std::reverse(outline.begin(), outline.end());
    return outline;
}

void SpriteRenderer::Paint(DrawList& list, const Engine::Color& color) const {
    if (!_sprite) return;
    const Texture* texture = _sprite->Texture().Get();
    if (_size != Vector2{} && !_sprite->Border().IsEmpty()) {
        Matrix matrix = Owner().LocalToWorld();
        if (_flipX) matrix.X = -matrix.X;
        const Rect place{-_sprite->Pivot().X * _size.X, -_sprite->Pivot().Y * _size.Y, _size.X, _size.Y};
        list.SetTransform(matrix);
        list.AddPicture(
            *_sprite, MakePictureQuads(place, _sprite->PixelSize(), _sprite->Border(), 1 / _sprite->PixelsPerUnit()), place, color);
        list.ResetTransform();
        return;
    }
    const Vector2* corners = GetShape().Corners;
    const Rect& source = _sprite->Source();
    const Vertex::Bytes bytes = Vertex::ToBytes(color);
    Vertex* quad = list.AddQuads(texture, 1);
    quad[0] = {corners[0], {source.X, source.Y}, bytes};
    quad[1] = {corners[1], {source.Right(), source.Y}, bytes};
    quad[2] = {corners[2], {source.Right(), source.Top()}, bytes};
    quad[3] = {corners[3], {source.X, source.Top()}, bytes};
}

}
