#pragma once
#include "engine/object/Vector.h"

#include <cstdint>

namespace Engine {

class FontFace;
class Texture;

// One letter at one size.
struct GlyphKey {
    const FontFace* Face;
    std::uint32_t Index;  // in the font's file
    std::uint16_t PixelSize;
    std::uint16_t OutlineWidth = 0;  // in 1/64 pixels; 0 is the letter itself, else the shape that stands around it
    bool IsThickened = false, IsSlanted = false;
    bool operator==(const GlyphKey&) const = default;
};

// A piece of a page, and where it stands about the pen, in pixels at the drawn size.
struct Glyph {
    int Page = -1;  // none for a blank
    Rect Source;    // 0..1 across the page, from its lower left corner
    Rect Place;
};

// The pictures that all letters on the screen are cut from. Each letter is drawn once for its font and size, as a mask that a
// colour fills.
class GlyphPages {
public:
    static constexpr int Size = 1024;

    static const Glyph& Find(const GlyphKey& key);
    // A filled spot, for lines through and below texts.
    static const Glyph& Spot();
    // Of a page, with all letters found so far.
    static const Texture& TextureOf(int page);

    // Once a frame, before anything is drawn: begins anew when letters of the past fill too many pages.
    static void MakeRoom();
    // Changes with every new beginning, which makes all quads void. Labels see to it by themselves.
    static int Generation();
    static void Clear();
};

}
