/*
 * Turns a text with tags into plain letters and a list of runs, each of which says from which byte
 * on a look holds. Parse repairs the encoding and gives the source to a Parser, whose Read cuts it
 * into letters and tags. Apply changes the current look, with a Nested stack for what a closing
 * tag has to restore; Write and Insert append to the result with the look that holds at that
 * moment. A run therefore begins when something is written, not when a tag is met.
 */
#include "engine/text/RichText.h"

#include "engine/draw/Sprite.h"
#include "engine/text/Culture.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/text/TextMaterial.h"

#include <glib.h>

#include <charconv>

namespace Engine {

namespace {

// ASCII only: the bytes of longer UTF-8 letters stay as they are, and the system's locale has no
// say.
char Lower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter; }
bool IsSame(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}

// `<font="Light" material=Gold>`: the name with its own value, and further ones.
class Tag {
public:
    // Takes what stands between the angle brackets. Name and values are views into it, so a tag
    // must not outlive the source.
    explicit Tag(std::string_view text) {
        if (text.starts_with('/')) {
            IsClosing = true;
            text.remove_prefix(1);
        }
        // The short form <#FF8000> becomes a color tag whose value keeps its '#', as ColorOf
        // expects it.
        if (text.starts_with('#')) {
            Name = "color";
            _values.emplace_back("", text);
            return;
        }
        Name = text.substr(0, text.find_first_of("= "));
        std::string_view key;  // the first value belongs to the tag itself
        // Each round takes one value and then the key of the next. With font="Light" material=Gold
        // the first round stores "Light" under the empty key and leaves "=Gold" with the key
        // "material"; the second stores "Gold". A word without '=' ends the loop.
        for (text.remove_prefix(Name.size()); text.starts_with('=');) {
            text.remove_prefix(1);
            std::string_view value;
            if (text.starts_with('"')) {
                // Without a closing quotation mark the value reaches to the end of the tag.
                const auto end = std::min(text.find('"', 1), text.size());
                value = text.substr(1, end - 1);
                text.remove_prefix(std::min(end + 1, text.size()));
            } else {
                // Names of fonts have blanks and no quotation marks: the value ends where another one begins.
                const auto next = text.find('=');
                // In "Noto Sans material=Gold" the '=' is at 18 and the last blank before it at 9,
                // so the value is "Noto Sans". Without a further '=', or without a blank before
                // it, the value takes all that is left.
                const auto end = next == text.npos ? text.size() : std::min(text.rfind(' ', next), text.size());
                value = text.substr(0, end);
                text.remove_prefix(end);
            }
            _values.emplace_back(key, value);
            text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
            key = text.substr(0, text.find('='));
            text.remove_prefix(key.size());
        }
    }

    std::string_view Name;
    bool IsClosing = false;
    // The empty key asks for the tag's own value. A key that is missing gives an empty view, just
    // like an empty value; the first of equal keys counts.
    std::string_view Value(std::string_view key = "") const {
        for (const auto& [name, value] : _values)
            if (IsSame(name, key)) return value;
        return {};
    }
    std::optional<TextLength> Length() const {
        std::string_view text = Value();
        // from_chars takes a minus but no plus.
        if (text.starts_with('+')) text.remove_prefix(1);
        TextLength length;
        // For "1.5em" this stops after 1.5, since an 'e' without digits is no exponent, and leaves
        // "em" as the unit.
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), length.Value);
        if (error != std::errc()) return {};
        const std::string_view unit(end, text.data() + text.size());
        // A number alone or with "px" keeps the unit that TextLength starts with; an unknown unit
        // makes the whole length unreadable.
        if (unit == "%") length.Unit = TextLength::In::Percent;
        else if (IsSame(unit, "e") || IsSame(unit, "em")) length.Unit = TextLength::In::Em;
        else if (!unit.empty() && !IsSame(unit, "px")) return {};
        return length;
    }

private:
    std::vector<std::pair<std::string_view, std::string_view>> _values;
};

std::optional<int> Hex(std::string_view text) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    // The number has to reach the end of the text: "FF" gives 255, "FG" nothing.
    return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

std::optional<Color> ColorOf(std::string_view text) {
    static constexpr std::pair<std::string_view, Color> names[] = {
        {"white", {1, 1, 1}},
        {"black", {0, 0, 0}},
        {"red", {0.82f, 0.29f, 0.23f}},  // of bricks: the pure one can hardly be read on dark ground
        {"green", {0, 1, 0}},
        {"blue", {0, 0, 1}},
        {"yellow", {1, 0.92f, 0}},
        {"orange", {1, 0.5f, 0}},
        {"purple", {0.63f, 0.13f, 0.94f}},
        {"grey", {0.5f, 0.5f, 0.5f}},
        {"gray", {0.5f, 0.5f, 0.5f}},
    };
    for (const auto& [name, color] : names)
        if (IsSame(text, name)) return color;
    // A '#' with 6 digits, or with 8 when alpha is given. An empty text ends here too, so a tag
    // without a value has no color.
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    float parts[4] = {0, 0, 0, 1};
    // 7 / 2 is 3 parts and 9 / 2 is 4; with three parts alpha keeps its 1. "#FF8000" gives 1, 128
    // / 255 = 0.5 and 0.
    for (std::size_t i = 0; i < text.size() / 2; ++i) {
        const auto part = Hex(text.substr(1 + 2 * i, 2));
        if (!part) return {};
        parts[i] = static_cast<float>(*part) / 255;
    }
    return Color{parts[0], parts[1], parts[2], parts[3]};
}

// One property of the look, and what it was outside the tags that are open.
template <class T>
class Nested {
public:
    explicit Nested(T& value) : _value(value) {}
    void Open(T value) { _outer.push_back(std::exchange(_value, std::move(value))); }
    void Close() {
        // A closing tag with nothing open changes nothing, so it can't take away what the label's
        // own style has set.
        if (_outer.empty()) return;
        _value = std::move(_outer.back());
        _outer.pop_back();
    }

private:
    // Refers to a field of the parser, which therefore must not be copied or moved while it is in
    // use.
    T& _value;
    std::vector<T> _outer;
};

// Keeps one stack for each property instead of one for all tags, so tags may overlap: in
// <b>x<i>y</b>z</i> the z is still italic.
class Parser {
public:
    Parser(RichText& result, FontStyle style, const Culture& culture) : _result(result), _culture(culture) {
        // Set directly, not opened: in a bold label <b>x</b> returns to bold, and a lone </b>
        // leaves it bold.
        _look.IsBold = Contains(style, FontStyle::Bold);
        _look.IsItalic = Contains(style, FontStyle::Italic);
        _look.IsUnderlined = Contains(style, FontStyle::Underline);
        _look.IsStruck = Contains(style, FontStyle::Strikethrough);
        _isUpperCase = Contains(style, FontStyle::UpperCase);
        // There is a run from the start, so Runs.back() is valid everywhere below, and an empty
        // text has one run as well.
        _result.Runs.push_back({0, _look, {}, {}, {}});
    }

    void Read(std::string_view source) {
        while (!source.empty()) {
            const auto begin = std::min(source.find('<'), source.size());
            Write(source.substr(0, begin));
            source.remove_prefix(begin);
            if (source.empty()) return;
            // A tag ends in its own line and before the next '<'. In "a < b <i>c" the first '<'
            // meets another one, so it is written as a letter, and reading goes on right behind
            // it. Quotation marks don't protect a '>'.
            const auto end = source.find_first_of("<>\n", 1);
            if (end == source.npos || source[end] != '>') {
                Write(source.substr(0, 1));
                source.remove_prefix(1);
                continue;
            }
            const std::string_view text = source.substr(0, end + 1);
            source.remove_prefix(text.size());
            // Looked at before the other tags, because what follows must not be searched for tags
            // at all.
            if (IsSame(text, "<noparse>")) source = WriteVerbatim(source);
            else if (!Apply(Tag(text.substr(1, text.size() - 2)))) Write(text);
        }
    }

    void Write(std::string_view text) {
        if (text.empty()) return;
        // The culture decides which capital a letter gets, and the result may have another length
        // than the source. Runs count the bytes of the result, so this comes before the letters
        // are appended.
        const std::string upper = _isUpperCase ? _culture.ToUpper(text) : std::string();
        BeginRun();
        for (const char letter : _isUpperCase ? std::string_view(upper) : text) {
            // A tab becomes a blank and other control characters vanish, so "\r\n" leaves just
            // "\n". Without the cast the bytes of longer UTF-8 letters would be negative where
            // char is signed, and vanish too.
            if (letter == '\t') _result.Text += ' ';
            else if (static_cast<unsigned char>(letter) >= ' ' || letter == '\n') _result.Text += letter;
        }
    }

private:
    std::string_view WriteVerbatim(std::string_view source) {
        constexpr std::string_view closing = "</noparse>";
        const auto end =
            std::search(source.begin(), source.end(), closing.begin(), closing.end(), [](char a, char b) { return Lower(a) == b; });
        // Without a closing tag the rest of the source is verbatim; the minimum below then returns
        // an empty remainder instead of starting beyond the end.
        const auto length = static_cast<std::size_t>(end - source.begin());
        Write(source.substr(0, length));
        return source.substr(std::min(length + closing.size(), source.size()));
    }

    // The run that the next letters belong to.
    TextRun& BeginRun() {
        TextRun& last = _result.Runs.back();
        return !last.IsInserted() && last.Look == _look ? last : AddRun();
    }
    TextRun& AddRun() {
        // A run that got no letters is replaced, so no two begin at the same place: "<b>Hi" drops
        // the first run at 0 for a bold one at 0. Callers add the run before its letters, as From
        // is the length of the text so far.
        if (_result.Runs.back().From == _result.Text.size()) _result.Runs.pop_back();
        return _result.Runs.emplace_back(TextRun{_result.Text.size(), _look, {}, {}, {}});
    }
    // The stand-in is a letter of the private area: it sticks to words as a letter does.
    TextRun& Insert() {
        // The reference is valid until the next run is added, so callers fill in the gap or
        // picture at once.
        TextRun& run = AddRun();
        _result.Text += "\uE000";
        return run;
    }

    // A closing tag needs no value. An opening one whose value can't be read leaves the stack
    // alone and gives false, which makes Read show the tag.
    template <class T>
    static bool Set(const Tag& tag, Nested<T>& property, std::optional<T> value) {
        if (tag.IsClosing) property.Close();
        else if (value) property.Open(std::move(*value));
        else return false;
        return true;
    }
    static bool Switch(const Tag& tag, Nested<bool>& property) { return Set(tag, property, std::optional(true)); }

    // False for a tag that means nothing: it is shown, so that the mistake is seen.
    bool Apply(const Tag& tag) {
        const auto is = [&](std::string_view name) { return IsSame(tag.Name, name); };
        if (is("color")) return SetColor(tag);
        if (is("alpha")) return SetAlpha(tag);
        if (is("b")) return Switch(tag, _bold);
        if (is("i")) return Switch(tag, _italic);
        if (is("u")) return Switch(tag, _underlined);
        if (is("s")) return Switch(tag, _struck);
        if (is("uppercase")) return Switch(tag, _upperCase);
        if (is("nobr")) return Switch(tag, _whole);
        if (is("size")) return Set(tag, _size, tag.Length());
        if (is("voffset")) return Set(tag, _rise, tag.Length());
        if (is("cspace")) return Set(tag, _spacing, tag.Length());
        if (is("indent")) return Set(tag, _indent, tag.Length());
        if (is("margin-right")) return Set(tag, _rightMargin, tag.Length());
        if (is("line-height")) {
            const auto length = tag.Length();
            // The outer optional says whether the tag could be read, the inner one is the value of
            // the look, where none means that no tag has set a line height.
            return Set(tag, _lineHeight, length ? std::make_optional(length) : std::nullopt);
        }
        if (is("align")) return SetAlignment(tag);
        if (is("link")) return SetLink(tag);
        if (is("font")) return SetFont(tag);
        if (is("space") && !tag.IsClosing) {
            // Nothing is inserted unless the length can be read. A closing space or sprite tag
            // matches no case and is shown.
            const auto length = tag.Length();
            if (length) Insert().Gap = length;
            return length.has_value();
        }
        if (is("sprite") && !tag.IsClosing) return InsertPicture(tag);
        // A closing noparse without its opening one is swallowed; a regular one never gets here,
        // as WriteVerbatim takes it.
        return is("noparse") && tag.IsClosing;
    }

    bool SetColor(const Tag& tag) {
        if (tag.IsClosing) {
            // Both stacks are opened and closed together, so that they stay in step.
            _color.Close();
            _alpha.Close();
            return true;
        }
        const auto color = ColorOf(tag.Value());
        if (!color) return false;
        // Alpha is kept apart from the color, so that an alpha tag can change it alone: #FF000080
        // becomes opaque red and an alpha of 128 / 255. A color without alpha starts at 1,
        // whatever an earlier alpha tag has set.
        _color.Open(color->WithAlpha(1));
        _alpha.Open(color->A);
        return true;
    }
    // Changes the color that holds now, so it ends with that one.
    bool SetAlpha(const Tag& tag) {
        const std::string_view value = tag.Value();
        // Two digits behind a '#', so "#80" gives 128 / 255, about 0.5. The closing tag sets full
        // alpha and not the value before, since nothing was put on a stack.
        const auto alpha = tag.IsClosing ? std::optional(255) : value.size() == 3 && value[0] == '#' ? Hex(value.substr(1)) : std::nullopt;
        if (alpha) _look.Alpha = static_cast<float>(*alpha) / 255;
        return alpha.has_value();
    }
    bool SetAlignment(const Tag& tag) {
        static constexpr std::pair<std::string_view, TextAlignment> names[] = {{"left", TextAlignment::Left},
            {"center", TextAlignment::Center}, {"right", TextAlignment::Right}, {"justified", TextAlignment::Justified}};
        // Stays empty for an unknown name, which Set tells apart from an alignment that is known.
        std::optional<std::optional<TextAlignment>> wanted;
        for (const auto& [name, alignment] : names)
            if (IsSame(tag.Value(), name)) wanted = alignment;
        return Set(tag, _alignment, wanted);
    }
    bool SetLink(const Tag& tag) {
        if (tag.IsClosing) _link.Close();
        else {
            // The number is taken before the id is appended, so it is the id's index: 0 for the
            // first link. Two links with the same id still get different numbers.
            _link.Open(static_cast<int>(_result.Links.size()));
            _result.Links.emplace_back(tag.Value());
        }
        return true;
    }
    bool SetFont(const Tag& tag) {
        if (tag.IsClosing) {
            _font.Close();
            _material.Close();
            return true;
        }
        Asset<Font> font = Fonts::Find(std::string(tag.Value()));
        if (!font) return false;
        _font.Open(std::move(font));
        const std::string_view material = tag.Value("material");
        // Opened even without a material, to keep step with the font's stack; the new font then
        // doesn't take over the material of the outer one.
        _material.Open(material.empty() ? Asset<TextMaterial>() : Fonts::FindMaterial(std::string(material)));
        return true;
    }
    bool InsertPicture(const Tag& tag) {
        Asset<Sprite> picture = Fonts::FindPicture(std::string(tag.Value()));
        if (!picture) return false;
        TextRun& run = Insert();
        run.Picture = std::move(picture);
        // None if the tag names no color or one that can't be read; the tag is accepted all the
        // same.
        run.PictureColor = ColorOf(tag.Value("color"));
        return true;
    }

    RichText& _result;
    const Culture& _culture;
    // This and _isUpperCase have to be declared before the stacks below, which refer to them.
    TextLook _look;
    bool _isUpperCase = false;
    Nested<bool> _bold{_look.IsBold}, _italic{_look.IsItalic}, _underlined{_look.IsUnderlined}, _struck{_look.IsStruck},
        _whole{_look.StaysWhole}, _upperCase{_isUpperCase};
    Nested<std::optional<Color>> _color{_look.Color};
    Nested<float> _alpha{_look.Alpha};
    Nested<TextLength> _size{_look.Size}, _rise{_look.Rise}, _spacing{_look.Spacing}, _indent{_look.Indent},
        _rightMargin{_look.RightMargin};
    Nested<std::optional<TextLength>> _lineHeight{_look.LineHeight};
    Nested<std::optional<TextAlignment>> _alignment{_look.Alignment};
    Nested<int> _link{_look.Link};
    Nested<Asset<Font>> _font{_look.Font};
    Nested<Asset<TextMaterial>> _material{_look.Material};
};

}

// Color, alpha, material, link and the lines under or through the text don't count, and neither do
// the properties of whole lines, such as alignment and indent.
bool TextLook::HasSameShape(const TextLook& other) const {
    return Font == other.Font && Size == other.Size && Rise == other.Rise && Spacing == other.Spacing && IsBold == other.IsBold &&
        IsItalic == other.IsItalic;
}

RichText RichText::Parse(std::string_view source, FontStyle style, bool hasTags, const Culture& culture) {
    RichText result;
    Parser parser(result, style, culture);
    // Has to live as long as the parser reads, because source may become a view of it.
    std::string repaired;
    if (!g_utf8_validate(source.data(), static_cast<gssize>(source.size()), nullptr)) {
        // From another player, or cut in the middle of a letter.
        char* const valid = g_utf8_make_valid(source.data(), static_cast<gssize>(source.size()));
        // Copied before the memory from GLib is freed. Invalid bytes have become the replacement
        // character U+FFFD; a valid source is read in place without a copy.
        source = repaired = valid;
        g_free(valid);
    }
    if (hasTags) parser.Read(source);
    else parser.Write(source);
    return result;
}

}
