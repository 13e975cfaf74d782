#include "engine/text/TextLayout.h"

#include "engine/text/Culture.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/Localization.h"
#include "engine/text/TextMaterial.h"
#include "engine/text/TextPicture.h"

#include <glib.h>

namespace Engine {

namespace {

constexpr float Tolerance = 0.01f;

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
    const int size = std::max(static_cast<int>(std::lround(pixels)), 4);
    return size <= 64 ? size : std::min((size + 15) / 16 * 16, 256);
}

}

TextLayout::TextLayout(std::string_view text, const TextStyle& style)
    : _style(style), _text(RichText::Parse(text, style.Style, style.HasTags, Localization::SelectedLocale().GetCulture())) {
    if (!_style.Font) _style.Font = Fonts::Default();
    if (_style.Font) SetLetters();
}

// --- choosing and setting letters ---

TextLayout::Piece TextLayout::Choose(char32_t character, const TextLook& look) {
    const Font* const own = look.Font ? look.Font.Get() : _style.Font.Get();
    const auto piece = [&](const Font* font) {
        Piece piece;
        const Font* styled = WithStyle(font, look, piece.IsThickened, piece.IsSlanted);
        piece.Face = &styled->Face();
        piece.Scale = styled->Scale();
        piece.OutlineWidth = styled->OutlineWidth();
        return piece;
    };
    const auto find = [&](char32_t wanted) -> std::optional<Piece> {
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
    if (const auto found = find(character)) return *found;
    if (std::find(_missing.begin(), _missing.end(), character) == _missing.end()) _missing.push_back(character);
    Piece mark = find(FontFace::MissingMark).value_or(piece(own));
    mark.IsMissing = true;
    return mark;
}

void TextLayout::SetLetters() {
    const std::string& text = _text.Text;
    if (text.empty()) return;
    const std::vector<TextBreak> breaks = FontFace::FindBreaks(text);
    const auto& runs = _text.Runs;
    _letters.reserve(breaks.size());
    _glyphs.reserve(breaks.size());

    std::size_t run = 0;
    std::size_t shapedFrom = 0;             // the letters that wait to be set together
    Piece shapedPiece;
    const auto runAt = [&](std::size_t byte) {
        const auto after = std::upper_bound(runs.begin(), runs.end(), byte, [](std::size_t at, const TextRun& each) { return at < each.From; });
        return static_cast<std::uint16_t>(after - runs.begin() - 1);
    };
    const auto add = [&](std::size_t byte) -> Letter& {
        const auto at = std::lower_bound(breaks.begin(), breaks.end(), byte, [](const TextBreak& each, std::size_t wanted) { return each.Byte < wanted; });
        Letter letter;
        letter.Byte = static_cast<std::uint32_t>(byte);
        letter.Run = runAt(byte);
        letter.FirstGlyph = static_cast<std::uint32_t>(_glyphs.size());
        letter.Piece = static_cast<std::uint16_t>(_pieces.size() - 1);
        const bool staysWhole = runs[letter.Run].Look.StaysWhole && runs[letter.Run].From != byte;
        letter.BreaksBefore = at->BreaksBefore && !staysWhole;
        letter.SplitsBefore = at->BeginsCluster && !staysWhole;
        letter.IsBlank = at->IsBlank;
        return _letters.emplace_back(letter);
    };
    const auto flush = [&](std::size_t to) {
        if (to == shapedFrom) return;
        _pieces.push_back(shapedPiece);
        const std::size_t first = _glyphs.size();
        if (shapedPiece.IsMissing) shapedPiece.Face->ShapeMissing(text, shapedFrom, to - shapedFrom, _glyphs);
        else shapedPiece.Face->Shape(text, shapedFrom, to - shapedFrom, _glyphs);
        for (std::size_t i = first; i < _glyphs.size(); ++i) {
            if (i == first || _glyphs[i].Byte != _glyphs[i - 1].Byte) add(_glyphs[i].Byte).FirstGlyph = static_cast<std::uint32_t>(i);
            ++_letters.back().GlyphCount;
            _letters.back().Advance += _glyphs[i].Advance * shapedPiece.Scale;
        }
    };

    for (const TextBreak& each : breaks) {
        const std::size_t previous = run;
        while (run + 1 < runs.size() && runs[run + 1].From <= each.Byte) ++run;
        const char32_t character = g_utf8_get_char(text.data() + each.Byte);
        const bool isLineEnd = character == '\n';
        if (isLineEnd || runs[run].IsInserted()) {
            flush(each.Byte);
            _pieces.push_back({});
            Letter& letter = add(each.Byte);
            letter.IsLineEnd = isLineEnd;
            if (const auto& picture = runs[run].Picture) letter.Advance = picture->Scale() * picture->Proportion();
            shapedFrom = each.Byte + static_cast<std::size_t>(g_utf8_next_char(text.data() + each.Byte) - (text.data() + each.Byte));
            shapedPiece = {};
            continue;
        }
        const bool isNew = shapedFrom == each.Byte;
        const bool hasNewShape = run != previous && !runs[run].Look.HasSameShape(runs[previous].Look);
        // Accents, joiners and the like go with the letter before them.
        if (!isNew && !hasNewShape && (!each.BeginsCluster || g_unichar_iszerowidth(character))) continue;
        const Piece piece = g_unichar_iszerowidth(character) ? Choose(' ', runs[run].Look) : Choose(character, runs[run].Look);
        if (!isNew && !hasNewShape && piece == shapedPiece) continue;
        flush(each.Byte);
        shapedFrom = each.Byte;
        shapedPiece = piece;
    }
    flush(text.size());
}

// --- lines ---

std::vector<TextLayout::Measure> TextLayout::MeasureRuns(float fontSize, float width) const {
    std::vector<Measure> measures;
    measures.reserve(_text.Runs.size());
    for (const TextRun& run : _text.Runs) {
        const TextLook& look = run.Look;
        Measure measure{};
        const float size = measure.Size = look.Size.Unit == TextLength::In::Em ? look.Size.Value * fontSize : look.Size.Of(fontSize, fontSize);
        measure.Rise = look.Rise.Of(size, size);
        measure.Spacing = look.Spacing.Of(size, size) + _style.CharacterSpacing * size;
        measure.Indent = look.Indent.Of(size, width);
        measure.Room = width - look.RightMargin.Of(size, width);
        const Font& font = look.Font ? *look.Font : *_style.Font;
        measure.Ascent = font.Face().Ascent() * font.Scale() * size;
        measure.Descent = font.Face().Descent() * font.Scale() * size;
        const float height = measure.Ascent + measure.Descent;
        // Below 0: as high as the lines themselves.
        measure.LineAdvance = look.LineHeight ? look.LineHeight->Of(size, height) : -1;
        measure.Gap = run.Gap ? run.Gap->Of(size, width) : 0;
        measures.push_back(measure);
    }
    return measures;
}

TextLayout::Lines TextLayout::Break(float fontSize, float width) const {
    Lines lines;
    lines.FontSize = fontSize;
    lines.RoomWidth = width;
    if (!_style.Font) return lines;
    const std::vector<Measure> measures = MeasureRuns(fontSize, width);
    lines.Pens.resize(_letters.size());

    float top = 0, nextAdvance = -1;
    const auto count = static_cast<std::uint32_t>(_letters.size());
    const Measure* previous = nullptr;
    float previousBaseline = 0;
    for (std::uint32_t next = 0;;) {
        Line line;
        line.From = line.To = next;
        float pen = 0, indent = 0, ascent = 0, descent = 0;
        std::uint32_t breakAt = next, at = next;
        bool isWrapped = false;
        for (; at < count && !_letters[at].IsLineEnd; ++at) {
            const Letter& letter = _letters[at];
            const Measure& measure = measures[letter.Run];
            if (measure.Indent != indent) pen = std::max(pen, indent = measure.Indent);
            if (at > line.From && letter.BreaksBefore) breakAt = at;
            const float advance = _text.Runs[letter.Run].Gap ? measure.Gap : letter.Advance * measure.Size + measure.Spacing;
            if (_style.Wraps && !letter.IsBlank && at > line.From && pen + advance > measure.Room + Tolerance && (breakAt > line.From || letter.SplitsBefore)) {
                isWrapped = true;
                if (breakAt > line.From) at = breakAt;
                else lines.SplitsWords = true;
                break;
            }
            lines.Pens[at] = pen;
            pen += advance;
        }
        for (line.To = at; line.To > line.From && _letters[line.To - 1].IsBlank; --line.To) {}

        // An empty line is as high as its break would be, the last one as the last letter.
        const std::uint16_t emptyRun = at < count ? _letters[at].Run : static_cast<std::uint16_t>(measures.size() - 1);
        for (std::uint32_t i = line.From; i < line.To; ++i) {
            const Measure& measure = measures[_letters[i].Run];
            ascent = std::max(ascent, measure.Ascent);
            descent = std::max(descent, measure.Descent);
        }
        if (line.From == line.To) {
            ascent = measures[emptyRun].Ascent;
            descent = measures[emptyRun].Descent;
        } else {
            const Letter& last = _letters[line.To - 1];
            const Measure& measure = measures[last.Run];
            line.Width = lines.Pens[line.To - 1] + (_text.Runs[last.Run].Gap ? measure.Gap : last.Advance * measure.Size);
        }
        const std::uint16_t firstRun = line.From < count ? _letters[line.From].Run : emptyRun;
        line.Room = measures[firstRun].Room;
        line.Alignment = _text.Runs[firstRun].Look.Alignment.value_or(_style.Alignment);
        line.EndsParagraph = !isWrapped;

        if (!previous) line.Baseline = ascent;
        else line.Baseline = previousBaseline + (nextAdvance >= 0 ? nextAdvance : (top - previousBaseline + ascent) * _style.LineHeight);
        line.Top = line.Baseline - ascent;
        line.Bottom = line.Baseline + descent;
        top = line.Bottom;
        previousBaseline = line.Baseline;
        // The break itself may say how far the next line is.
        previous = &measures[isWrapped ? _letters[at - 1].Run : emptyRun];
        nextAdvance = previous->LineAdvance;

        lines.Size.X = std::max(lines.Size.X, line.Width);
        lines.All.push_back(line);
        if (at >= count) break;
        next = isWrapped ? at : at + 1;
    }
    lines.Size.Y = top;
    return lines;
}

float TextLayout::FindSize(Vector2 box, float smallest, float largest) const {
    const auto fits = [&](float size) {
        const Lines lines = Break(size, box.X);
        return !lines.SplitsWords && lines.Size.X <= box.X + Tolerance && lines.Size.Y <= box.Y + Tolerance;
    };
    if (largest <= smallest || !fits(smallest)) return smallest;
    if (fits(largest)) return largest;
    while (largest - smallest > 0.05f) {
        const float middle = (smallest + largest) / 2;
        (fits(middle) ? smallest : largest) = middle;
    }
    return smallest;
}

// --- showing ---

// The start of a line's baseline, from the box's lower left corner.
Vector2 TextLayout::StartOf(const Line& line, const Lines& lines, Vector2 box) const {
    const float room = std::min(line.Room, box.X) - line.Width;
    const float x = line.Alignment == TextAlignment::Center ? room / 2 : line.Alignment == TextAlignment::Right ? room : 0;
    const float free = box.Y - lines.Size.Y;
    const float below = _style.VerticalAlignment == VerticalTextAlignment::Top ? free : _style.VerticalAlignment == VerticalTextAlignment::Middle ? free / 2 : 0;
    return {x, below + lines.Size.Y - line.Baseline};
}

// How much wider each blank of a justified line is.
float TextLayout::BlankStretch(const Line& line) const {
    if (line.Alignment != TextAlignment::Justified || line.EndsParagraph) return 0;
    const auto blanks = std::count_if(_letters.begin() + line.From, _letters.begin() + line.To, [](const Letter& letter) { return letter.IsBlank; });
    return blanks > 0 ? std::max(line.Room - line.Width, 0.0f) / static_cast<float>(blanks) : 0;
}

void TextLayout::Draw(const Lines& lines, const View& view, TextMesh& mesh) const {
    mesh.Outlines.clear();
    mesh.Letters.clear();
    mesh.Pictures.clear();
    if (!_style.Font) return;
    const std::vector<Measure> measures = MeasureRuns(lines.FontSize, lines.RoomWidth);
    const Glyph& spot = GlyphPages::Spot();

    for (const Line& line : lines.All) {
        Vector2 start = StartOf(line, lines, view.Box);
        // Baselines stand on whole pixels, else small letters blur.
        start.Y = std::round(start.Y * view.PixelsPerUnit) / view.PixelsPerUnit;
        const float stretch = BlankStretch(line);
        std::array<int, 2> strokeOf{-1, -1};            // the quads that underline and strike out the last letter
        std::array<int, 2> strokeRun{-1, -1};
        for (std::uint32_t i = line.From; i < line.To; ++i) {
            const Letter& letter = _letters[i];
            const TextRun& run = _text.Runs[letter.Run];
            const TextLook& look = run.Look;
            const Measure& measure = measures[letter.Run];
            const Vector2 pen{start.X + lines.Pens[i], start.Y + measure.Rise};
            if (letter.IsBlank) start.X += stretch;
            const float alpha = look.Alpha * view.TextColor.A;
            if (alpha <= 0) {
                strokeOf = {-1, -1};
                continue;
            }
            const Color color = look.Color.value_or(view.TextColor).WithAlpha(alpha);

            if (run.Picture) {
                const float height = run.Picture->Scale() * measure.Size;
                const Font& font = look.Font ? *look.Font : *_style.Font;
                const float middle = font.Face().CapitalHeight() * font.Scale() * measure.Size / 2;
                const Color paint = run.PictureColor.value_or(Color::White);
                mesh.Pictures.push_back({{pen.X, pen.Y + middle - height / 2 + run.Picture->Rise() * height, letter.Advance * measure.Size, height},
                                         run.Picture->Sprite(), paint.WithAlpha(paint.A * alpha)});
            }

            const Piece& piece = _pieces[letter.Piece];
            const float size = measure.Size * piece.Scale;
            const int drawnSize = DrawnSize(size * view.PixelsPerUnit);
            const float scale = size / static_cast<float>(drawnSize);
            Color outline = look.Material ? look.Material->OutlineColor : view.OutlineColor;
            outline.A *= alpha;
            float x = pen.X;
            for (std::uint32_t g = letter.FirstGlyph; g < letter.FirstGlyph + letter.GlyphCount; ++g) {
                const ShapedGlyph& shaped = _glyphs[g];
                const Vector2 origin{x + shaped.X * size, pen.Y + shaped.Y * size};
                x += shaped.Advance * size;
                if (shaped.Index == NoGlyph) continue;
                GlyphKey key{piece.Face, shaped.Index, static_cast<std::uint16_t>(drawnSize), 0, piece.IsThickened, piece.IsSlanted};
                const auto draw = [&](std::vector<GlyphQuad>& quads, const Color& paint) {
                    const Glyph& glyph = GlyphPages::Find(key);
                    if (glyph.Page < 0) return;
                    const Rect& place = glyph.Place;
                    quads.push_back({{origin.X + place.X * scale, origin.Y + place.Y * scale, place.Width * scale, place.Height * scale}, glyph.Source, paint, glyph.Page});
                };
                draw(mesh.Letters, color);
                if (outline.A <= 0) continue;
                key.OutlineWidth = static_cast<std::uint16_t>(std::lround(piece.OutlineWidth * static_cast<float>(drawnSize) * 64));
                draw(mesh.Outlines, outline);
            }

            const float end = start.X + (i + 1 < line.To ? lines.Pens[i + 1] : line.Width);
            const bool isStroked[] = {look.IsUnderlined, look.IsStruck};
            const float heights[] = {-0.14f, 0.24f};
            for (int stroke = 0; stroke < 2; ++stroke) {
                if (!isStroked[stroke]) {
                    strokeOf[stroke] = -1;
                    continue;
                }
                if (strokeOf[stroke] >= 0 && strokeRun[stroke] == letter.Run) {
                    Rect& place = mesh.Letters[static_cast<std::size_t>(strokeOf[stroke])].Place;
                    place.Width = end - place.X;
                    continue;
                }
                const float thickness = std::max(measure.Size * 0.06f, 1 / view.PixelsPerUnit);
                strokeOf[stroke] = static_cast<int>(mesh.Letters.size());
                strokeRun[stroke] = letter.Run;
                mesh.Letters.push_back({{pen.X, pen.Y + heights[stroke] * measure.Size, end - pen.X, thickness}, spot.Source, color, spot.Page});
            }
        }
    }
}

const std::string* TextLayout::LinkAt(const Lines& lines, Vector2 box, Vector2 point) const {
    for (const Line& line : lines.All) {
        const Vector2 start = StartOf(line, lines, box);
        const float down = start.Y + line.Baseline - point.Y;
        if (down < line.Top || down >= line.Bottom) continue;
        const float stretch = BlankStretch(line);
        float x = start.X;
        for (std::uint32_t i = line.From; i < line.To; ++i) {
            const float begin = x + lines.Pens[i];
            if (_letters[i].IsBlank) x += stretch;
            const float end = x + (i + 1 < line.To ? lines.Pens[i + 1] : line.Width);
            if (point.X < begin || point.X >= end) continue;
            const int link = _text.Runs[_letters[i].Run].Look.Link;
            return link < 0 ? nullptr : &_text.Links[static_cast<std::size_t>(link)];
        }
    }
    return nullptr;
}

}
