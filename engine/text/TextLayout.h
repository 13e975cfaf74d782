#pragma once
#include "engine/text/FontFace.h"
#include "engine/text/RichText.h"

namespace Engine {

// A text whose letters are chosen and set, ready to be broken into lines at any size and width.
class TextLayout {
public:
    TextLayout(std::string_view text, const TextStyle& style);

    // What no font had.
    const std::vector<char32_t>& MissingCharacters() const { return _missing; }

    int LetterCount() const { return static_cast<int>(_letters.size()); }

    struct Line {
        std::uint32_t From = 0, To = 0;  // letters; blanks at its end and the break itself are left out
        float Width = 0;
        float Room = 0;                           // that it could have had
        float Top = 0, Baseline = 0, Bottom = 0;  // below the upper edge of the text
        float Advance = -1;                       // to the next baseline, if a tag says so
        TextAlignment Alignment = TextAlignment::Left;
        bool EndsParagraph = false;
    };
    // The text in lines of one size.
    struct Lines {
        float FontSize = 0, RoomWidth = 0;
        std::vector<Line> All;
        std::vector<float> Pens, Ends;  // where each letter stands, from its line's start
        Vector2 Size;
        bool SplitsWords = false;  // a word was too long for a line
    };
    Lines Break(float fontSize, float width) const;
    // The largest size in a range at which the text fits a box; the smallest one when none does.
    float FindSize(Vector2 box, float smallest, float largest) const;

    struct View {
        Vector2 Box;
        Color TextColor, OutlineColor;
        float PixelsPerUnit = 1;
        int ShownLetters = Label::AllLetters;  // from the beginning of the text
    };
    void Draw(const Lines& lines, const View& view, TextMesh& mesh) const;
    Rect AreaOf(const Lines& lines, Vector2 box) const;
    // None beside all links.
    const std::string* LinkAt(const Lines& lines, Vector2 box, Vector2 point) const;

private:
    // One typeface's letters, and how they are bent to what the tags ask for.
    struct Piece {
        const FontFace* Face = nullptr;
        bool IsThickened = false, IsSlanted = false;
        bool IsMissing = false;  // the mark for what no font has
        bool IsFromRight = false;
        float Scale = 1, OutlineWidth = 0;
        bool operator==(const Piece&) const = default;
    };
    // Glyphs that stay together, or an inserted thing, or a line's end.
    struct Letter {
        std::uint32_t FirstGlyph = 0, GlyphCount = 0;
        std::uint16_t Piece = 0, Run = 0;
        std::uint8_t Level = 0;  // see TextBreak
        float Advance = 0;       // part of the font size
        bool BreaksBefore = false, SplitsBefore = false, IsBlank = false, IsLineEnd = false;
        bool BeginsClause = false;  // in a script that has no blanks
    };
    // A run's lengths at one font size.
    struct Measure {
        float Size, Rise, Spacing, Indent, Room, Ascent, Descent;
        float LineAdvance;  // below 0: by the height of the letters
        float Gap;
    };

    Piece Choose(char32_t character, bool isSmiley, const TextLook& look);
    void SetLetters();
    void SetPiece(const Piece& piece, std::size_t from, std::size_t to, const std::vector<TextBreak>& breaks);
    Letter& AddLetter(std::size_t byte, const std::vector<TextBreak>& breaks);

    std::vector<Measure> MeasureRuns(float fontSize, float width) const;
    float WidthOf(const Letter& letter, const Measure& measure) const;
    std::uint32_t FillLine(Line& line, Lines& lines, const std::vector<Measure>& measures) const;
    std::uint32_t KeepCompany(std::uint32_t lineFrom, std::uint32_t breakAt) const;
    void Justify(Line& line, Lines& lines) const;
    void PutInSeenOrder(const Line& line, Lines& lines) const;

    Vector2 StartOf(const Line& line, const Lines& lines, Vector2 box) const;
    void DrawLetter(const Letter& letter, const Measure& measure, Vector2 pen, const View& view, TextMesh& mesh) const;
    void DrawPicture(const Letter& letter, const Measure& measure, Vector2 pen, const View& view, TextMesh& mesh) const;
    void DrawStrokes(
        const Line& line, const Lines& lines, const std::vector<Measure>& measures, Vector2 start, const View& view, TextMesh& mesh) const;

    TextStyle _style;
    RichText _text;
    std::vector<Piece> _pieces;
    std::vector<ShapedGlyph> _glyphs;
    std::vector<Letter> _letters;
    std::vector<char32_t> _missing;
};

}
