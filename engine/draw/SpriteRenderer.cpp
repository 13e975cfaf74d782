/*
 * Draws a sprite either as one quad from corners kept in world space, or as several pieces laid
 * out in the object's own space when a sized picture has a border or repeats. Setters mark the
 * kept shape as stale and report changed bounds; GetShape rebuilds it when next asked. Sway and
 * flicker are added while painting a single quad and never enter the kept shape.
 */
#include "engine/draw/SpriteRenderer.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

#include <cmath>

REFLECT(Engine::SpriteRenderer, Engine::Renderer)
    FIELD(_sprite)
    FIELD(_flipX)
    FIELD(_size)
    FIELD(_repeats)
    FIELD(_sway)
    FIELD(_flicker)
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
    // Needs a sprite; GetShape checks for one before it calls this.
    const Vector2 pivot = _sprite->Pivot();
    // Flipping mirrors about the pivot: with a pivot of 0.25 and a width of 4, the left edge goes
    // from -1 to -3.
    return {-(_flipX ? 1 - pivot.X : pivot.X) * size.X, -pivot.Y * size.Y, size.X, size.Y};
}

// Most things in a world stand still, so their corners are kept.
const SpriteRenderer::Shape& SpriteRenderer::GetShape() const {
    // The version tells of moves of the owner, the stale mark of changes to the picture, flip or
    // size. Either one calls for new corners.
    const std::uint32_t placement = Owner().PlacementVersion();
    if (!_isShapeStale && placement == _placement) return _shape;
    _isShapeStale = false;
    _placement = placement;
    if (!_sprite) return _shape = {};
    const Rect local = LocalBounds();
    const Matrix& matrix = Owner().LocalToWorld();
    // The sides are taken as the matrix's axes, so rotation and scale are included. The corners
    // run lower left, lower right, upper right, upper left.
    const Vector2 start = matrix.Point({local.X, local.Y}), x = matrix.X * local.Width, y = matrix.Y * local.Height;
    _shape = {{start, start + x, start + x + y, start + y}, ToWorld(Owner(), local)};
    // Paint hands out texture coordinates in a fixed order, so exchanging left and right corners
    // is what mirrors the picture.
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
    // The sprite's outline is in its own size, so a sprite 2 wide shown at 6 is stretched by 3, or
    // by -3 when flipped.
    const Vector2 stretch{Size().X / _sprite->Size().X * (_flipX ? -1.0f : 1.0f), Size().Y / _sprite->Size().Y};
    for (Vector2& point : outline) point = point * stretch;
    // Mirroring turns the direction of the polygon around; reversing the points restores it.
    if (_flipX) std::reverse(outline.begin(), outline.end());
    return outline;
}

// Between -1 and 1, never twice the same way; neighbours are in step with nobody.
static float Wander(Vector2 place, float speed) {
    // The time starts again each hour, which keeps it small enough for a float to tell frames
    // apart. The phase comes from the place, so things at different places move differently.
    const auto time = static_cast<float>(std::fmod(Time::Now(), 3600.0)) * speed, phase = place.X * 1.7f + place.Y * 2.9f;
    // The weights add up to 1, which keeps the sum between -1 and 1.
    return 0.6f * std::sin(time + phase) + 0.4f * std::sin(time * 2.3f + phase * 1.3f);
}

void SpriteRenderer::Paint(DrawList& list, const Engine::Color& color) const {
    if (!_sprite) return;
    const Texture* texture = _sprite->Texture().Get();
    if (_size != Vector2{} && (_repeats || !_sprite->Border().IsEmpty())) {
        Matrix matrix = Owner().LocalToWorld();
        if (_flipX) matrix.X = -matrix.X;
        // Not mirrored as in LocalBounds, because the matrix's X axis is already turned around at
        // the pivot.
        const Rect place{-_sprite->Pivot().X * _size.X, -_sprite->Pivot().Y * _size.Y, _size.X, _size.Y};
        const float unit = 1 / _sprite->PixelsPerUnit();
        auto quads = MakePictureQuads(place, _sprite->PixelSize(), _sprite->Border(), unit);
        if (_repeats) RepeatToFill(quads, _sprite->PixelSize(), unit);
        list.SetTransform(matrix);
        list.AddPicture(*_sprite, quads, place, color);
        list.ResetTransform();
        return;
    }
    const Vector2* corners = GetShape().Corners;
    const Vector2 sway = _sway == 0 ? Vector2{} : Vector2{_sway * Wander(corners[0], 0.9f), 0};
    const Rect& source = _sprite->Source();
    // Wander is brought to 0..1 first, so flicker only takes light away: at 0.2 the alpha is
    // multiplied by something between 0.8 and 1.
    const float light = _flicker == 0 ? 1 : 1 - _flicker * (0.5f + 0.5f * Wander(corners[0], 5));
    const Vertex::Bytes bytes = Vertex::ToBytes({color.R, color.G, color.B, color.A * light});
    Vertex* quad = list.AddQuads(texture, 1);
    quad[0] = {corners[0], {source.X, source.Y}, bytes};
    quad[1] = {corners[1], {source.Right(), source.Y}, bytes};
    // Corners 2 and 3 are the upper ones, flipped or not, so the foot stays in place while the top
    // moves.
    quad[2] = {corners[2] + sway, {source.Right(), source.Top()}, bytes};
    quad[3] = {corners[3] + sway, {source.X, source.Top()}, bytes};
}

}
