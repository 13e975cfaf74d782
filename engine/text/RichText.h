#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Vector.h"
#include "engine/text/Label.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Culture;
class Sprite;
class TextMaterial;

// "12", "1.5em" or "80%" of a tag.
struct TextLength {
    enum class In : std::uint8_t { Pixels, Em, Percent };
    float Value = 0;
    In Unit = In::Pixels;

    float Of(float fontSize, float whole) const {
        return Unit == In::Pixels ? Value : Unit == In::Em ? Value * fontSize : Value * whole / 100;
    }
    bool operator==(const TextLength&) const = default;
};

// What the tags before a letter ask for.
struct TextLook {
    Asset<Engine::Font> Font;  // none: the label's
    Asset<TextMaterial> Material;
    std::optional<Engine::Color> Color;  // none: the label's; its alpha is in Alpha
    float Alpha = 1;
    TextLength Size{100, TextLength::In::Percent};  // of the label's size
    TextLength Rise, Spacing, Indent, RightMargin;
    std::optional<TextLength> LineHeight;  // a percentage is of the font's own
    std::optional<TextAlignment> Alignment;
    bool IsBold = false, IsItalic = false, IsUnderlined = false, IsStruck = false;
    bool StaysWhole = false;  // no line ends inside
    int Link = -1;

    bool operator==(const TextLook&) const = default;
    // Letters that differ in nothing else are set as one, so that a text keeps its shape while it appears letter by letter.
    bool HasSameShape(const TextLook& other) const;
};

// A part of the text with one look. An inserted thing is a run of its own, with a stand-in character in the text.
struct TextRun {
    std::size_t From = 0;  // in bytes of the text
    TextLook Look;
    std::optional<TextLength> Gap;  // an empty room
    Asset<Sprite> Picture;
    std::optional<Color> PictureColor;  // none: as it was painted
    bool IsInserted() const { return Gap || Picture; }
};

// A text without its tags, and what they said. Tags that say nothing understandable stay as text. Each kind of tag has a stack of
// its own, so tags may overlap; what isn't closed holds to the end.
struct RichText {
    std::string Text;
    std::vector<TextRun> Runs;  // the first begins at 0
    std::vector<std::string> Links;

    static RichText Parse(std::string_view source, FontStyle style, bool hasTags, const Culture& culture);
};

}
