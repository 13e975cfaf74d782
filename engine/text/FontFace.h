#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct FT_FaceRec_;
struct _PangoContext;
struct _PangoAttrList;

namespace Engine {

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
};

// An opened font file: what it has, and how it sets a text. Kept for the whole run, so its address is its identity.
class FontFace {
public:
    // A file that can't be read is reported and has no letters.
    static const FontFace& Open(const std::string& path, int index, const std::string& features);
    FontFace(const FontFace&) = delete;

    bool Has(char32_t character) const;
    // A piece of a text that the face has all letters of.
    void Shape(std::string_view text, std::size_t from, std::size_t length, std::vector<ShapedGlyph>& glyphs) const;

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
    float _ascent = 1, _descent = 0.35f, _capitalHeight = 0.65f;
};

}
