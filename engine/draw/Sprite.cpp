/*
 * Turns a pixel area of a shared texture into texture coordinates and world bounds when the sprite
 * is made. What depends on the texels, the visible spots and the outline, is worked out at the
 * first request and kept. RandomPoint and Outline both start from the visible spots, which are
 * pixels from the area's corner, and convert to units about the pivot at the end.
 */
#include "engine/draw/Sprite.h"

#include "engine/object/Random.h"

#include <algorithm>

namespace Engine {

Sprite::Sprite(Asset<Engine::Texture> texture, const Rect& area, Vector2 pivot, float pixelsPerUnit, const PictureBorder& border)
    : _texture(std::move(texture)), _area(area), _pivot(pivot), _pixelsPerUnit(pixelsPerUnit), _border(border) {
    const Vector2 size = _texture->Size();
    // An area of 32 x 32 at 64, 0 in a texture of 128 x 64 becomes 0.5, 0, 0.25, 0.5.
    _source = {area.X / size.X, area.Y / size.Y, area.Width / size.X, area.Height / size.Y};
    const Vector2 units = area.Size() / pixelsPerUnit;
    _bounds = {-pivot.X * units.X, -pivot.Y * units.Y, units.X, units.Y};
}

// `pixel` counts from the area's corner, not the texture's. In an area of 100 x 50 with a central
// pivot and 100 pixels per unit, its far corner 100, 50 becomes 0.5, 0.25.
Vector2 Sprite::ToUnits(Vector2 pixel) const { return (pixel - _pivot * _area.Size()) / _pixelsPerUnit; }

const std::vector<Vector2>& Sprite::VisibleSpots() const {
    if (!_visibleSpots.empty()) return _visibleSpots;
    constexpr int Step = Texture::VisibilityStep;
    for (float y = 0; y < _area.Height; y += Step)
        for (float x = 0; x < _area.Width; x += Step)
            if (_texture->IsVisibleAt({_area.X + x, _area.Y + y})) _visibleSpots.push_back({x, y});
    // With nothing visible the middle stands in. The list is then never empty, which RandomPoint
    // needs to pick from it and the first line needs to know that the search is done.
    if (_visibleSpots.empty()) _visibleSpots.push_back(_area.Size() * 0.5f);
    return _visibleSpots;
}

Vector2 Sprite::RandomPoint(RandomGenerator& generator) const {
    const auto& spots = VisibleSpots();
    const Vector2 spot = spots[static_cast<std::size_t>(generator.Range(0, static_cast<int>(spots.size())))];
    const float x = generator.Value();
    return ToUnits(spot + Vector2{x, generator.Value()} * static_cast<float>(Texture::VisibilityStep));
}

const std::vector<Vector2>& Sprite::Outline() const {
    if (!_outline.empty()) return _outline;
    // The convex polygon around all visible spots.
    constexpr int Step = Texture::VisibilityStep;
    // Each spot stands for a square of one step, cut off at the area's edge: in a width of 10 the
    // spot at 8 reaches to 10, not 12.
    std::vector<Vector2> points;
    for (const Vector2 spot : VisibleSpots())
        for (const Vector2 corner : {Vector2{0, 0}, Vector2{Step, 0}, Vector2{0, Step}, Vector2{Step, Step}})
            points.push_back({std::min(spot.X + corner.X, _area.Width), std::min(spot.Y + corner.Y, _area.Height)});
    // addHalf relies on this order: from left to right it builds the lower half, and backwards the
    // upper one, so the outline runs counterclockwise.
    std::sort(points.begin(), points.end(), [](Vector2 a, Vector2 b) { return a.X != b.X ? a.X < b.X : a.Y < b.Y; });
    // Zero counts as a right turn, which also drops repeated points and those in the middle of a
    // straight edge.
    const auto turnsRight = [](Vector2 a, Vector2 b, Vector2 c) { return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X) <= 0; };
    const auto addHalf = [&](const auto& sorted) {
        // Keeps the second half from removing points that belong to the first.
        const std::size_t start = _outline.size();
        for (const Vector2 point : sorted) {
            while (_outline.size() >= start + 2 && turnsRight(_outline[_outline.size() - 2], _outline.back(), point)) _outline.pop_back();
            _outline.push_back(point);
        }
        _outline.pop_back();  // begins the other half
    };
    addHalf(points);
    addHalf(std::vector<Vector2>(points.rbegin(), points.rend()));
    for (Vector2& point : _outline) point = ToUnits(point);
    return _outline;
}

}
