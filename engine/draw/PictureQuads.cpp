/*
 * Works out which pieces of a picture go where when it is fitted, stretched with a border,
 * repeated or partly filled. It is arithmetic on rectangles and draws nothing: MakePictureQuads
 * makes a list, which RepeatToFill and CutToFill then change in place. Each quad pairs a place in
 * the target with a share of the picture, so cutting the one means cutting the other in
 * proportion.
 */
#include "engine/draw/PictureQuads.h"

#include "engine/object/Reflect.h"

#include <algorithm>
#include <array>
#include <cmath>

REFLECT_ENUM(Engine::FillDirection, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

namespace Engine {

// The smaller scale wins, and the room left over is split evenly: 200 x 100 in a place of 100 x
// 100 gets 0.5, so 100 x 50 with 25 below and above. A picture without a size takes the whole
// place, which avoids dividing by zero.
Rect FitProportions(const Rect& place, Vector2 pictureSize) {
    if (pictureSize.X <= 0 || pictureSize.Y <= 0) return place;
    const float scale = std::min(place.Width / pictureSize.X, place.Height / pictureSize.Y);
    const Vector2 size = pictureSize * scale;
    return {place.X + (place.Width - size.X) / 2, place.Y + (place.Height - size.Y) / 2, size.X, size.Y};
}

namespace {

// A stretch of the target and of the picture along one axis.
struct Piece {
    float Place, PlaceEnd, Source, SourceEnd;
};
using Cuts = std::array<Piece, 3>;

// Cuts one axis into edge, middle and edge. With 30 pixels, borders of 10, unit 1 and a length of
// 100, the places are 0-10, 10-90 and 90-100, and the sources are a third each.
Cuts CutsAlong(float start, float length, float pixels, float before, float after, float unit) {
    const float edges = (before + after) * unit;
    // Edges that need more than the length shrink by one factor, or they would overlap: 10 and 30
    // on a length of 20 get the scale 0.5, so 5 and 15, and no middle remains.
    const float scale = edges > length && edges > 0 ? unit * length / edges : unit;
    const float middle = start + before * scale, end = start + length - after * scale;
    // A middle that has less room than in the picture is cut, not squeezed: squeezed it would be blurred between sharp edges.
    const float surplus = std::max((pixels - before - after) - (end - middle) / scale, 0.0f) / 2;
    // Half the surplus goes from each side of the middle. With 100 pixels, borders of 10 and a
    // length of 60, the middle has 80 pixels and room for 40: the surplus is 20, and the source
    // runs from 0.3 to 0.7.
    return {{{start, middle, 0, before / pixels}, {middle, end, (before + surplus) / pixels, 1 - (after + surplus) / pixels},
        {end, start + length, 1 - after / pixels, 1}}};
}

}

std::vector<PictureQuad> MakePictureQuads(const Rect& place, Vector2 pictureSize, const PictureBorder& border, float unit) {
    if (place.Width <= 0 || place.Height <= 0) return {};
    if (border.IsEmpty() || pictureSize.X <= 0 || pictureSize.Y <= 0) return {{place, {0, 0, 1, 1}}};
    const Cuts x = CutsAlong(place.X, place.Width, pictureSize.X, border.Left, border.Right, unit);
    const Cuts y = CutsAlong(place.Y, place.Height, pictureSize.Y, border.Bottom, border.Top, unit);
    std::vector<PictureQuad> quads;
    for (const Piece& row : y)
        for (const Piece& column : x) {
            const PictureQuad quad{{column.Place, row.Place, column.PlaceEnd - column.Place, row.PlaceEnd - row.Place},
                {column.Source, row.Source, column.SourceEnd - column.Source, row.SourceEnd - row.Source}};
            // A border of 0 on one side gives a piece without room. Such pieces must not stay,
            // since CutToFill divides by the size of the place.
            if (quad.Place.Width > 0 && quad.Place.Height > 0) quads.push_back(quad);
        }
    return quads;
}

void RepeatToFill(std::vector<PictureQuad>& quads, Vector2 pictureSize, float unit) {
    std::vector<PictureQuad> repeated;
    for (const PictureQuad& quad : quads) {
        // The nearest whole number, at least one: room for 2.4 pieces gets two, each a little
        // wider than in the picture. Corners keep a single copy, as they have no more room than
        // their pixels need.
        const auto copies = [unit](float room, float pixels) { return std::max(std::round(room / (pixels * unit)), 1.0f); };
        const float across = copies(quad.Place.Width, quad.Source.Width * pictureSize.X);
        const float up = copies(quad.Place.Height, quad.Source.Height * pictureSize.Y);
        const Vector2 size{quad.Place.Width / across, quad.Place.Height / up};
        for (float y = 0; y < up; ++y)
            for (float x = 0; x < across; ++x)
                repeated.push_back({{quad.Place.X + x * size.X, quad.Place.Y + y * size.Y, size.X, size.Y}, quad.Source});
    }
    quads = std::move(repeated);
}

void CutToFill(std::vector<PictureQuad>& quads, const Rect& place, float amount, FillDirection direction) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (amount == 1) return;
    Rect filled = place;
    if (direction == FillDirection::LeftToRight || direction == FillDirection::RightToLeft) filled.Width *= amount;
    else filled.Height *= amount;
    if (direction == FillDirection::RightToLeft) filled.X = place.Right() - filled.Width;
    if (direction == FillDirection::TopToBottom) filled.Y = place.Top() - filled.Height;
    // For a quad from 0 to 100 that shows the whole picture, filled to 0.3 from right to left, the
    // place becomes 70-100 and the source starts at 0.7 with a width of 0.3. So the picture is
    // cut, not squeezed.
    for (PictureQuad& quad : quads) {
        const Rect old = quad.Place;
        const float left = std::max(old.X, filled.X), right = std::min(old.Right(), filled.Right());
        const float bottom = std::max(old.Y, filled.Y), top = std::min(old.Top(), filled.Top());
        quad.Place = {left, bottom, right - left, top - bottom};
        quad.Source = {quad.Source.X + quad.Source.Width * (left - old.X) / old.Width,
            quad.Source.Y + quad.Source.Height * (bottom - old.Y) / old.Height, quad.Source.Width * (right - left) / old.Width,
            quad.Source.Height * (top - bottom) / old.Height};
    }
    // Quads wholly outside the filled part have come out of the loop with a size of zero or less.
    std::erase_if(quads, [](const PictureQuad& quad) { return quad.Place.Width <= 0 || quad.Place.Height <= 0; });
}

}
