#pragma once
#include "engine/object/Asset.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct FT_FaceRec_;
struct _PangoContext;
struct _PangoAttrList;

namespace Engine {

class Sprite;

constexpr std::uint32_t NoGlyph = 0xffffffff;

// A letter as the typeface sets it; lengths are parts of the font size.
struct ShapedGlyph {
    std::uint32_t Index = 0;  // in the font's file; NoGlyph for what can't be seen
    std::uint32_t Byte = 0;   // where its letters begin in the text
    float Advance = 0;
    float X = 0, Y = 0;  // moves it away from the pen
};

// What may happen at a letter, counted in bytes of the text.
struct TextBreak {
    std::uint32_t Byte = 0;
    bool BreaksBefore = false;   // a line may begin here
    bool BeginsCluster = false;  // may be set apart from the letter before, if need be
    bool IsBlank = false;
    std::uint8_t Level = 0;  // odd where one reads from the right; higher for what stands inside something that is read the other way
};

// An opened font file: what it has, and how it sets a text. Kept for the whole run, so its address is its identity.
class FontFace {
public:
    // A file that can't be read is reported and has no letters.
    static const FontFace& Open(const std::string& path, int index, const std::string& features);
    FontFace(const FontFace&) = delete;

    bool Has(char32_t character) const;
    // A piece of a text that the face has all letters of, and that is read in one direction. The glyphs come in the order of reading.
    void Shape(std::string_view text, std::size_t from, std::size_t length, bool isFromRight, std::vector<ShapedGlyph>& glyphs) const;

    // Smileys bring their own colours: they are pictures, one em being a unit and the pen their pivot.
    bool HasPictures() const;
    const Asset<Sprite>& PictureOf(std::uint32_t glyph) const;  // none for a blank

    // A box in place of each letter that no font has.
    static constexpr char32_t MissingMark = U'\u25A1';
    void ShapeMissing(std::string_view text, std::size_t from, std::size_t length, std::vector<ShapedGlyph>& glyphs) const;

    FT_FaceRec_* File() const { return _file; }
    // Parts of the font size, from the baseline; capital letters stand in the middle between the two.
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }
    float CapitalHeight() const { return _capitalHeight; }

    // For every character of a text.
    static std::vector<TextBreak> FindBreaks(std::string_view text);

private:
    FontFace(const std::string& path, int index, const std::string& features);

    FT_FaceRec_* _file = nullptr;
    _PangoContext* _context = nullptr;
    _PangoAttrList* _attributes = nullptr;
    mutable std::unordered_map<std::uint32_t, Asset<Sprite>> _pictures;
    float _ascent = 1, _descent = 0.35f, _capitalHeight = 0.65f;
};

}
