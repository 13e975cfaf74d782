/*
 * Checks how a rectangle is worked out from its parent, its anchors, its pivot, its position and
 * its size delta. The size is the span between the anchors plus the delta, and the pivot says
 * which point of the rectangle stands at the anchored position. The tests set these values on
 * elements below the fixture's 1000 x 1000 canvas and read back world bounds, also after the
 * object was moved or given another parent, and after the screen changed below a scaler.
 */
#include "engine/ui/CanvasScaler.h"
#include "tests/engine/ui/UiTest.h"

using namespace Engine;

class RectTransformTests : public UiTest {};

TEST_F(RectTransformTests, SizeAndPlaceFollowTheParent) {
    auto parent = Element("Parent", {100, 100, 400, 200});
    // In the first case the anchors meet at 300, 200, the position moves that to 310, 200, and
    // half of 50 x 20 is taken off: 285, 190. From the top, the pivot stands at 300 - 5 = 295, so
    // a height of 40 starts at 255. Anchors the wrong way round span -200, and a delta of 300
    // leaves 100.
    struct Case {
        const char* Name;
        Vector2 AnchorMin, AnchorMax, Pivot, Position, Delta;
        Rect World;
    } cases[] = {
        {"fixed in the middle", {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {10, 0}, {50, 20}, {285, 190, 50, 20}},
        {"covering", {0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}, {100, 100, 400, 200}},
        {"covering with margins", {0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {-20, -10}, {110, 105, 380, 190}},
        {"right half, from the top", {0.5f, 1}, {1, 1}, {0, 1}, {0, -5}, {0, 40}, {300, 255, 200, 40}},
        {"anchors the wrong way round", {1, 0}, {0.5f, 0}, {0, 0}, {}, {300, 10}, {500, 100, 100, 10}},
    };
    auto child = Element("Child", {}, parent);
    for (const Case& c : cases) {
        child->SetAnchors(c.AnchorMin, c.AnchorMax);
        child->SetPivot(c.Pivot);
        child->SetAnchoredPosition(c.Position);
        child->SetSizeDelta(c.Delta);
        const Rect world = child->WorldBounds();
        EXPECT_NEAR(world.X, c.World.X, 0.01) << c.Name;
        EXPECT_NEAR(world.Y, c.World.Y, 0.01) << c.Name;
        EXPECT_NEAR(world.Width, c.World.Width, 0.01) << c.Name;
        EXPECT_NEAR(world.Height, c.World.Height, 0.01) << c.Name;
    }
    // The last case left odd anchors and a delta behind, and Fill has to clear both.
    child->Fill();
    parent->SetWidth(600);
    EXPECT_EQ(child->Size(), (Vector2{600, 200})) << "at once, without a layout";
}

TEST_F(RectTransformTests, OffsetsAndSizeAreTwoViewsOfTheSame) {
    auto element = Element("Element", {10, 20, 100, 50});
    element->SetPivot({0.25f, 1});
    element->SetOffsetMin({-5, 7});
    element->SetOffsetMax({95, 57});
    EXPECT_EQ(element->OffsetMin(), (Vector2{-5, 7}));
    EXPECT_EQ(element->Size(), (Vector2{100, 50}));
    // The pivot is a quarter along the width and at the top: -5 + 0.25 * 100 = 20, and 57.
    EXPECT_EQ(element->AnchoredPosition(), (Vector2{20, 57}));
    element->SetAnchorMax({1, 0});
    EXPECT_EQ(element->AnchoredPosition(), (Vector2{20, 57})) << "new anchors keep position and size delta";
    // The anchors now span the canvas, so the delta of 100 comes on top of 1000.
    EXPECT_EQ(element->Width(), 1100);
    element->SetWidth(300);
    EXPECT_EQ(element->Width(), 300);
}

TEST_F(RectTransformTests, PlacingTheObjectDirectlyIsUnderstood) {
    auto parent = Element("Parent", {100, 0, 200, 200});
    auto element = Element("Element", {10, 10, 20, 20}, parent);
    // The object's position is in the world, and the parent starts at 100: 150 - 100 = 50.
    element->Owner().SetPosition({150, 60});
    EXPECT_EQ(element->AnchoredPosition(), (Vector2{50, 60}));
    element->Owner().SetParent(&Root->Owner());
    EXPECT_EQ(element->WorldBounds(), (Rect{150, 60, 20, 20})) << "it stays where it was";
    // With false the local place 150, 60 is kept instead of the world's, so the parent's 100 is
    // added.
    element->Owner().SetParent(&parent->Owner(), false);
    EXPECT_EQ(element->WorldBounds(), (Rect{250, 60, 20, 20})) << "it keeps its place in the parent";
}

TEST_F(RectTransformTests, TheReferenceAreaOfACanvasFitsEveryScreen) {
    auto scaler = Root->Owner().Add<CanvasScaler>();
    scaler->SetReferenceResolution({1920, 1080});
    // The smaller of the two ratios is the scale. For 960 x 720 these are 0.5 and 0.667, so the
    // canvas measures 960 / 0.5 by 720 / 0.5. World bounds stay in pixels.
    struct Case {
        Vector2 Screen, Size;
    } cases[] = {{{1920, 1080}, {1920, 1080}}, {{2400, 1080}, {2400, 1080}}, {{960, 720}, {1920, 1440}}, {{1080, 2400}, {1920, 4266.667f}}};
    for (const Case& c : cases) {
        SetScreen(static_cast<int>(c.Screen.X), static_cast<int>(c.Screen.Y));
        EXPECT_NEAR(Root->Width(), c.Size.X, 0.1);
        EXPECT_NEAR(Root->Height(), c.Size.Y, 0.1);
        const Rect world = Root->WorldBounds();
        EXPECT_NEAR(world.X, 0, 0.01);
        EXPECT_NEAR(world.Right(), c.Screen.X, 0.01);
        EXPECT_NEAR(world.Top(), c.Screen.Y, 0.01);
    }
}
