/*
 * Checks how a draw list cuts, orders and batches quads, and what comes out in pixels. The
 * clipping test needs only the list and looks at its vertices; the others use an offscreen
 * display. Most of these fill a list and hand it to Draw, which clears a small target, draws with
 * one unit to the pixel and reads the picture back for At. At knows only the latest drawing, so
 * Draw has to come first. The last test goes through a painter, the screen and a saved file
 * instead.
 */
#include "engine/draw/DrawList.h"
#include "engine/draw/Drawing.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

TEST(DrawListTests, CutsWhatStandsAcrossTheClip) {
    struct Case {
        const char* Name;
        Rect Place;
        std::size_t Quads;
        Rect Result, Source;
    };
    // Over the right edge, 110 is cut at 100, so half of the quad is left and with it half of the
    // source. At the corner the lower left part goes, so the source starts at 0.5. Around the
    // clip, 100 of 300 are left: a third, starting at a third.
    const Case cases[] = {
        {"inside", {10, 10, 20, 20}, 1, {10, 10, 20, 20}, {0, 0, 1, 1}},
        {"outside", {200, 10, 20, 20}, 0, {}, {}},
        {"over the right edge", {90, 10, 20, 20}, 1, {90, 10, 10, 20}, {0, 0, 0.5f, 1}},
        {"over a corner", {-10, -10, 20, 20}, 1, {0, 0, 10, 10}, {0.5f, 0.5f, 0.5f, 0.5f}},
        {"around it", {-100, -100, 300, 300}, 1, {0, 0, 100, 100}, {1 / 3.0f, 1 / 3.0f, 1 / 3.0f, 1 / 3.0f}},
    };
    for (const Case& each : cases) {
        DrawList list;
        list.SetClip({0, 0, 100, 100});
        list.AddQuad(nullptr, each.Place, {0, 0, 1, 1}, Color::White);
        ASSERT_EQ(list.Vertices().size(), each.Quads * 4) << each.Name;
        if (each.Quads == 0) continue;
        Vector2 low{1e9f, 1e9f}, high{-1e9f, -1e9f}, lowSource = low, highSource = high;
        for (const Vertex& corner : list.Vertices()) {
            low = {std::min(low.X, corner.Place.X), std::min(low.Y, corner.Place.Y)};
            high = {std::max(high.X, corner.Place.X), std::max(high.Y, corner.Place.Y)};
            lowSource = {std::min(lowSource.X, corner.Source.X), std::min(lowSource.Y, corner.Source.Y)};
            highSource = {std::max(highSource.X, corner.Source.X), std::max(highSource.Y, corner.Source.Y)};
        }
        EXPECT_EQ(low, each.Result.Position()) << each.Name;
        EXPECT_EQ(high, Vector2(each.Result.Right(), each.Result.Top())) << each.Name;
        EXPECT_NEAR(lowSource.X, each.Source.X, 1e-5f) << each.Name;
        EXPECT_NEAR(highSource.Y, each.Source.Top(), 1e-5f) << each.Name;
    }
}

class DrawingTests : public GameTest {
protected:
    DrawingTests() : GameTest(Display::Offscreen) {}

    // Draws into a target of 32 x 32 whose units are pixels.
    void Draw(DrawList& list) {
        Graphics::Clear(Target, {0, 0, 32, 32}, Color::Black);
        // Scales 0..32 to -1..1: 0 goes to -1, 16 to 0 and 32 to 1.
        Graphics::Draw(list, {{2 / 32.0f, 0}, {0, 2 / 32.0f}, {}, {-1, -1}}, Target, {0, 0, 32, 32});
        Result = Graphics::Read(Target);
    }
    Color At(int x, int y) const {
        // 255 becomes exactly 1, so pure colours can be compared with EXPECT_EQ. Blended ones go
        // through ExpectNear, which leaves alpha out.
        const std::uint8_t* texel = Result.At(x, y);
        return {texel[0] / 255.0f, texel[1] / 255.0f, texel[2] / 255.0f, texel[3] / 255.0f};
    }
    void ExpectNear(const Color& actual, const Color& expected) {
        EXPECT_NEAR(actual.R, expected.R, 0.01f);
        EXPECT_NEAR(actual.G, expected.G, 0.01f);
        EXPECT_NEAR(actual.B, expected.B, 0.01f);
    }

    RenderTexture Target{32, 32};
    Picture Result;
};

TEST_F(DrawingTests, LowerKeysAreDrawnFirstAndEqualOnesInTheirOrder) {
    DrawList list;
    // Red comes first but has the higher key, so it ends up over green. Green and blue share a
    // key, so blue, the later one, wins from x 12 on.
    list.SetSortingKey(2);
    list.AddQuad(nullptr, {0, 0, 8, 8}, {}, Red);
    list.SetSortingKey(1);
    list.AddQuad(nullptr, {0, 0, 16, 8}, {}, Green);
    list.AddQuad(nullptr, {12, 0, 8, 8}, {}, Blue);
    Draw(list);
    EXPECT_EQ(At(4, 4), Red);
    EXPECT_EQ(At(10, 4), Green);
    EXPECT_EQ(At(14, 4), Blue);
    EXPECT_EQ(At(4, 12), Color::Black);
}

TEST_F(DrawingTests, TexturesStandUprightAndBlendWithoutDarkEdges) {
    Picture picture(2, 2);
    // From the bottom row up: red, clear, then green and blue at half opacity. In the first quad a
    // texel covers 8 pixels, and half blue over white gives (0.5, 0.5, 1).
    const std::uint8_t texels[] = {255, 0, 0, 255, 0, 0, 0, 0, 0, 255, 0, 255, 0, 0, 255, 128};
    std::copy(std::begin(texels), std::end(texels), picture.Pixels.begin());
    Texture texture(picture);
    texture.SetFilter(TextureFilter::Sharp);
    DrawList list;
    list.AddQuad(nullptr, {0, 0, 32, 32}, {}, Color::White);
    list.AddQuad(&texture, {0, 0, 16, 16}, {0, 0, 1, 1}, Color::White);
    list.AddQuad(&texture, {16, 0, 8, 8}, {0, 0, 0.5f, 0.5f}, Color::White.WithAlpha(0.5f));
    Draw(list);
    ExpectNear(At(4, 4), Red);
    ExpectNear(At(12, 4), Color::White);
    ExpectNear(At(4, 12), Green);
    ExpectNear(At(12, 12), {0.5f, 0.5f, 1});
    ExpectNear(At(20, 4), {1, 0.5f, 0.5f});
}

TEST_F(DrawingTests, ACrowdFromManyPagesIsDrawnInAFewCalls) {
    // Each page has a colour of its own. Everybody wears all of them, the last one on top, and the last one to come stands in front.
    std::vector<std::unique_ptr<Texture>> pages;
    for (int i = 0; i < 20; ++i) {
        Picture picture(1, 1);
        const std::uint8_t texel[] = {static_cast<std::uint8_t>(i * 10), static_cast<std::uint8_t>(255 - i * 10), 0, 255};
        std::copy(std::begin(texel), std::end(texel), picture.Pixels.begin());
        pages.push_back(std::make_unique<Texture>(picture));
    }
    DrawList list;
    for (int person = 0; person < 60; ++person)
        for (int part = 0; part < 30; ++part) {
            const int page = (person + part) % 3;
            list.AddQuad(pages[static_cast<std::size_t>(page)].get(), {person * 0.5f, part + 0.0f, 2, 2}, {0, 0, 1, 1}, Color::White);
        }
    int before = Graphics::DrawCallCount();
    Draw(list);
    EXPECT_EQ(Graphics::DrawCallCount() - before, 1);
    for (int part = 0; part < 29; ++part) {
        // Person 59 covers x 29.5 to 31.5 and comes last, and in row n part n lies over the part
        // before it. Row 0 therefore shows page 59 % 3 = 2, with the colour (20, 235, 0).
        const int page = (59 + part) % 3;
        ExpectNear(At(30, part), {page * 10 / 255.0f, (255 - page * 10) / 255.0f, 0});
    }

    // More pages than the card takes at once.
    list.Clear();
    for (int i = 0; i < 20; ++i) list.AddQuad(pages[static_cast<std::size_t>(i)].get(), {i + 0.0f, 0, 8, 8}, {0, 0, 1, 1}, Color::White);
    before = Graphics::DrawCallCount();
    Draw(list);
    EXPECT_EQ(Graphics::DrawCallCount() - before, 2);
    // The quads are 8 wide and one pixel apart, so pixel i shows page i only if the order also
    // holds across the two calls.
    for (int i = 0; i < 20; ++i) ExpectNear(At(i, 4), {i * 10 / 255.0f, (255 - i * 10) / 255.0f, 0});
}

TEST_F(DrawingTests, AMaskIsFilledWithTheColourAndFollowsItsChanges) {
    Texture mask(2, 1, TextureKind::Mask);
    mask.SetFilter(TextureFilter::Sharp);
    const std::uint8_t left[] = {255, 0}, right[] = {0, 255};
    mask.SetRows(0, 1, left);
    DrawList list;
    list.AddQuad(&mask, {0, 0, 16, 16}, {0, 0, 1, 1}, Green);
    Draw(list);
    EXPECT_EQ(At(4, 4), Green);
    EXPECT_EQ(At(12, 4), Color::Black);
    mask.SetRows(0, 1, right);
    // The list isn't filled again: it refers to the mask, so new rows show up in the next drawing.
    Draw(list);
    EXPECT_EQ(At(4, 4), Color::Black);
    EXPECT_EQ(At(12, 4), Green);
}

TEST_F(DrawingTests, EffectsTravelInTheCorners) {
    DrawList list;
    list.AddQuad(nullptr, {0, 0, 8, 8}, {}, Red, {.Greyness = 1});
    list.AddQuad(nullptr, {8, 0, 8, 8}, {}, Red);
    list.AddQuad(nullptr, {8, 0, 8, 8}, {}, Green, {.Glow = 1});
    list.AddQuad(nullptr, {16, 0, 16, 16}, {}, Red, {.Shine = 0.5f});
    const int before = Graphics::DrawCallCount();
    Draw(list);
    // Quads with different effects still share one call. Red turned grey keeps 0.299, glowing
    // green is added to red and gives yellow, and shine at 0.5 puts its band through the middle of
    // the quad while the two corners stay red.
    EXPECT_EQ(Graphics::DrawCallCount() - before, 1);
    ExpectNear(At(4, 4), {0.299f, 0.299f, 0.299f});
    ExpectNear(At(12, 4), {1, 1, 0});
    EXPECT_GT(At(24, 8).G, 0.5f);  // in the band of light
    EXPECT_LT(At(17, 1).G, 0.01f);
    EXPECT_LT(At(30, 14).G, 0.01f);
}

TEST_F(DrawingTests, TheScreenShowsWhatPaintersDraw) {
    Screen::Simulate(Screen::Device{.Width = 40, .Height = 80});
    // The screen turns out 80 by 40, so this square stands in its lower right corner. The pixels
    // read above and to the left of it would give away a saved file that is flipped or shifted.
    Drawing::AddPainter([](DrawList& list) { list.AddQuad(nullptr, {70, 0, 10, 10}, {}, Red); });
    Frames(2);
    const auto file = (DataFolder / "screen.png").string();
    Screen::Save(file);
    const Picture saved = Picture::Load(file);
    ASSERT_EQ(saved.Width, 80);
    ASSERT_EQ(saved.Height, 40);
    EXPECT_EQ(saved.At(75, 5)[0], 255);
    EXPECT_EQ(saved.At(75, 15)[0], 0);
    EXPECT_EQ(saved.At(65, 5)[0], 0);
}

}
