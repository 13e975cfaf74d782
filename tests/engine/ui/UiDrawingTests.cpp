/*
 * Draws small interfaces offscreen and compares the colours of single pixels. Area puts a coloured
 * graphic at a given place, and Look runs a frame, saves the screen to a file and reads the asked
 * points back from it. The tests change masks, groups, effects, fill and source between two looks,
 * so each Look shows the state at that moment. Where nothing is drawn, the screen is black.
 */
#include "engine/draw/Picture.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/object/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEffect.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

// What really stands on the screen, 100 x 100 pixels.
class UiDrawingTests : public GameTest {
protected:
    // The canvas has no scaler, so one unit is one pixel, and the places given to Area and the
    // points given to Look are in the same coordinates.
    UiDrawingTests() : GameTest(Display::Offscreen) {
        Screen::Simulate(Screen::Device{100, 100, {}, DeviceOrientation::Portrait});
        Root = &Object::Create("Canvas")->Add<Canvas>()->Owner();
    }

    template <class T = Image>
    Ref<T> Area(Rect place, const Color& color, Ref<Object> parent = {}) {
        auto area = Object::Create("Area", parent ? parent : Root)->Add<T>();
        // Both anchors and the pivot are at the lower left, which makes the position that corner
        // and the size delta the size itself.
        area->Rectangle().SetAnchors({0, 0}, {0, 0});
        area->Rectangle().SetPivot({0, 0});
        area->Rectangle().SetAnchoredPosition(place.Position());
        area->Rectangle().SetSizeDelta(place.Size());
        area->SetColor(color);
        return area;
    }
    // The colours at these points of the next frame, as "#RRGGBB".
    std::vector<std::string> Look(std::initializer_list<Vector2> points) {
        // A change made since the last frame isn't on the screen until another one is drawn.
        Frames(1);
        const std::string file = (DataFolder / "screen.png").string();
        Screen::Save(file);
        const Picture picture = Picture::Load(file);
        std::vector<std::string> colors;
        for (const Vector2 point : points) {
            const std::uint8_t* texel = picture.At(static_cast<int>(point.X), static_cast<int>(point.Y));
            // Seven characters and the closing zero.
            char text[8];
            std::snprintf(text, sizeof text, "#%02X%02X%02X", texel[0], texel[1], texel[2]);
            colors.emplace_back(text);
        }
        return colors;
    }
    using Colors = std::vector<std::string>;
    static constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1};

    Ref<Object> Root;
};

TEST_F(UiDrawingTests, LaterOnesLieAboveAndMasksCutOff) {
    auto below = Area({0, 0, 50, 50}, Red);
    below->Owner().Add<Mask>();
    // The green one reaches to 75, but its parent's mask ends at 50, so 60, 60 stays black. At 40,
    // 40 the child lies above its parent.
    Area({25, 25, 50, 50}, Green, &below->Owner());
    EXPECT_EQ(Look({{10, 10}, {40, 40}, {60, 60}}), (Colors{"#FF0000", "#00FF00", "#000000"}));
    // It is made last and outside the mask, as a later sibling of the masked one.
    Area({30, 30, 20, 20}, Red);
    EXPECT_EQ(Look({{40, 40}}), Colors{"#FF0000"});
}

TEST_F(UiDrawingTests, GroupsFadeAndEffectsChangeThePicture) {
    auto area = Area({0, 0, 50, 50}, Red);
    auto group = Root->Add<CanvasGroup>();
    group->SetAlpha(0.5f);
    const std::string faded = Look({{10, 10}})[0];
    // Half of 255 is 127.5, which may be rounded either way.
    EXPECT_TRUE(faded == "#7F0000" || faded == "#800000") << faded;
    group->SetAlpha(1);
    area->Owner().Add<GreyscaleEffect>();
    const std::string grey = Look({{10, 10}})[0];
    EXPECT_EQ(grey.substr(1, 2), grey.substr(3, 2)) << grey;
    EXPECT_EQ(grey.substr(1, 2), grey.substr(5, 2)) << grey;
    // A tenth of 50 is 5, so the point at 10 is left bare from whichever side the area is filled.
    area->SetFillAmount(0.1f);
    EXPECT_EQ(Look({{10, 10}}), Colors{"#000000"});
}

TEST_F(UiDrawingTests, ARawPictureCanBeFlipped) {
    Picture picture(2, 1);
    const std::uint8_t texels[] = {255, 0, 0, 255, 0, 255, 0, 255};
    std::copy(std::begin(texels), std::end(texels), picture.Pixels.begin());
    auto texture = std::make_shared<Texture>(picture);
    // Without this the two texels would blend into each other across the stretched picture.
    texture->SetFilter(TextureFilter::Sharp);
    auto area = Area<RawImage>({0, 0, 100, 100}, Color::White);
    area->SetPicture(Asset<Texture>(texture));
    EXPECT_EQ(Look({{10, 50}, {90, 50}}), (Colors{"#FF0000", "#00FF00"}));
    // A negative width runs from the right edge to the left: a tenth of the way along, the source
    // is at 1 - 0.1 = 0.9, in the green texel.
    area->SetSource({1, 0, -1, 1});
    EXPECT_EQ(Look({{10, 50}, {90, 50}}), (Colors{"#00FF00", "#FF0000"}));
}
