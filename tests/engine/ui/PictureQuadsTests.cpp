/*
 * Checks how a picture is split into quads, each a place to draw at and a source given in shares
 * of the picture from 0 to 1. MakePictureQuads cuts along the borders and leaves out parts without
 * any size. RepeatToFill and CutToFill change that list in place, so they come after it.
 */
#include "engine/draw/PictureQuads.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(PictureQuadsTests, AFrameKeepsItsEdges) {
    const auto quads = MakePictureQuads({0, 0, 100, 60}, {40, 40}, {10, 10, 10, 10});
    ASSERT_EQ(quads.size(), 9u);
    EXPECT_EQ(quads[0], (PictureQuad{{0, 0, 10, 10}, {0, 0, 0.25f, 0.25f}}));
    EXPECT_EQ(quads[4], (PictureQuad{{10, 10, 80, 40}, {0.25f, 0.25f, 0.5f, 0.5f}}));
    // Borders of 10 and 10 want 20 of a width of 10, so each is halved to 5. Two columns by three
    // rows make 6.
    const auto narrow = MakePictureQuads({0, 0, 10, 60}, {40, 40}, {10, 10, 10, 10});
    ASSERT_EQ(narrow.size(), 6u) << "no middle column is left";
    EXPECT_EQ(narrow[1].Place, (Rect{5, 0, 5, 10})) << "edges that don't fit shrink together";
}

TEST(PictureQuadsTests, AFloorIsLaidWithWholeTiles) {
    // 40 texels at a scale of 0.1 make a tile 4 wide, and 10 / 4 is 2.5.
    auto quads = MakePictureQuads({0, 0, 10, 4}, {40, 40}, {}, 0.1f);
    RepeatToFill(quads, {40, 40}, 0.1f);
    ASSERT_EQ(quads.size(), 3u) << "two and a half tiles are three narrow ones";
    EXPECT_FLOAT_EQ(quads[2].Place.Right(), 10);
    EXPECT_EQ(quads[2].Source, (Rect{0, 0, 1, 1}));
    // The borders are 1 wide here, which leaves 3 for a middle tile of 20 * 0.1 = 2, so two tiles
    // go each way.
    quads = MakePictureQuads({0, 0, 5, 5}, {40, 40}, {10, 10, 10, 10}, 0.1f);
    RepeatToFill(quads, {40, 40}, 0.1f);
    EXPECT_EQ(quads.size(), 4u + 4 * 2 + 2 * 2) << "corners stand once, edges and the middle go on";
}

TEST(PictureQuadsTests, ABarShowsItsShareUnstretched) {
    // The quad and its source are cut by the same share. y grows upwards, so a bar from the top
    // starts at 15 of 20.
    struct Case {
        FillDirection Direction;
        PictureQuad Quad;
    } cases[] = {
        {FillDirection::LeftToRight, {{0, 0, 25, 20}, {0, 0, 0.25f, 1}}},
        {FillDirection::RightToLeft, {{75, 0, 25, 20}, {0.75f, 0, 0.25f, 1}}},
        {FillDirection::BottomToTop, {{0, 0, 100, 5}, {0, 0, 1, 0.25f}}},
        {FillDirection::TopToBottom, {{0, 15, 100, 5}, {0, 0.75f, 1, 0.25f}}},
    };
    const Rect place{0, 0, 100, 20};
    for (const Case& c : cases) {
        auto quads = MakePictureQuads(place, {50, 10}, {});
        CutToFill(quads, place, 0.25f, c.Direction);
        ASSERT_EQ(quads.size(), 1u);
        EXPECT_EQ(quads[0], c.Quad);
    }
    auto none = MakePictureQuads(place, {50, 10}, {5, 0, 5, 0});
    CutToFill(none, place, 0, FillDirection::LeftToRight);
    EXPECT_TRUE(none.empty());
}
