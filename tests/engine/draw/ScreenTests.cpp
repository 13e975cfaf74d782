#include "engine/draw/Screen.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {

class ScreenTests : public GameTest {};

TEST_F(ScreenTests, APhoneTurnsItsPictureAndItsNotch) {
    struct Case {
        DeviceOrientation Held;
        ScreenOrientation Shown;
        Rect SafeArea;
    };
    const Case cases[] = {
        {DeviceOrientation::Portrait, ScreenOrientation::Portrait, {0, 20, 1000, 1880}},
        {DeviceOrientation::PortraitUpsideDown, ScreenOrientation::PortraitUpsideDown, {0, 100, 1000, 1880}},
        {DeviceOrientation::LandscapeLeft, ScreenOrientation::LandscapeLeft, {100, 0, 1880, 1000}},
        {DeviceOrientation::LandscapeRight, ScreenOrientation::LandscapeRight, {20, 0, 1880, 1000}},
        {DeviceOrientation::FaceUp, ScreenOrientation::LandscapeRight, {20, 0, 1880, 1000}},      // keeps what it showed
    };
    for (const Case& each : cases) {
        Screen::Simulate(Screen::Device{1000, 2000, {0, 20, 0, 100}, each.Held});
        EXPECT_EQ(Screen::Orientation(), each.Shown);
        EXPECT_EQ(Screen::SafeArea(), each.SafeArea);
        EXPECT_EQ(Screen::PhysicalOrientation(), each.Held);
        EXPECT_EQ(Screen::Width() > Screen::Height(), each.SafeArea.Width > each.SafeArea.Height);
    }
}

TEST_F(ScreenTests, ItTurnsOnlyToAllowedSidesUnlessItIsForced) {
    Screen::SetAllowedSides({false, false, true, true});
    Screen::Simulate(Screen::Device{.Held = DeviceOrientation::Portrait});
    EXPECT_EQ(Screen::Orientation(), ScreenOrientation::LandscapeLeft);
    Screen::SetOrientation(ScreenOrientation::Portrait);
    EXPECT_EQ(Screen::Orientation(), ScreenOrientation::Portrait);
    EXPECT_EQ(Screen::Width(), 1080);
}

}
