/*
 * Collects textured quads and groups them into parts that can be drawn together. Everything ends
 * in Append, which reserves four vertices per quad and lengthens the last part if key and look
 * agree. Quads given with their corners are first moved by the transform and then cut at the clip
 * rectangle, if these are set. Sorted orders the parts by key at the end, while the vertices stay
 * where they are.
 */
#include "engine/draw/DrawList.h"

#include "engine/draw/Sprite.h"

#include <algorithm>

namespace Engine {

// Clamps first and then rounds to the nearest step: 0.5 becomes 128, and 1.7 becomes 255.
static std::uint8_t ToByte(float value) { return static_cast<std::uint8_t>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); }

Vertex::Bytes Vertex::ToBytes(const Engine::Color& color) { return {ToByte(color.R), ToByte(color.G), ToByte(color.B), ToByte(color.A)}; }

void DrawList::SetTransform(const Matrix& transform) {
    _transform = transform;
    _isMoved = true;
}

void DrawList::SetClip(const Rect& clip) {
    _clip = clip;
    _isClipped = true;
}

void DrawList::Clear() {
    // The vectors keep their memory, so a list that is filled again each frame soon stops
    // allocating.
    _vertices.clear();
    _parts.clear();
    _isSorted = true;
    _key = 0;
    _material = nullptr;
    _values = nullptr;
    _isMoved = _isClipped = false;
}

Vertex* DrawList::Append(const Texture* texture, std::uint32_t quads) {
    // A part starts at a quad, not at a vertex: with 12 vertices in the list, the new one starts
    // at quad 3.
    const Part part{_key, texture, _material, _values, static_cast<std::uint32_t>(_vertices.size() / 4), quads};
    if (!_parts.empty() && _parts.back().Key == _key && _parts.back().LooksLike(part)) _parts.back().Count += quads;
    else {
        // Stays true as long as the keys never fall, which spares Sorted its work.
        _isSorted = _isSorted && (_parts.empty() || _parts.back().Key <= _key);
        _parts.push_back(part);
    }
    _vertices.resize(_vertices.size() + quads * 4);
    // Valid only until the next Append, which may move the vertices elsewhere.
    return &_vertices[_vertices.size() - quads * 4];
}

// The caller writes the corners himself, so neither transform nor clip is applied to them.
Vertex* DrawList::AddQuads(const Texture* texture, int count) { return Append(texture, static_cast<std::uint32_t>(count)); }

void DrawList::AddQuad(const Texture* texture, const Rect& place, const Rect& source, const Color& color, const PictureLook& look) {
    AddPiece(texture, place, source, place, Vertex::ToBytes(color), look);
}

void DrawList::AddPicture(
    const Sprite& sprite, std::span<const PictureQuad> pieces, const Rect& whole, const Color& color, const PictureLook& look) {
    const Vertex::Bytes bytes = Vertex::ToBytes(color);
    // All pieces get the same whole rectangle, so the band of light runs across the picture and
    // doesn't start again in each piece.
    for (const PictureQuad& piece : pieces)
        AddPiece(sprite.Texture().Get(), piece.Place, sprite.SourceOf(piece.Source), whole, bytes, look);
}

void DrawList::AddPiece(
    const Texture* texture, const Rect& place, const Rect& source, const Rect& whole, Vertex::Bytes color, const PictureLook& look) {
    std::array<Vertex, 4> corners{{
        {{place.X, place.Y}, {source.X, source.Y}, color},
        {{place.Right(), place.Y}, {source.Right(), source.Y}, color},
        {{place.Right(), place.Top()}, {source.Right(), source.Top()}, color},
        {{place.X, place.Top()}, {source.X, source.Top()}, color},
    }};
    // Worked out from the places before the transform, so the band turns along with the picture.
    if (look != PictureLook{}) {
        const Vertex::Bytes bytes{ToByte(look.Greyness), ToByte(look.Shine), 0, ToByte(look.Glow)};
        for (Vertex& corner : corners) {
            corner.Look = bytes;
            // The band of light is slanted: it reaches the lower left corner first and the upper right one last.
            const Vector2 across = corner.Place - whole.Position();
            // Gives 0 in the lower left corner, 64 in the upper left, 191 in the lower right and
            // 255 in the upper right.
            corner.Look.B = ToByte(0.75f * across.X / whole.Width + 0.25f * across.Y / whole.Height);
        }
    }
    AddQuad(texture, corners);
}

void DrawList::AddTriangle(const Texture* texture, const std::array<Vertex, 3>& corners) {
    // The last corner is given twice: the second half of the quad has no area and draws nothing.
    AddQuad(texture, {corners[0], corners[1], corners[2], corners[2]});
}

void DrawList::AddQuad(const Texture* texture, const std::array<Vertex, 4>& corners) {
    if (!_isMoved && !_isClipped) {
        std::copy(corners.begin(), corners.end(), Append(texture, 1));
        return;
    }
    // The clip rectangle is compared with places that are already moved, so it is not turned or
    // scaled along with the quad.
    auto moved = corners;
    if (_isMoved)
        for (Vertex& corner : moved) corner.Place = _transform.Point(corner.Place);
    if (_isClipped) AddClipped(texture, moved);
    else std::copy(moved.begin(), moved.end(), Append(texture, 1));
}

// --- clipping ---

// Done here and not by the graphics card, so that a list of a hundred masked things is still drawn in one call.
namespace {

Vertex::Bytes Between(Vertex::Bytes a, Vertex::Bytes b, float t) {
    // The half rounds to the nearest step, since the cast cuts off: from 0 to 255 at 0.5 gives
    // 128.
    const auto mix = [t](std::uint8_t from, std::uint8_t to) { return static_cast<std::uint8_t>(from + (to - from) * t + 0.5f); };
    return {mix(a.R, b.R), mix(a.G, b.G), mix(a.B, b.B), mix(a.A, b.A)};
}

// A convex shape that each edge of the clip rectangle may give one more corner.
struct Shape {
    // Four corners and at most one more for each of the four sides. This holds only for convex
    // shapes, which a straight line crosses no more than twice.
    std::array<Vertex, 8> Corners;
    int Count = 0;

    // `distance` is above 0 for what stays.
    template <class Distance>
    Shape Cut(Distance distance) const {
        Shape cut;
        for (int i = 0; i < Count; ++i) {
            const Vertex &from = Corners[i], &to = Corners[(i + 1) % Count];
            const float a = distance(from.Place), b = distance(to.Place);
            if (a >= 0) cut.Corners[cut.Count++] = from;
            // Both ends on the same side: the edge isn't crossed and needs no new corner. Past
            // this line a and b differ, so the division is never by zero.
            if ((a >= 0) == (b >= 0)) continue;
            // The share of the way at which the edge meets the line. From -1 to 3 this is -1 / -4
            // = 0.25, which is the place where the distance is 0.
            const float t = a / (a - b);
            cut.Corners[cut.Count++] = {Vector2::Lerp(from.Place, to.Place, t), Vector2::Lerp(from.Source, to.Source, t),
                Between(from.Color, to.Color, t), Between(from.Look, to.Look, t)};
        }
        return cut;
    }
};

}

void DrawList::AddClipped(const Texture* texture, const std::array<Vertex, 4>& corners) {
    const float left = _clip.X, bottom = _clip.Y, right = _clip.Right(), top = _clip.Top();
    const auto [minX, maxX] = std::minmax({corners[0].Place.X, corners[1].Place.X, corners[2].Place.X, corners[3].Place.X});
    const auto [minY, maxY] = std::minmax({corners[0].Place.Y, corners[1].Place.Y, corners[2].Place.Y, corners[3].Place.Y});
    // Merely touching the clip rectangle from outside counts as outside, since nothing of the quad
    // would show.
    if (maxX <= left || minX >= right || maxY <= bottom || minY >= top) return;
    if (minX >= left && maxX <= right && minY >= bottom && maxY <= top) {
        std::copy(corners.begin(), corners.end(), Append(texture, 1));
        return;
    }
    Shape shape{{corners[0], corners[1], corners[2], corners[3]}, 4};
    // Cuts only at the sides that the quad crosses. Each cut works on the result of the one
    // before, so source, colour and look stay matched to the places.
    if (minX < left) shape = shape.Cut([left](Vector2 place) { return place.X - left; });
    if (maxX > right) shape = shape.Cut([right](Vector2 place) { return right - place.X; });
    if (minY < bottom) shape = shape.Cut([bottom](Vector2 place) { return place.Y - bottom; });
    if (maxY > top) shape = shape.Cut([top](Vector2 place) { return top - place.Y; });
    // A fan of quads around corner 0. Five corners give 0, 1, 2, 3 and then 0, 3, 4, 4, whose
    // doubled corner makes it a triangle; eight give three quads. With fewer than three corners
    // left nothing is added.
    for (int i = 1; i + 1 < shape.Count; i += 2) {
        Vertex* quad = Append(texture, 1);
        quad[0] = shape.Corners[0];
        quad[1] = shape.Corners[i];
        quad[2] = shape.Corners[i + 1];
        quad[3] = shape.Corners[std::min(i + 2, shape.Count - 1)];
    }
}

// Parts of the same key keep the order in which they were added, so later ones still cover earlier
// ones. It comes after all adding: Append counts on the last part ending at the last vertex, and
// the span points into the list.
std::span<const DrawList::Part> DrawList::Sorted() {
    if (!_isSorted) std::stable_sort(_parts.begin(), _parts.end(), [](const Part& a, const Part& b) { return a.Key < b.Key; });
    _isSorted = true;
    return _parts;
}

}
