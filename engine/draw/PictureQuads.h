#pragma once
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {

// Widths of the picture's edges that keep their size when a frame or button is stretched; in pixels of the picture.
struct PictureBorder {
    float Left = 0, Bottom = 0, Right = 0, Top = 0;
    bool IsEmpty() const { return Left == 0 && Bottom == 0 && Right == 0 && Top == 0; }
};

enum class FillDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// A piece of a picture and where it is drawn. Source runs from 0 to 1 across the picture, from its lower left corner.
struct PictureQuad {
    Rect Place, Source;
    bool operator==(const PictureQuad&) const = default;
};

// The largest rectangle of the picture's proportions in the middle of another one.
Rect FitProportions(const Rect& place, Vector2 pictureSize);
// One quad, or up to nine with a border. `unit` is the size of a picture's pixel; borders that don't fit shrink together.
std::vector<PictureQuad> MakePictureQuads(const Rect& place, Vector2 pictureSize, const PictureBorder& border, float unit = 1);
// Repeats each piece where it has more room than in the picture, in place of stretching it: as many whole ones as fit best.
void RepeatToFill(std::vector<PictureQuad>& quads, Vector2 pictureSize, float unit = 1);
// Keeps only the share of `place` that a bar is filled to.
void CutToFill(std::vector<PictureQuad>& quads, const Rect& place, float amount, FillDirection direction);

}
