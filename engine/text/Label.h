#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/object/Vector.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class DrawList;
class Font;
class Sprite;
class TextLayout;

enum class TextAlignment { Left, Center, Right, Justified };
enum class VerticalTextAlignment { Top, Middle, Bottom };

// Flags: a text may be bold and upper case at once.
enum class FontStyle { Normal = 0, Bold = 1, Italic = 2, Underline = 4, Strikethrough = 8, UpperCase = 16 };
constexpr FontStyle operator|(FontStyle a, FontStyle b) { return static_cast<FontStyle>(static_cast<int>(a) | static_cast<int>(b)); }
constexpr bool Contains(FontStyle all, FontStyle one) { return (static_cast<int>(all) & static_cast<int>(one)) != 0; }

// How a text is set; designers write it as one record.
struct TextStyle {
    Asset<Engine::Font> Font;  // none: the game's default font
    float Size = 36;
    FontStyle Style = FontStyle::Normal;
    TextAlignment Alignment = TextAlignment::Left;
    VerticalTextAlignment VerticalAlignment = VerticalTextAlignment::Top;
    // The largest size between the two at which the text fits its box.
    bool IsAutoSized = false;
    float MinSize = 18, MaxSize = 72;
    bool Wraps = true;           // breaks lines at the box's width
    bool HasTags = true;         // understands rich text
    float LineHeight = 1;        // of the font's own
    float CharacterSpacing = 0;  // of the font size
    Color OutlineColor = Color::Clear;

    bool operator==(const TextStyle&) const = default;
};

// A letter, or a line below it: a piece of a glyph page (see GlyphPages.h), filled with a colour.
struct GlyphQuad {
    Rect Place, Source;
    Engine::Color Color;
    int Page;
};
// A picture in the line, such as a coin.
struct InlinePicture {
    Rect Place;
    Asset<Engine::Sprite> Sprite;
    Engine::Color Color;
};
// What to draw, in this order; places are in units of the label, from the lower left corner of its box.
struct TextMesh {
    std::vector<GlyphQuad> Outlines, Letters;
    std::vector<InlinePicture> Pictures;
};

// A text with its style, whoever shows it: derive a component from it and tell it the box. Works without a window and while the
// object is inactive. Everything is computed when it is asked for, and kept until something changes.
class Label {
public:
    Label();
    virtual ~Label();

    const std::string& Text() const { return _text; }
    void SetText(std::string text);

    const TextStyle& Style() const { return _style; }
    void SetStyle(TextStyle style);
    void SetFont(const Asset<Font>& font);
    // With automatic size the one that was chosen last: call LayOutNow first. It stays when automatic size is switched off.
    float FontSize() const { return _style.IsAutoSized ? _style.Size : std::max(_style.Size, SmallestSize()); }
    void SetFontSize(float size);
    bool IsAutoSized() const { return _style.IsAutoSized; }
    void SetAutoSized(bool isAutoSized);
    void SetMinFontSize(float size);
    float MaxFontSize() const { return _style.MaxSize; }
    void SetMaxFontSize(float size);
    void SetFontStyle(FontStyle style);
    void SetAlignment(TextAlignment alignment);
    void SetVerticalAlignment(VerticalTextAlignment alignment);
    Color OutlineColor() const { return _style.OutlineColor; }
    void SetOutlineColor(const Color& color);

    // Chooses the automatic size and breaks the lines, if anything changed.
    void LayOutNow() const;
    // The same though nothing changed: a font may have arrived since.
    void LayOutAnew();
    int LineCount() const;
    // The room that the text takes in lines of this width; without limit it only breaks where it says so. With automatic size it is
    // what the largest one takes.
    Vector2 PreferredSize(float width = Unlimited) const;
    // Where the lines are, counted from the box's lower left corner; long ones may leave the box.
    Rect TextArea() const;
    // Of another text in the same style, at the width of this label's box.
    float PreferredHeight(std::string_view text) const;

    // A text that appears letter by letter keeps its place from the first one on. Blanks and pictures count too.
    int LetterCount() const;
    int ShownLetters() const { return _shownLetters; }
    void SetShownLetters(int count);
    static constexpr int AllLetters = std::numeric_limits<int>::max();

    // The id of the link at a point, counted from the box's lower left corner; none beside all links.
    std::optional<std::string> LinkAt(Vector2 point) const;

    // Something about the text changed since the flag was last cleared. Clearing it hides nothing from whoever draws.
    bool HasChanged() const { return _hasChanged; }
    void SetHasChanged(bool hasChanged) { _hasChanged = hasChanged; }

    // Draws it with the box's lower left corner at a place, in a colour that tags may change. Letters are made for this many pixels
    // a unit: take the canvas's or camera's scale, not that of a passing movement.
    void Paint(DrawList& list, Vector2 place, const Color& color, float pixelsPerUnit) const;
    // The same for whoever draws by other means. Valid until the next call.
    const TextMesh& Mesh(const Color& color, float pixelsPerUnit) const;

    // What automatic size finds, for tests of what follows from it; a label that it has no answer for is measured. The engine's end clears
    // it.
    static std::optional<float> (*SimulatedSize)(const Label& label);

    static constexpr float Unlimited = 1e9f;

protected:
    // The size of the box that the text stands in. With a width of 0 the text starts, ends or has its middle there, in one line.
    virtual Vector2 BoxSize() const = 0;
    // Smaller letters can't be read where it stands. With automatic size they still shrink into their box.
    virtual float SmallestSize() const { return 0; }
    // The text wants another room than before: whoever depends on it is laid out again.
    virtual void OnTextChanged() {}
    // After fields were read from a file.
    void ForgetLayout();
    // After the smallest size changed.
    void BreakAnew();

private:
    template <class T>
    void Change(T TextStyle::* field, T value);
    void ChangeSize(float TextStyle::* field, float value);
    float LargestSize() const { return std::max(_style.IsAutoSized ? _style.MaxSize : _style.Size, SmallestSize()); }
    const TextLayout& Letters() const;

    std::string _text;
    mutable TextStyle _style;  // automatic size is written into it
    int _shownLetters = AllLetters;
    bool _hasChanged = true;

    struct Work;  // what was computed
    std::unique_ptr<Work> _work;

    REFLECTED
};

}
