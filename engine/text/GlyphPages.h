#pragma once
#include "engine/object/Vector.h"

#include <cstdint>
#include <vector>

namespace Engine {

class Font;

// A letter, or a letter's outline, as a piece of a page, and where it stands about the pen; both in pixels at the drawn size.
struct Glyph {
    int Page = -1;                  // none for a blank
    Rect Source;                    // 0..1 across the page, from its lower left corner
    Rect Place;
};

// The pictures that all letters on the screen are cut from. Each letter is drawn once for a font and size, as a mask that the
// label's colour fills. They live in memory; whoever draws them copies what changed to the graphics card.
class GlyphPages {
public:
    static constexpr int Size = 1024;

    struct Key {
        const Font* Typeface;
        std::uint32_t Index;                // of the glyph in the font
        std::uint16_t PixelSize;
        bool IsThickened = false, IsSlanted = false, IsOutline = false;
        bool operator==(const Key&) const = default;
    };
    static const Glyph& Find(const Key& key);
    // A filled spot, for lines through and below the text.
    static const Glyph& Spot();

    static int Count();
    // Size x Size bytes, the lowest row first.
    static const std::uint8_t* Pixels(int page);
    // The rows that changed since the last call: from, to.
    struct Rows { int From = 0, To = 0; };
    static Rows TakeChange(int page);
    // Grows when pages were emptied for new letters: quads made before are void. Labels see to it by themselves.
    static int Generation();

    // Once a frame, before anything is drawn: makes room when there are too many pages.
    static void MakeRoom();
    static void Clear();
};

}
