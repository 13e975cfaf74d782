/*
 * Turns a text with tags into shaped letters, breaks them into lines and makes the quads that show
 * them. The constructor parses the text, picks a typeface for each stretch and shapes it once,
 * with widths in parts of the font size. Break can therefore run for one size and width after
 * another without shaping again, which FindSize uses to search for a size that fits. Lines refer
 * to letters by index, so Draw, AreaOf and LinkAt need Lines that came from the same layout. Line
 * positions are measured from the top of the text downwards; StartOf converts them to the box,
 * whose origin is the lower left corner.
 */
#include "engine/text/TextLayout.h"

#include "engine/draw/Sprite.h"
#include "engine/text/Culture.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/Localization.h"
#include "engine/text/TextMaterial.h"

#include <glib.h>
#include <unicode/uchar.h>

#include <numeric>

namespace Engine {

namespace {

// A box that was made for the text may be a little smaller by rounding.
constexpr float Tolerance = 0.05f;

// The italic is looked for in the bold font once that is chosen, so a bold italic typeface has to
// be the italic of the bold one. Where a variant is absent its flag stays set and goes into the
// glyph's key in DrawLetter.
const Font* WithStyle(const Font* font, const TextLook& look, bool& isThickened, bool& isSlanted) {
    isThickened = look.IsBold;
    isSlanted = look.IsItalic;
    if (look.IsBold && font->Bold()) {
        font = font->Bold().Get();
        isThickened = false;
    }
    if (look.IsItalic && font->Italic()) {
        font = font->Italic().Get();
        isSlanted = false;
    }
    return font;
}

// Letters are drawn at whole pixels; large ones in steps, so that a growing title doesn't fill the pages.
int DrawnSize(float pixels) {
    // Never below 4 or above 256 pixels. Above 64 the size goes up to the next multiple of 16: 65
    // becomes 80, 100 becomes 112, and 300 stops at 256. DrawLetter scales the glyph back to the
    // size that was asked for.
    const int size = std::max(static_cast<int>(std::lround(pixels)), 4);
    return size <= 64 ? size : std::min((size + 15) / 16 * 16, 256);
}

// Some signs are a letter or a smiley, as what follows them says.
bool IsSmiley(char32_t character, char32_t next) {
    constexpr char32_t FirstSign = 0xA9, AsLetter = 0xFE0E, AsSmiley = 0xFE0F;
    // A variation selector after the sign decides alone, whatever the sign's own properties say.
    if (next == AsSmiley || next == AsLetter) return next == AsSmiley;
    const auto is = [](char32_t which, UProperty what) { return u_hasBinaryProperty(static_cast<UChar32>(which), what) != 0; };
    // Without a selector, a sign is a smiley if Unicode shows it as one by default, or if it can
    // take a skin tone and one follows.
    return character >= FirstSign &&
        (is(character, UCHAR_EMOJI_PRESENTATION) || (is(character, UCHAR_EMOJI_MODIFIER_BASE) && is(next, UCHAR_EMOJI_MODIFIER)));
}

}

// The tags are read with the culture selected at this moment. A layout doesn't follow a later
// change of language.
TextLayout::TextLayout(std::string_view text, const TextStyle& style)
    : _style(style), _text(RichText::Parse(text, style.Style, style.HasTags, Localization::SelectedLocale().GetCulture())) {
    // If there is no default font either, no letters are set, Break returns no lines and Draw
    // leaves the mesh empty.
    if (!_style.Font) _style.Font = Fonts::Default();
    if (_style.Font) SetLetters();
}

// --- choosing and setting letters ---

TextLayout::Piece TextLayout::Choose(char32_t character, bool isSmiley, const TextLook& look) {
    const Font* const own = look.Font ? look.Font.Get() : _style.Font.Get();
    // The style is applied to each candidate anew, so a fallback font is searched in its own bold
    // or italic variant.
    const auto piece = [&](const Font* font) {
        Piece piece;
        const Font* styled = WithStyle(font, look, piece.IsThickened, piece.IsSlanted);
        piece.Face = &styled->Face();
        piece.Scale = styled->Scale();
        piece.OutlineWidth = styled->OutlineWidth();
        return piece;
    };
    const auto find = [&](char32_t wanted) -> std::optional<Piece> {
        // The order is the font of the look or label, then that font's fallbacks, then the common
        // ones. The first typeface that has the character wins.
        if (const Piece first = piece(own); first.Face->Has(wanted)) return first;
        const auto search = [&](const std::vector<Asset<Font>>& fonts) -> std::optional<Piece> {
            for (const Asset<Font>& font : fonts)
                if (font)
                    if (const Piece next = piece(font.Get()); next.Face->Has(wanted)) return next;
            return {};
        };
        if (const auto found = search(own->Fallbacks())) return found;
        return Fonts::Fallbacks() ? search(*Fonts::Fallbacks()) : std::nullopt;
    };
    // Smileys try the common fonts with pictures first, or a plain sign in the text's own font
    // would win. If none has it, the usual search follows.
    if (isSmiley && Fonts::Fallbacks())
        for (const Asset<Font>& font : *Fonts::Fallbacks())
            if (font && font->Face().HasPictures() && font->Has(character)) return piece(font.Get());
    if (const auto found = find(character)) return *found;
    // Each missing character is noted once, however often the text has it.
    if (std::find(_missing.begin(), _missing.end(), character) == _missing.end()) _missing.push_back(character);
    // The mark may come from a fallback too. If no font has it, the own font is taken, and
    // IsMissing makes SetPiece call ShapeMissing instead of Shape.
    Piece mark = find(FontFace::MissingMark).value_or(piece(own));
    mark.IsMissing = true;
    return mark;
}

void TextLayout::SetLetters() {
    const std::string& text = _text.Text;
    if (text.empty()) return;
    const std::vector<TextBreak> breaks = FontFace::FindBreaks(text);
    _letters.reserve(breaks.size());
    _glyphs.reserve(breaks.size());

    // Neighbours of one typeface and shape are set together, so that they can join.
    const auto& runs = _text.Runs;
    // The bytes from "from" up to the current character are collected for "piece" and not yet
    // shaped. They are set when something ends the stretch.
    std::size_t run = 0, from = 0;
    Piece piece;
    for (const TextBreak& each : breaks) {
        const std::size_t previous = run;
        while (run + 1 < runs.size() && runs[run + 1].From <= each.Byte) ++run;
        const TextLook& look = runs[run].Look;
        const char32_t character = g_utf8_get_char(text.data() + each.Byte);
        // A line end or an inserted thing ends the stretch and becomes a letter without glyphs.
        if (character == '\n' || runs[run].IsInserted()) {
            SetPiece(piece, from, each.Byte, breaks);
            // An empty piece of its own, because AddLetter gives a letter the index of the last
            // piece.
            _pieces.emplace_back();
            Letter& letter = AddLetter(each.Byte, breaks);
            letter.IsLineEnd = character == '\n';
            // Pictures are as high as the font size, so the advance is width by height: 64 x 32
            // pixels take twice the font size.
            if (const auto& picture = runs[run].Picture) letter.Advance = picture->PixelSize().X / picture->PixelSize().Y;
            from = static_cast<std::size_t>(g_utf8_next_char(text.data() + each.Byte) - text.data());
            continue;
        }
        // A look with another shape starts a new stretch even in the same typeface. A mere change
        // of colour doesn't, so letters can still join across it.
        const bool isFirst = from == each.Byte || !look.HasSameShape(runs[previous].Look);
        const bool isZeroWidth = g_unichar_iszerowidth(character);
        // Accents, joiners and the like go with the letter before them.
        if (!isFirst && (!each.BeginsCluster || isZeroWidth)) continue;
        const std::size_t after = static_cast<std::size_t>(g_utf8_next_char(text.data() + each.Byte) - text.data());
        const char32_t follower = after < text.size() ? g_utf8_get_char(text.data() + after) : 0;
        // A zero-width character at the start of a stretch gets the font of a blank; it has
        // nothing to show and shouldn't be reported as missing.
        Piece next = Choose(isZeroWidth ? U' ' : character, IsSmiley(character, follower), look);
        // In the levels of the Unicode bidirectional algorithm, odd ones are read from right to
        // left.
        next.IsFromRight = each.Level % 2 == 1;
        if (!isFirst && next == piece) continue;
        SetPiece(piece, from, each.Byte, breaks);
        from = each.Byte;
        piece = next;
    }
    SetPiece(piece, from, text.size(), breaks);
}

void TextLayout::SetPiece(const Piece& piece, std::size_t from, std::size_t to, const std::vector<TextBreak>& breaks) {
    // Nothing is collected at the start of the text or between two inserted things, and then no
    // piece is made.
    if (from == to) return;
    _pieces.push_back(piece);
    const std::size_t first = _glyphs.size();
    if (piece.IsMissing) piece.Face->ShapeMissing(_text.Text, from, to - from, _glyphs);
    else piece.Face->Shape(_text.Text, from, to - from, piece.IsFromRight, _glyphs);
    for (std::size_t i = first; i < _glyphs.size(); ++i) {
        // Neighbouring glyphs with the same byte make one letter, so no line ends between them and
        // they appear together.
        if (i == first || _glyphs[i].Byte != _glyphs[i - 1].Byte)
            AddLetter(_glyphs[i].Byte, breaks).FirstGlyph = static_cast<std::uint32_t>(i);
        Letter& letter = _letters.back();
        ++letter.GlyphCount;
        // The font's scale is already in the advance; WidthOf only multiplies it by the size.
        letter.Advance += _glyphs[i].Advance * piece.Scale;
    }
}

TextLayout::Letter& TextLayout::AddLetter(std::size_t byte, const std::vector<TextBreak>& breaks) {
    const auto& runs = _text.Runs;
    // The last run that begins at or before the byte. This needs the first run to begin at 0.
    const auto run =
        std::upper_bound(runs.begin(), runs.end(), byte, [](std::size_t at, const TextRun& each) { return at < each.From; }) - 1;
    const auto at =
        std::lower_bound(breaks.begin(), breaks.end(), byte, [](const TextBreak& each, std::size_t wanted) { return each.Byte < wanted; });
    // A line may still end before the first letter of such a run, just not further inside.
    const bool staysWhole = run->Look.StaysWhole && run->From != byte;
    Letter letter;
    letter.Piece = static_cast<std::uint16_t>(_pieces.size() - 1);
    letter.Run = static_cast<std::uint16_t>(run - runs.begin());
    letter.BreaksBefore = at->BreaksBefore && !staysWhole;
    letter.SplitsBefore = at->BeginsCluster && !staysWhole;
    letter.IsBlank = at->IsBlank;
    letter.Level = at->Level;
    const auto isBetweenClauses = [](char32_t c) { return c == U'、' || c == U'。' || c == U'！' || c == U'？'; };
    // Marks a letter right after one of these signs, if a line may end there. KeepCompany looks
    // for such places.
    letter.BeginsClause = letter.BreaksBefore && byte > 0 && isBetweenClauses(g_utf8_get_char(g_utf8_prev_char(_text.Text.data() + byte)));
    return _letters.emplace_back(letter);
}

// --- lines ---

std::vector<TextLayout::Measure> TextLayout::MeasureRuns(float fontSize, float width) const {
    std::vector<Measure> measures;
    measures.reserve(_text.Runs.size());
    // In a room without limit, percentages of the width come to 0 instead of a huge number.
    const float whole = width < Label::Unlimited ? width : 0;  // what percentages are parts of
    for (const TextRun& run : _text.Runs) {
        const TextLook& look = run.Look;
        Measure measure{};
        // Both em and percent refer to the label's size here: at 20, "150%" and "1.5em" are 30.
        // The other lengths of the look then build on this result.
        const float size = measure.Size = look.Size.Of(fontSize, fontSize);
        measure.Rise = look.Rise.Of(size, size);
        measure.Spacing = look.Spacing.Of(size, size) + _style.CharacterSpacing * size;
        measure.Indent = look.Indent.Of(size, whole);
        measure.Room = width - look.RightMargin.Of(size, whole);
        // Line heights come from the font of the look or label, not from fallbacks, so a single
        // foreign letter doesn't push lines apart.
        const Font& font = look.Font ? *look.Font : *_style.Font;
        measure.Ascent = font.Face().Ascent() * font.Scale() * size;
        measure.Descent = font.Face().Descent() * font.Scale() * size;
        const float height = measure.Ascent + measure.Descent;
        // Below 0: as high as the lines themselves.
        measure.LineAdvance = look.LineHeight ? look.LineHeight->Of(size, height) : -1;
        measure.Gap = run.Gap ? run.Gap->Of(size, whole) : 0;
        measures.push_back(measure);
    }
    return measures;
}

float TextLayout::WidthOf(const Letter& letter, const Measure& measure) const {
    return _text.Runs[letter.Run].Gap ? measure.Gap : letter.Advance * measure.Size;
}

// Each round fills a line, aligns it, puts it in the order in which it is seen and places it below
// the one before. Pens and Ends have an entry for each letter; those of blanks cut off at a line's
// end aren't meant for use.
TextLayout::Lines TextLayout::Break(float fontSize, float width) const {
    Lines lines;
    lines.FontSize = fontSize;
    lines.RoomWidth = width;
    if (!_style.Font) return lines;
    const std::vector<Measure> measures = MeasureRuns(fontSize, width);
    const auto count = static_cast<std::uint32_t>(_letters.size());
    lines.Pens.resize(count);
    lines.Ends.resize(count);

    std::uint32_t next = 0;
    // Runs at least once, so an empty text has one line with a height. A text that ends with a
    // line end gets an empty last line, as "next" then equals the count.
    do {
        Line line;
        line.From = next;
        const std::uint32_t end = FillLine(line, lines, measures);
        line.EndsParagraph = end == count || _letters[end].IsLineEnd;
        // The break itself has a look too: it decides how high an empty line is, and how far the next one.
        const std::size_t endRun = end == count ? measures.size() - 1 : _letters[line.EndsParagraph ? end : end - 1].Run;
        const std::size_t firstRun = line.From < count ? _letters[line.From].Run : endRun;
        line.Room = measures[firstRun].Room;
        line.Alignment = _text.Runs[firstRun].Look.Alignment.value_or(_style.Alignment);
        // The last line of a paragraph keeps its natural width.
        if (line.Alignment == TextAlignment::Justified && !line.EndsParagraph) Justify(line, lines);
        // An end is the next letter's pen, so it includes spacing and widened blanks, and strokes
        // and links have no holes. This must come after Justify and before the letters are
        // reordered.
        for (std::uint32_t i = line.From; i < line.To; ++i) lines.Ends[i] = i + 1 < line.To ? lines.Pens[i + 1] : line.Width;
        PutInSeenOrder(line, lines);

        float ascent = 0, descent = 0;
        const auto makeRoom = [&](const Measure& measure) {
            ascent = std::max(ascent, measure.Ascent);
            descent = std::max(descent, measure.Descent);
        };
        for (std::uint32_t i = line.From; i < line.To; ++i) makeRoom(measures[_letters[i].Run]);
        if (line.From == line.To) makeRoom(measures[endRun]);
        if (lines.All.empty()) line.Baseline = ascent;
        else {
            const Line& above = lines.All.back();
            // A line height set by a tag counts from the line above. Otherwise it is the descent
            // above plus this ascent, times the style's factor: 2 and 8 with 1.5 put the baselines
            // 15 apart.
            line.Baseline =
                above.Baseline + (above.Advance >= 0 ? above.Advance : (above.Bottom - above.Baseline + ascent) * _style.LineHeight);
        }
        line.Top = line.Baseline - ascent;
        line.Bottom = line.Baseline + descent;
        line.Advance = measures[endRun].LineAdvance;

        lines.Size = {std::max(lines.Size.X, line.Width), line.Bottom};
        lines.All.push_back(line);
        // A line end is skipped, as it belongs to no line; a wrapped line goes on with the very
        // letter that didn't fit.
        next = line.EndsParagraph ? end + 1 : end;
    } while (next <= count);
    return lines;
}

// Takes letters as long as there is room; returns the first that isn't on the line any more.
std::uint32_t TextLayout::FillLine(Line& line, Lines& lines, const std::vector<Measure>& measures) const {
    const auto count = static_cast<std::uint32_t>(_letters.size());
    float pen = 0, indent = 0;
    std::uint32_t at = line.From, breakAt = line.From;
    for (; at < count && !_letters[at].IsLineEnd; ++at) {
        const Letter& letter = _letters[at];
        const Measure& measure = measures[letter.Run];
        // A new indent moves the pen forward to it, never back over letters already set. As
        // "indent" starts at 0, each wrapped line is indented again.
        if (measure.Indent != indent) pen = std::max(pen, indent = measure.Indent);
        if (letter.BreaksBefore) breakAt = at;
        const float width = WidthOf(letter, measure);
        // Blanks never fill a line, and its first letter is taken even if it is too wide;
        // otherwise Break wouldn't get any further.
        const bool isFull = _style.Wraps && !letter.IsBlank && at > line.From && pen + width > measure.Room + Tolerance;
        // Goes back to the last place where a line may end. The pens already written behind it are
        // overwritten by the next line.
        if (isFull && breakAt > line.From) {
            at = KeepCompany(line.From, breakAt);
            break;
        }
        // No such place on this line, so the word is cut between two letters. FindSize turns down
        // sizes at which this happens. Where not even a cut is allowed, the line grows past its
        // room.
        if (isFull && letter.SplitsBefore) {
            lines.SplitsWords = true;
            break;
        }
        lines.Pens[at] = pen;
        pen += width + measure.Spacing;
    }
    // Blanks at the end don't count for the width, or centred and right-aligned lines would stand
    // too far left.
    for (line.To = at; line.To > line.From && _letters[line.To - 1].IsBlank; --line.To) {}
    if (line.To > line.From) {
        const Letter& last = _letters[line.To - 1];
        line.Width = lines.Pens[line.To - 1] + WidthOf(last, measures[last.Run]);
    }
    return at;
}

// Where words have no blanks between them, a last line may be the end of a word. It gets the whole clause.
std::uint32_t TextLayout::KeepCompany(std::uint32_t lineFrom, std::uint32_t breakAt) const {
    constexpr std::uint32_t Few = 3;
    const auto rest = _letters.begin() + breakAt;
    // Only steps in when at most three letters are left up to the next line end.
    if (std::find_if(rest, _letters.end(), [](const Letter& letter) { return letter.IsLineEnd; }) - rest > Few) return breakAt;
    // What is left behind must be the longer part, or the clause wouldn't fit.
    for (std::uint32_t i = breakAt; i > lineFrom + Few; --i)
        if (_letters[i].BeginsClause) return i;
    return breakAt;
}

// Widens the blanks until the line fills its room.
void TextLayout::Justify(Line& line, Lines& lines) const {
    const auto blanks =
        std::count_if(_letters.begin() + line.From, _letters.begin() + line.To, [](const Letter& letter) { return letter.IsBlank; });
    // A line that is already too wide is left alone, as blanks are only ever widened.
    if (blanks == 0 || line.Width >= line.Room) return;
    const float stretch = (line.Room - line.Width) / static_cast<float>(blanks);
    float moved = 0;
    // With two blanks and 10 units to fill, letters behind the first blank move by 5 and those
    // behind the second by 10.
    for (std::uint32_t i = line.From; i < line.To; ++i) {
        lines.Pens[i] += moved;
        if (_letters[i].IsBlank) moved += stretch;
    }
    line.Width = line.Room;
}

// What is read from the right is turned round, and what stands inside it the other way is turned back.
void TextLayout::PutInSeenOrder(const Line& line, Lines& lines) const {
    std::uint8_t level = 0;
    for (std::uint32_t i = line.From; i < line.To; ++i) level = std::max(level, _letters[i].Level);
    // Text that is read only from left to right is already in its final order.
    if (level == 0) return;
    std::vector<std::uint32_t> order(line.To - line.From);
    std::iota(order.begin(), order.end(), line.From);
    // From the highest level down. For A B 1 2 C with levels 1 1 2 2 1, level 2 gives A B 2 1 C,
    // then level 1 gives C 1 2 B A, so the number reads forwards again.
    for (; level > 0; --level) {
        const auto isTurned = [&](std::uint32_t letter) { return _letters[letter].Level >= level; };
        for (auto from = order.begin(); (from = std::find_if(from, order.end(), isTurned)) != order.end();) {
            const auto to = std::find_if_not(from, order.end(), isTurned);
            std::reverse(from, to);
            from = to;
        }
    }
    // The letters are laid out anew from where the line began, which keeps its indent.
    float pen = lines.Pens[line.From];
    for (const std::uint32_t letter : order) {
        // The width is taken from the old pen while the new one is stored. Each letter comes up
        // once, so its old values are still there.
        const float width = lines.Ends[letter] - std::exchange(lines.Pens[letter], pen);
        lines.Ends[letter] = pen += width;
    }
}

// If even the smallest size doesn't fit, it is returned all the same, so the text may stick out of
// the box.
float TextLayout::FindSize(Vector2 box, float smallest, float largest) const {
    const auto fits = [&](float size) {
        const Lines lines = Break(size, box.X);
        return !lines.SplitsWords && lines.Size.X <= box.X + Tolerance && lines.Size.Y <= box.Y + Tolerance;
    };
    if (largest <= smallest || !fits(smallest)) return smallest;
    if (fits(largest)) return largest;
    // "smallest" fits and "largest" doesn't, at the start and after each halving. The returned
    // size was therefore tried and fits. A range of 40 takes ten halvings.
    while (largest - smallest > 0.05f) {
        const float middle = (smallest + largest) / 2;
        (fits(middle) ? smallest : largest) = middle;
    }
    return smallest;
}

// --- showing ---

// The start of a line's baseline, from the box's lower left corner.
Vector2 TextLayout::StartOf(const Line& line, const Lines& lines, Vector2 box) const {
    // With an unlimited width the line's room is huge, so the box limits it for the alignment.
    const float room = std::min(line.Room, box.X) - line.Width;
    const float x = line.Alignment == TextAlignment::Center ? room / 2 : line.Alignment == TextAlignment::Right ? room : 0;
    const float free = box.Y - lines.Size.Y;
    const float below = _style.VerticalAlignment == VerticalTextAlignment::Top ? free
        : _style.VerticalAlignment == VerticalTextAlignment::Middle            ? free / 2
                                                                               : 0;
    // In a box 100 high, a text 40 high in the middle has 30 below it. A baseline 12 under the
    // text's top then lies at 30 + 40 - 12 = 58.
    return {x, below + lines.Size.Y - line.Baseline};
}

void TextLayout::Draw(const Lines& lines, const View& view, TextMesh& mesh) const {
    mesh.Outlines.clear();
    mesh.Letters.clear();
    mesh.Pictures.clear();
    if (!_style.Font) return;
    // Measured again with the size and width kept in the lines, so that the values are the ones
    // Break used.
    const std::vector<Measure> measures = MeasureRuns(lines.FontSize, lines.RoomWidth);
    for (const Line& line : lines.All) {
        Vector2 start = StartOf(line, lines, view.Box);
        // Baselines stand on whole pixels, else small letters blur.
        start.Y = std::round(start.Y * view.PixelsPerUnit) / view.PixelsPerUnit;
        for (std::uint32_t i = line.From; i < line.To; ++i) {
            // Counts letters as SetLetters made them, with blanks, line ends and inserted things.
            // The positions come from the full text, so nothing moves while it appears.
            if (i >= static_cast<std::uint32_t>(view.ShownLetters)) return;
            const Letter& letter = _letters[i];
            const Measure& measure = measures[letter.Run];
            const Vector2 pen{start.X + lines.Pens[i], start.Y + measure.Rise};
            if (_text.Runs[letter.Run].Picture) DrawPicture(letter, measure, pen, view, mesh);
            else DrawLetter(letter, measure, pen, view, mesh);
        }
        DrawStrokes(line, lines, measures, start, view, mesh);
    }
}

static Color ColorOf(const TextLook& look, const TextLayout::View& view) {
    // The alpha of the label multiplies that of the look, so coloured parts fade together with the
    // rest.
    return look.Color.value_or(view.TextColor).WithAlpha(look.Alpha * view.TextColor.A);
}

void TextLayout::DrawLetter(const Letter& letter, const Measure& measure, Vector2 pen, const View& view, TextMesh& mesh) const {
    const TextLook& look = _text.Runs[letter.Run].Look;
    const Color color = ColorOf(look, view);
    if (color.A <= 0 || letter.GlyphCount == 0) return;
    const Piece& piece = _pieces[letter.Piece];
    const float size = measure.Size * piece.Scale;
    const int drawnSize = DrawnSize(size * view.PixelsPerUnit);
    // A letter 40 units high at 2.5 pixels per unit needs 100 pixels and is drawn at 112; the
    // factor 40 / 112 brings its pixels back to units.
    const float scale = size / static_cast<float>(drawnSize);
    Color outline = look.Material ? look.Material->OutlineColor : view.OutlineColor;
    // The outline fades along with its letter.
    outline.A *= color.A;
    for (std::uint32_t i = letter.FirstGlyph; i < letter.FirstGlyph + letter.GlyphCount; ++i) {
        const ShapedGlyph& shaped = _glyphs[i];
        const Vector2 origin = pen + Vector2{shaped.X, shaped.Y} * size;
        // The pen moves on before the checks below, so a glyph that shows nothing still takes up
        // its room.
        pen.X += shaped.Advance * size;
        if (shaped.Index == NoGlyph) continue;
        if (piece.Face->HasPictures()) {
            if (const auto& smiley = piece.Face->PictureOf(shaped.Index)) {
                const Vector2 corner = origin + smiley->Bounds().Position() * size, extent = smiley->Size() * size;
                // White leaves the picture's own colours as they are; the text colour gives only
                // its alpha.
                mesh.Pictures.push_back({{corner.X, corner.Y, extent.X, extent.Y}, smiley, Color::White.WithAlpha(color.A)});
            }
            continue;
        }
        GlyphKey key{piece.Face, shaped.Index, static_cast<std::uint16_t>(drawnSize), 0, piece.IsThickened, piece.IsSlanted};
        // The key is captured by reference: the first call finds the plain glyph, the second, once
        // the outline width is set, the outlined one.
        const auto draw = [&](std::vector<GlyphQuad>& quads, const Color& paint) {
            const Glyph& glyph = GlyphPages::Find(key);
            const Vector2 corner = origin + glyph.Place.Position() * scale, extent = glyph.Place.Size() * scale;
            if (glyph.Page >= 0) quads.push_back({{corner.X, corner.Y, extent.X, extent.Y}, glyph.Source, paint, glyph.Page});
        };
        draw(mesh.Letters, color);
        if (outline.A <= 0) continue;
        // Whole 64ths of a pixel at the drawn size, so outlines that differ by less share a glyph.
        key.OutlineWidth = static_cast<std::uint16_t>(std::lround(piece.OutlineWidth * static_cast<float>(drawnSize) * 64));
        draw(mesh.Outlines, outline);
    }
}

// As high as the font size, with its pivot in the middle of the capital letters.
void TextLayout::DrawPicture(const Letter& letter, const Measure& measure, Vector2 pen, const View& view, TextMesh& mesh) const {
    const TextRun& run = _text.Runs[letter.Run];
    const float alpha = run.Look.Alpha * view.TextColor.A;
    if (alpha <= 0) return;
    const Font& font = run.Look.Font ? *run.Look.Font : *_style.Font;
    // With capitals 0.7 high, a pivot of 0.5 and size 20, the picture begins (0.35 - 0.5) * 20 = 3
    // below the baseline.
    const float bottom = (font.Face().CapitalHeight() * font.Scale() / 2 - run.Picture->Pivot().Y) * measure.Size;
    const Color color = run.PictureColor.value_or(Color::White);
    mesh.Pictures.push_back(
        {{pen.X, pen.Y + bottom, letter.Advance * measure.Size, measure.Size}, run.Picture, color.WithAlpha(color.A * alpha)});
}

// The lines below and through letters, one for each run.
void TextLayout::DrawStrokes(
    const Line& line, const Lines& lines, const std::vector<Measure>& measures, Vector2 start, const View& view, TextMesh& mesh) const {
    // Takes letters that follow each other in one run, so every stroke has a single colour, height
    // and thickness.
    for (std::uint32_t from = line.From, to; from < line.To; from = to) {
        const std::uint16_t run = _letters[from].Run;
        for (to = from + 1; to < line.To && _letters[to].Run == run; ++to) {}
        const TextLook& look = _text.Runs[run].Look;
        const Color color = ColorOf(look, view);
        if ((!look.IsUnderlined && !look.IsStruck) || color.A <= 0) continue;
        const Measure& measure = measures[run];
        // In text read from the right the first letter isn't the leftmost one, so the ends are
        // found by smallest and largest.
        const float begin = *std::min_element(lines.Pens.begin() + from, lines.Pens.begin() + to);
        const float end = *std::max_element(lines.Ends.begin() + from, lines.Ends.begin() + to);
        // At least one pixel, or strokes of small text could vanish.
        const float thickness = std::max(measure.Size * 0.06f, 1 / view.PixelsPerUnit);
        const auto draw = [&](float height) {
            const Glyph& spot = GlyphPages::Spot();
            mesh.Letters.push_back(
                {{start.X + begin, start.Y + measure.Rise + height * measure.Size, end - begin, thickness}, spot.Source, color, spot.Page});
        };
        // Heights are parts of the font size from the baseline: at size 20 the underline begins
        // 2.8 below it and is 1.2 thick.
        if (look.IsUnderlined) draw(-0.14f);
        if (look.IsStruck) draw(0.24f);
    }
}

Rect TextLayout::AreaOf(const Lines& lines, Vector2 box) const {
    Rect area;
    for (const Line& line : lines.All) {
        const Vector2 start = StartOf(line, lines, box);
        // The lower edge is the baseline less the line's descent, as y points up in the box but
        // down in the lines.
        area = area.Around({start.X, start.Y + line.Baseline - line.Bottom, line.Width, line.Bottom - line.Top});
    }
    return area;
}

const std::string* TextLayout::LinkAt(const Lines& lines, Vector2 box, Vector2 point) const {
    for (const Line& line : lines.All) {
        const Vector2 start = StartOf(line, lines, box);
        // How far the point lies below the top of the text, to compare with the lines' own
        // measure.
        const float down = start.Y + line.Baseline - point.Y;
        if (down < line.Top || down >= line.Bottom) continue;
        const float x = point.X - start.X;
        for (std::uint32_t i = line.From; i < line.To; ++i) {
            // The left edge belongs to the letter and the right edge to the next, so a point on
            // the border hits just one.
            if (x < lines.Pens[i] || x >= lines.Ends[i]) continue;
            const int link = _text.Runs[_letters[i].Run].Look.Link;
            // The result points into this layout and is valid only as long as the layout lives.
            return link < 0 ? nullptr : &_text.Links[static_cast<std::size_t>(link)];
        }
    }
    return nullptr;
}

}
