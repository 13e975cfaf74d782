/*
 * Holds a text with its style and works out in stages what is drawn: letters from text and style,
 * lines from the letters and the box, a mesh from the lines, colour and scale. Each stage is made
 * when it is asked for and kept in Work, and a setter drops just the stages that its change
 * touches. Whatever reads lines calls LayOutNow first, which makes up for a changed box. Paint
 * turns the mesh into quads.
 */
#include "engine/text/Label.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/TextLayout.h"

REFLECT_ENUM(Engine::TextAlignment, Left, Center, Right, Justified)
REFLECT_ENUM(Engine::VerticalTextAlignment, Top, Middle, Bottom)
REFLECT_ENUM(Engine::FontStyle, Normal, Bold, Italic, Underline, Strikethrough, UpperCase)

REFLECT(Engine::TextStyle)
    FIELD(Font)
    FIELD(Size)
    FIELD(Style)
    FIELD(Alignment)
    FIELD(VerticalAlignment)
    FIELD(IsAutoSized)
    FIELD(MinSize)
    FIELD(MaxSize)
    FIELD(Wraps)
    FIELD(HasTags)
    FIELD(LineHeight)
    FIELD(CharacterSpacing)
    FIELD(OutlineColor)
END

namespace Engine {

struct Label::Work {
    std::unique_ptr<TextLayout> Letters;  // depends on the text and its style, not on sizes

    TextLayout::Lines Lines;
    Vector2 Box;
    bool HasLines = false;

    float PreferredFor = -1;  // the width that was asked last, and the answer
    Vector2 Preferred;

    TextMesh Mesh;
    Color MeshColor;
    float MeshScale = 0;
    // Generations count up from 0, so -1 matches none.
    int MeshGeneration = -1;
    bool HasMesh = false;

    void ForgetSizes() {
        HasLines = HasMesh = false;
        PreferredFor = -1;
    }
};

// Can give an auto-sized label its size in place of the search; without a value the label searches
// by itself.
std::optional<float> (*Label::SimulatedSize)(const Label&) = nullptr;

Label::Label() : _work(std::make_unique<Work>()) {}
// Stands here because the unique_ptr can delete Work only where its definition is known.
Label::~Label() = default;

// --- what can be set ---

void Label::SetText(std::string text) {
    // An equal text is dropped here, so setting it again costs no layout and sends no notice.
    if (text == _text) return;
    _text = std::move(text);
    LayOutAnew();
}

void Label::SetStyle(TextStyle style) {
    if (style == _style) return;
    _style = std::move(style);
    LayOutAnew();
}

// For fields that the letters depend on: any real change discards every stage.
template <class T>
void Label::Change(T TextStyle::* field, T value) {
    if (_style.*field == value) return;
    _style.*field = std::move(value);
    LayOutAnew();
}
void Label::SetFont(const Asset<Engine::Font>& font) { Change(&TextStyle::Font, font); }
void Label::SetFontStyle(FontStyle style) { Change(&TextStyle::Style, style); }
void Label::SetAlignment(TextAlignment alignment) { Change(&TextStyle::Alignment, alignment); }
void Label::SetVerticalAlignment(VerticalTextAlignment alignment) { Change(&TextStyle::VerticalAlignment, alignment); }

void Label::ForgetLayout() {
    _work->Letters = nullptr;
    _work->ForgetSizes();
}
void Label::LayOutAnew() {
    // Comes before the notice, so that code run by OnTextChanged already measures the new text.
    ForgetLayout();
    _hasChanged = true;
    OnTextChanged();
}

// Letters stay as they are: only lines are broken anew.
void Label::ChangeSize(float TextStyle::* field, float value) {
    if (_style.*field == value) return;
    _style.*field = value;
    BreakAnew();
}
void Label::BreakAnew() {
    // The preferred size goes too, since it is measured at the largest size, which these setters
    // can change.
    _work->ForgetSizes();
    _hasChanged = true;
    OnTextChanged();
}
void Label::SetFontSize(float size) { ChangeSize(&TextStyle::Size, size); }
void Label::SetMinFontSize(float size) { ChangeSize(&TextStyle::MinSize, size); }
void Label::SetMaxFontSize(float size) { ChangeSize(&TextStyle::MaxSize, size); }
void Label::SetAutoSized(bool isAutoSized) {
    if (_style.IsAutoSized == isAutoSized) return;
    _style.IsAutoSized = isAutoSized;
    BreakAnew();
}
void Label::SetOutlineColor(const Color& color) {
    if (_style.OutlineColor == color) return;
    _style.OutlineColor = color;
    // An outline's colour moves nothing, so lines and sizes stay and OnTextChanged isn't called.
    _work->HasMesh = false;
    _hasChanged = true;
}

void Label::SetShownLetters(int count) {
    if (_shownLetters == count) return;
    _shownLetters = count;
    // The count matters only when the mesh is drawn. Lines are broken for the whole text, so
    // letters don't jump while more of them are shown.
    _work->HasMesh = false;
    _hasChanged = true;
}

// --- what follows from it ---

const TextLayout& Label::Letters() const {
    if (!_work->Letters) {
        _work->Letters = std::make_unique<TextLayout>(_text, _style);
        // Whoever hears of a missing character may change this label.
        const auto missing = _work->Letters->MissingCharacters();
        const Ref<Label> self(const_cast<Label*>(this));
        for (const char32_t character : missing)
            Guard([&] { Fonts::CharacterMissing.Invoke(character, self); }, [] { return "a listener to missing characters"; });
        // A listener that changed the text or style has dropped the layout, so it is built again
        // from the new state, and characters missing there are announced in turn.
        if (!_work->Letters) return Letters();
    }
    return *_work->Letters;
}

void Label::LayOutNow() const {
    const Vector2 box = BoxSize();
    // Setters clear HasLines, but a new box is noticed only by this comparison.
    if (_work->HasLines && _work->Box == box && _work->Letters) return;
    const TextLayout& letters = Letters();
    if (_style.IsAutoSized) {
        const auto simulated = SimulatedSize ? SimulatedSize(*this) : std::nullopt;
        // Overwrites the size in the style, even from a const method: with auto-sizing on, a size
        // that was set lasts only until the next layout.
        _style.Size = simulated ? *simulated : letters.FindSize(box, _style.MinSize, LargestSize());
    }
    // A box without width counts as not laid out, so lines then have no limit.
    _work->Lines = letters.Break(FontSize(), box.X > 0 ? box.X : Unlimited);
    _work->Box = box;
    _work->HasLines = true;
    _work->HasMesh = false;
}

int Label::LetterCount() const { return Letters().LetterCount(); }

int Label::LineCount() const {
    LayOutNow();
    return static_cast<int>(_work->Lines.All.size());
}

Vector2 Label::PreferredSize(float width) const {
    // Only the last width is remembered: asking for 200 and 300 in turn breaks the lines each
    // time. The measure uses the largest size and leaves Lines alone, so it doesn't depend on the
    // box.
    if (_work->PreferredFor != width || !_work->Letters) {
        _work->Preferred = Letters().Break(LargestSize(), width).Size;
        _work->PreferredFor = width;
    }
    return _work->Preferred;
}

// Measures another text in this label's style and width. Nothing is kept, so each call pays for a
// whole layout.
float Label::PreferredHeight(std::string_view text) const { return TextLayout(text, _style).Break(LargestSize(), BoxSize().X).Size.Y; }

Rect Label::TextArea() const {
    LayOutNow();
    return Letters().AreaOf(_work->Lines, _work->Box);
}

std::optional<std::string> Label::LinkAt(Vector2 point) const {
    LayOutNow();
    const std::string* const link = Letters().LinkAt(_work->Lines, _work->Box, point);
    // Returns a copy, which stays good when the layout is dropped.
    return link ? std::optional(*link) : std::nullopt;
}

// The reference leads to the mesh inside Work, which a later call with another colour or scale
// rewrites in place.
const TextMesh& Label::Mesh(const Color& color, float pixelsPerUnit) const {
    LayOutNow();
    // Keeps a scale of zero or less from reaching Draw.
    pixelsPerUnit = std::max(pixelsPerUnit, 0.01f);
    Work& work = *_work;
    // The generation counts because quads name their pages by number, and GlyphPages::Clear makes
    // those numbers void.
    if (!work.HasMesh || work.MeshColor != color || work.MeshScale != pixelsPerUnit || work.MeshGeneration != GlyphPages::Generation()) {
        Letters().Draw(work.Lines, {work.Box, color, _style.OutlineColor, pixelsPerUnit, _shownLetters}, work.Mesh);
        work.MeshColor = color;
        work.MeshScale = pixelsPerUnit;
        work.MeshGeneration = GlyphPages::Generation();
        work.HasMesh = true;
    }
    return work.Mesh;
}

void Label::Paint(DrawList& list, Vector2 place, const Color& color, float pixelsPerUnit) const {
    // The mesh comes first: by the time TextureOf sends a page's rows below, the letters of this
    // label are already in it.
    const TextMesh& mesh = Mesh(color, pixelsPerUnit);
    const auto at = [&](const Rect& rect) { return Rect{rect.X + place.X, rect.Y + place.Y, rect.Width, rect.Height}; };
    // Outlines first, so that none lies on its neighbour's letter.
    for (const auto* quads : {&mesh.Outlines, &mesh.Letters})
        for (const GlyphQuad& quad : *quads) list.AddQuad(&GlyphPages::TextureOf(quad.Page), at(quad.Place), quad.Source, quad.Color);
    // Pictures are added last and so lie above the letters; one without a sprite is passed over.
    for (const InlinePicture& picture : mesh.Pictures)
        if (picture.Sprite) list.AddQuad(picture.Sprite->Texture().Get(), at(picture.Place), picture.Sprite->Source(), picture.Color);
}

}
