/*
 * Checks how a label measures, breaks, sizes, places and paints its text. PlainLabel supplies the
 * box a label lays itself out in, and WidthOf measures words, so boxes can be cut to fit a text
 * without knowing the font. One group of tests reads sizes, line counts, links and the quads from
 * Mesh; DrawnLabelTests renders frames offscreen and counts pixels. Y runs upward within a box, so
 * the first line of a text aligned to the top lies at high Y.
 */
#include "engine/text/Label.h"

#include "engine/draw/Drawing.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/TextRenderer.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

// A label whose box is a plain field, by default without limits, so that PreferredSize measures
// the text unwrapped. Assigning Box tells the label nothing, which is why tests call LayOutNow
// after it.
class PlainLabel : public Label {
public:
    explicit PlainLabel(std::string text = {}, Vector2 box = {Unlimited, Unlimited}) : Box(box) { SetText(std::move(text)); }
    Vector2 Box;
    int ChangeCount = 0;

protected:
    Vector2 BoxSize() const override { return Box; }
    void OnTextChanged() override { ++ChangeCount; }
};

float WidthOf(std::string_view text) {
    PlainLabel label{std::string(text)};
    return label.PreferredSize().X;
}

}

class LabelTests : public GameTest {};

TEST_F(LabelTests, RoomGrowsWithTextAndSize) {
    PlainLabel label("Lodestar");
    const Vector2 small = label.PreferredSize();
    EXPECT_GT(small.X, 36 * 2);
    EXPECT_GT(small.Y, 36);
    label.SetFontSize(72);
    EXPECT_NEAR(label.PreferredSize().X, small.X * 2, 0.01f);
    label.SetText("Lodestar\nLodestar");
    EXPECT_NEAR(label.PreferredSize().Y, small.Y * 4, 0.01f);
    EXPECT_NEAR(label.PreferredSize().X, small.X * 2, 0.01f);
    EXPECT_EQ(PlainLabel().PreferredSize().X, 0);
    EXPECT_NEAR(PlainLabel().PreferredSize().Y, small.Y, 0.01f);  // an empty field is as high as a full one
}

TEST_F(LabelTests, InvisibleLettersKeepTheirRoom) {
    // A text that appears letter by letter must not move, even where letters stand closer together than usual.
    const float whole = WidthOf("AVATAR Waffel");
    // The tag splits the text into two runs inside a pair such as A and V. The comparison is
    // exact, so the closer spacing has to hold across the border between runs.
    for (const char* text : {"A<#00000000>VATAR Waffel", "AVATAR<#00000000> Waffel", "AVATAR Waf<#00000000>fel"})
        EXPECT_EQ(WidthOf(text), whole) << text;
    PlainLabel label("A<#00000000>B");
    EXPECT_EQ(label.Mesh(Color::White, 1).Letters.size(), 1u);
}

TEST_F(LabelTests, BreaksLinesBetweenWords) {
    const float width = WidthOf("seven brave");
    // The box is exactly as wide as the first two words, so a line may fill it to the edge. Spaces
    // at a line's end don't push it over, an empty line counts, and a single word wider than the
    // box is torn, unless nobr keeps it whole and lets it stick out.
    const std::pair<const char*, int> cases[] = {
        {"seven brave", 1},
        {"seven brave wolves", 2},
        {"seven brave \n wolves", 2},
        {"seven\n\nbrave", 3},
        {"seven brave   ", 1},
        {"Sevenbravewolvesran", 2},
        {"seven <nobr>brave wolves</nobr>", 2},
        {"<nobr>Sevenbravewolvesran</nobr>", 1},
    };
    for (const auto& [text, lines] : cases) EXPECT_EQ(PlainLabel(text, {width, 500}).LineCount(), lines) << text;
    TextStyle style;
    style.Wraps = false;
    PlainLabel single("seven brave wolves ran", {width, 500});
    single.SetStyle(style);
    EXPECT_EQ(single.LineCount(), 1);
}

TEST_F(LabelTests, NoLineHoldsOnlyTheEndOfAWord) {
    // The box ends inside the last word, after 見つ. The break has to go back to the full stop:
    // 扉が開く。 stays above and the clause of seven characters moves down whole, which makes it the
    // widest line.
    const float width = WidthOf("扉が開く。長く見つ") + 1;
    const float clause = WidthOf("長く見つめる。");
    const PlainLabel label("扉が開く。長く見つめる。", {width, 500});
    EXPECT_EQ(label.LineCount(), 2);
    EXPECT_NEAR(label.TextArea().Width, clause, 0.01f);
}

TEST_F(LabelTests, MarginsAndIndentsNarrowTheLines) {
    const char* text = "seven brave wolves ran over the hills";
    const float width = WidthOf(text);
    EXPECT_EQ(PlainLabel(text, {width, 500}).LineCount(), 1);
    // A margin of 45% leaves 55% of the width, and two such lines hold the text. The indent below
    // leaves halves, but words don't divide evenly, so that takes three lines.
    EXPECT_EQ(PlainLabel(std::string("<margin-right=45%>") + text, {width, 500}).LineCount(), 2);
    PlainLabel indented(std::string("- <indent=50%>") + text, {width, 500});
    EXPECT_EQ(indented.LineCount(), 3);
    float leftmost = width;
    // The dash stands at the left edge, before the indent; skipping quads up to 20 keeps it from
    // being taken for the start of the indented text.
    for (const GlyphQuad& quad : indented.Mesh(Color::White, 1).Letters)
        if (quad.Place.X > 20) leftmost = std::min(leftmost, quad.Place.X);
    EXPECT_NEAR(leftmost, width / 2, 4);
}

TEST_F(LabelTests, TagsSayHowFarLinesStandApart) {
    const float line = PlainLabel("a").PreferredSize().Y;
    // Heights add up line by line. In the second case the break after "a" counts double: 2 + 1 + 1
    // = 4 lines. In the third it is 1 + 0.5 + 1 = 2.5. Raising a letter by voffset doesn't make
    // its line higher.
    const std::pair<const char*, float> cases[] = {
        {"a\nb", 2 * line},
        {"a<line-height=200%>\n</line-height>b\nc", 4 * line},
        {"a<size=50%>\n\n</size>b", 2.5f * line},  // the line between the two is a small one
        {"a<voffset=1em>b</voffset>", line},
    };
    for (const auto& [text, height] : cases) EXPECT_NEAR(PlainLabel(text).PreferredSize().Y, height, 0.1f) << text;
    // Parts of a width that isn't known yet are nothing.
    EXPECT_NEAR(PlainLabel("<indent=4%>abc").PreferredSize().X, WidthOf("abc"), 0.1f);
}

TEST_F(LabelTests, ChoosesTheLargestSizeThatFits) {
    PlainLabel label("Continue", {200, 60});
    label.SetMinFontSize(10);
    label.SetMaxFontSize(100);
    label.SetAutoSized(true);
    label.LayOutNow();
    const float size = label.FontSize();
    EXPECT_GT(size, 30);
    // Switching the search off keeps the size it found. PreferredSize then shows that this size
    // fits within 0.1 and that 0.2 more is too large in at least one direction.
    label.SetAutoSized(false);
    EXPECT_EQ(label.FontSize(), size);
    EXPECT_LE(label.PreferredSize().X, 200.1f);
    EXPECT_LE(label.PreferredSize().Y, 60.1f);
    label.SetFontSize(size + 0.2f);
    const Vector2 larger = label.PreferredSize();
    EXPECT_TRUE(larger.X > 200 || larger.Y > 60);

    label.SetAutoSized(true);
    label.Box = {2000, 600};
    label.LayOutNow();
    EXPECT_EQ(label.FontSize(), 100);
    // "Continue" doesn't fit here even at size 10, and the lower limit wins over the box.
    label.Box = {5, 5};
    label.LayOutNow();
    EXPECT_EQ(label.FontSize(), 10);
    // Words are not torn to make them fit.
    label.Box = {100, 500};
    label.LayOutNow();
    EXPECT_EQ(label.LineCount(), 1);

    // The hook may answer with a size that replaces the search; nullopt leaves the search in
    // charge. "Other" gets the second answer, "Continue" the first.
    Label::SimulatedSize = [](const Label& each) { return each.Text() == "Continue" ? std::optional(28.0f) : std::nullopt; };
    label.SetText("Other");
    label.LayOutNow();
    EXPECT_NE(label.FontSize(), 28);
    label.SetText("Continue");
    label.LayOutNow();
    EXPECT_EQ(label.FontSize(), 28);
}

TEST_F(LabelTests, FindsLinksAtPoints) {
    PlainLabel label("<b><link=\"u1\">Anna</link></b>: hello\n<link=\"u2\">Bert</link>", {600, 200});
    // The two lines are equally high, so half the height is one line. The points below are the
    // middles of the first, second and an imagined third line, counted down from the upper edge at
    // 200.
    const float width = WidthOf("<b>Anna</b>"), line = label.PreferredSize().Y / 2;
    EXPECT_EQ(label.LinkAt({width / 2, 200 - line / 2}), "u1");
    EXPECT_EQ(label.LinkAt({width + 20, 200 - line / 2}), std::nullopt);
    EXPECT_EQ(label.LinkAt({10, 200 - line * 1.5f}), "u2");
    EXPECT_EQ(label.LinkAt({10, 200 - line * 2.5f}), std::nullopt);
    EXPECT_EQ(label.LinkAt({-5, 200 - line / 2}), std::nullopt);
}

TEST_F(LabelTests, PlacesTextsInTheirBox) {
    const auto bounds = [](TextAlignment horizontal, VerticalTextAlignment vertical) {
        PlainLabel label("HOH", {400, 200});
        label.SetAlignment(horizontal);
        label.SetVerticalAlignment(vertical);
        // Starts empty and grows around the quads, so the result is the extent of the drawn
        // letters and not of their line.
        Rect all;
        for (const GlyphQuad& quad : label.Mesh(Color::White, 1).Letters) all = all.Around(quad.Place);
        return all;
    };
    const Rect upperLeft = bounds(TextAlignment::Left, VerticalTextAlignment::Top);
    EXPECT_LT(upperLeft.X, 4);
    EXPECT_GT(upperLeft.Y, 150);
    // Capital letters stand in the middle to the eye, whatever room the font keeps for accents.
    const Rect middle = bounds(TextAlignment::Center, VerticalTextAlignment::Middle);
    EXPECT_NEAR(middle.Center().X, 200, 1);
    EXPECT_NEAR(middle.Center().Y, 100, 1);
    const Rect lowerRight = bounds(TextAlignment::Right, VerticalTextAlignment::Bottom);
    EXPECT_GT(lowerRight.Right(), 396);
    EXPECT_LT(lowerRight.Y, 30);
}

TEST_F(LabelTests, PicturesAreAsHighAsLetters) {
    const auto coin = std::make_shared<Sprite>(Asset<Texture>(std::make_shared<Texture>(20, 10, TextureKind::Color)), Rect{0, 0, 20, 10});
    coin->SetIdentity("typography/Sprite/Coin");
    // The sprite has to be in the store before the label reads the tag, since a tag that names an
    // unknown picture is shown as text. The tag uses the last part of the identity.
    AssetStore::Add(coin);
    PlainLabel label("H<size=200%><sprite=\"Coin\" index=0></size>", {500, 100});
    // 200% of 36 makes the picture 72 high. Its 20 by 10 pixels keep their proportions, so it
    // takes 2 * 72 = 144 of the width.
    EXPECT_NEAR(label.PreferredSize().X, WidthOf("H") + 2 * 72, 0.1f);
    const TextMesh& mesh = label.Mesh(Color::White.WithAlpha(0.5f), 1);
    ASSERT_EQ(mesh.Pictures.size(), 1u);
    EXPECT_EQ(mesh.Pictures[0].Place.Height, 72);
    EXPECT_EQ(mesh.Pictures[0].Color.A, 0.5f);
}

TEST_F(LabelTests, SmileysAreOnePictureEach) {
    // With what follows a sign, tints of skin, several joined to one, flags, and signs that are letters as long as nothing follows them.
    const struct {
        const char* Text;
        // Quads are counted, not code points: U+1F937 with the four that follow it is five code
        // points and one picture.
        std::size_t Pictures, Letters;
    } cases[] = {{"\U0001F602", 1, 0}, {"a\U0001F970\U0001F97Ab", 2, 2}, {"\u2764\uFE0F", 1, 0}, {"\u2764", 0, 1},
        {"\U0001F44D\U0001F3FD", 1, 0}, {"\u261D\U0001F3FB", 1, 0}, {"\U0001F937\U0001F3FC\u200D\u2642\uFE0F", 1, 0},
        {"\u2764\uFE0F\u200D\U0001F525", 1, 0}, {"\U0001F1E9\U0001F1EA", 1, 0}, {"1\uFE0F\u20E3", 1, 0}, {"1", 0, 1}};
    for (const auto& [text, pictures, letters] : cases) {
        PlainLabel label(text);
        const TextMesh& mesh = label.Mesh(Color::Black.WithAlpha(0.5f), 1);
        EXPECT_EQ(mesh.Letters.size(), letters) << text;
        ASSERT_EQ(mesh.Pictures.size(), pictures) << text;
        for (const InlinePicture& picture : mesh.Pictures) {
            EXPECT_EQ(picture.Color, Color::White.WithAlpha(0.5f)) << "it has colours of its own";
            EXPECT_NEAR(picture.Place.Height, label.FontSize(), label.FontSize() / 4) << text;
        }
    }
}

TEST_F(LabelTests, HebrewAndArabicAreReadFromTheRight) {
    // The places of words, each in a link of its own, from left to right.
    const auto order = [](const char* text, float width) {
        PlainLabel label(text, {width, 500});
        std::string seen;
        const Rect area = label.TextArea();
        const float height = area.Height / static_cast<float>(label.LineCount());
        // Goes down through the middles of the lines and along each from left to right in steps of
        // one. An id is added when it differs from the last one seen; the slash after a line lets
        // a link that goes on below count again.
        for (float y = area.Top() - height / 2; y > area.Y; y -= height, seen += '/')
            for (float x = 0; x < width; ++x)
                if (const auto link = label.LinkAt({x, y}); link && !seen.ends_with(*link)) seen += *link;
        return seen;
    };
    const char* const hebrew = "<link=\"a\">שלום</link> <link=\"b\">עולם</link> <link=\"c\">123</link> <link=\"d\">טוב</link>";
    // The first word stands at the right end, so scanning from the left meets d, c, b, a. The
    // number takes its turn like a word.
    EXPECT_EQ(order(hebrew, 800), "dcba/");
    EXPECT_EQ(order(hebrew, 170), "ba/dc/") << "the first words stand on the first line";
    // This text begins with Latin letters and runs from the left. The two Arabic words between
    // them swap places, hence a, c, b, d.
    EXPECT_EQ(order("<link=\"a\">Ann</link> <link=\"b\">مرحبا</link> <link=\"c\">بالعالم</link> <link=\"d\">too</link>", 800), "acbd/");
}

TEST_F(LabelTests, MissingCharactersAreAnnouncedAndFound) {
    struct Listener : SharedObject {
        std::vector<char32_t> Characters;
        void OnMissing(char32_t character, Ref<Label>) { Characters.push_back(character); }
    };
    const auto listener = MakeShared<Listener>();
    Fonts::CharacterMissing.Add(Bind<&Listener::OnMissing>(listener.Get()));
    PlainLabel label("A\u4E00B\u4E00\u3041 \u00E9");
    label.LayOutNow();
    // U+4E00 occurs twice and is announced once; é is in the font and isn't announced.
    EXPECT_EQ(listener->Characters, (std::vector<char32_t>{0x4E00, 0x3041}));
    EXPECT_EQ(label.Mesh(Color::White, 1).Letters.size(), 6u);  // boxes in their place

    const float missing = label.PreferredSize().X;
    // A reference, so the changes reach the list that the fonts use. The null entry must be passed
    // over on the way to the font behind it.
    auto& fallbacks = Fonts::Fallbacks();
    fallbacks->push_back(nullptr);
    fallbacks->push_back(Fonts::Find("NotoSerifJP-Regular SDF"));
    label.LayOutAnew();
    EXPECT_NE(label.PreferredSize().X, missing);
    EXPECT_EQ(listener->Characters.size(), 2u);

    fallbacks.reset();
    PlainLabel other("\u4E01");
    other.LayOutNow();
    EXPECT_EQ(listener->Characters.back(), U'\u4E01');
}

TEST_F(LabelTests, ComputesOnlyWhatChanged) {
    PlainLabel label("Hello", {300, 100});
    EXPECT_TRUE(label.HasChanged());
    label.SetHasChanged(false);
    const int changes = label.ChangeCount;
    label.SetText("Hello");
    label.SetFontSize(label.FontSize());
    EXPECT_FALSE(label.HasChanged());
    EXPECT_EQ(label.ChangeCount, changes);
    label.SetText("World");
    EXPECT_TRUE(label.HasChanged());
    label.SetHasChanged(false);
    EXPECT_EQ(label.Mesh(Color::White, 1).Letters.size(), 5u);
    // Mesh gets the same arguments as before, so a mesh kept from the last call mustn't be
    // returned once the outline has changed.
    label.SetOutlineColor(Color::Black);
    EXPECT_EQ(label.Mesh(Color::White, 1).Outlines.size(), 5u);
}

TEST_F(LabelTests, LettersAreDrawnOnce) {
    PlainLabel label("aaa<b>a</b>");
    const auto quads = label.Mesh(Color::White, 1).Letters;
    ASSERT_EQ(quads.size(), 4u);
    EXPECT_EQ(quads[0].Source, quads[2].Source);
    EXPECT_NE(quads[0].Source, quads[3].Source);
    // Its pixels are there: an "a" covers some of its quad and not all.
    const std::vector<std::uint8_t>& pixels = GlyphPages::TextureOf(quads[0].Page).Texels().Pixels;
    int covered = 0, all = 0;
    // Source is in fractions of the page and becomes pixels when multiplied by Size. The page has
    // one byte for each pixel, row after row.
    const Rect& area = quads[0].Source;
    for (int y = static_cast<int>(area.Y * GlyphPages::Size); y < static_cast<int>(area.Top() * GlyphPages::Size); ++y)
        for (int x = static_cast<int>(area.X * GlyphPages::Size); x < static_cast<int>(area.Right() * GlyphPages::Size); ++x, ++all)
            covered += pixels[static_cast<std::size_t>(y * GlyphPages::Size + x)] > 127;
    EXPECT_GT(covered, all / 8);
    EXPECT_LT(covered, all * 3 / 4);
}

namespace {

class DrawnLabelTests : public GameTest {
protected:
    DrawnLabelTests() : GameTest(Display::Offscreen) {}
};

PlainLabel* drawn = nullptr;

}

TEST_F(DrawnLabelTests, LettersReachTheScreen) {
    PlainLabel label("HHHH<color=#FF0000>HHHH</color>", {400, 60});
    drawn = &label;
    // The lambda captures nothing and finds the label through the pointer while a frame is
    // painted, so the pointer has to be set before Frames runs.
    Drawing::AddPainter([](DrawList& list) { drawn->Paint(list, {100, 200}, Color::White, 1); });
    int white = 0, red = 0, outside = 0;
    // The second round has a letter that the first had not, on a page that is on the card already.
    for (const char* text : {"HHHH<color=#FF0000>HHHH</color>", "NNNN<color=#FF0000>NNNN</color>"}) {
        label.SetText(text);
        Frames(1);
        const Picture picture = Screen::Read();
        white = red = outside = 0;
        for (int y = 0; y < picture.Height; ++y)
            for (int x = 0; x < picture.Width; ++x) {
                const std::uint8_t* texel = picture.At(x, y);
                // Both colours are strong in red, so this drops the background and soft edges;
                // green then tells white from red.
                if (texel[0] < 170) continue;
                if (!Rect{100, 200, 400, 60}.Contains({static_cast<float>(x), static_cast<float>(y)})) ++outside;
                else ++(texel[1] > 170 ? white : red);
            }
        EXPECT_GT(white, 300) << text;
        EXPECT_NEAR(red, white, white / 4) << text;
        EXPECT_EQ(outside, 0) << text;
    }
}

TEST_F(DrawnLabelTests, TextsStandInTheWorld) {
    OpenScene(R"(
objects:
  Eye:
    tag: MainCamera
    Camera: {_orthographicSize: 1}
  Sign:
    scale: 2
    TextRenderer:
      _text: HOH
      _color: 1 0 0 1
      _style: {Size: 30, Alignment: Center, VerticalAlignment: Middle}
)");
    Frames(2);
    const auto text = FindFirst<TextRenderer>();
    const Rect bounds = text->Bounds();
    EXPECT_NEAR(bounds.Center().X, 0, 0.01f);
    EXPECT_GT(bounds.Height, 0.6f);
    EXPECT_LT(bounds.Height, 1);
    const Picture picture = Screen::Read();
    Rect red;
    for (int y = 0; y < picture.Height; ++y)
        for (int x = 0; x < picture.Width; ++x)
            if (picture.At(x, y)[0] > 128) red = red.Around({static_cast<float>(x), static_cast<float>(y), 1, 1});
    EXPECT_NEAR(red.Center().X, picture.Width / 2.0f, 3);
    EXPECT_NEAR(red.Center().Y, picture.Height / 2.0f, 3);
    // An orthographic size of 1 shows two units from top to bottom, so one unit is half the
    // picture's height: in a picture 600 high, bounds 1.5 wide would cover 450 pixels.
    EXPECT_NEAR(red.Width, bounds.Width * picture.Height / 2, red.Width / 10);
}
