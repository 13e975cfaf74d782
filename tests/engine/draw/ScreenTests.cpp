/*
 * Checks the size, orientation and safe area of the screen while a phone is simulated, and how
 * window points map to it. The first tests only simulate a device and turn it. The later ones open
 * a window through SDL's offscreen driver, so they can also paint a frame and read its pixels
 * back.
 */
#include "engine/draw/DrawList.h"
#include "engine/draw/Drawing.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Screen.h"
#include "tests/fixture/GameTest.h"

#include <SDL2/SDL.h>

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
        {DeviceOrientation::FaceUp, ScreenOrientation::LandscapeRight, {20, 0, 1880, 1000}},  // keeps what it showed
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
    // Held upright, but only the two landscape sides are allowed. A forced orientation doesn't ask
    // for them.
    EXPECT_EQ(Screen::Orientation(), ScreenOrientation::LandscapeLeft);
    Screen::SetOrientation(ScreenOrientation::Portrait);
    EXPECT_EQ(Screen::Orientation(), ScreenOrientation::Portrait);
    EXPECT_EQ(Screen::Width(), 1080);
}

// The window system's "offscreen" driver gives real windows that nobody sees.
class WindowTests : public GameTest {
protected:
    // The argument is worked out before the base class is constructed, so SDL has its hints before
    // anything there can start it.
    WindowTests() : GameTest(Unseen()) {}
    static Display Unseen() {
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
        SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
        return Display::Window;
    }
};

TEST_F(WindowTests, APhoneIsShownInTheMiddleOfTheWindowAndPointedAtThere) {
    EXPECT_EQ(Screen::Size(), Vector2(1280, 720));
    // Window points count down from the top, screen points up from the bottom.
    EXPECT_EQ(Screen::FromWindow({0, 0}), Vector2(0, 720));
    Screen::Simulate(Screen::Device{.Width = 360, .Height = 720, .Held = DeviceOrientation::Portrait});
    Drawing::AddPainter([](DrawList& list) { list.AddQuad(nullptr, {0, 0, 360, 720}, {}, {1, 0, 0, 1}); });
    Frames(1);
    // The phone is 360 wide in a window of 1280, so it begins at (1280 - 360) / 2 = 460 and ends
    // at 820.
    EXPECT_EQ(Screen::FromWindow({460, 720}), Vector2(0, 0));
    EXPECT_EQ(Screen::FromWindow({820, 0}), Vector2(360, 720));
    EXPECT_EQ(Screen::Read().At(5, 5)[0], 255);
    Screen::SetResolution(800, 600, FullScreenMode::Windowed);
    Screen::Simulate(std::nullopt);
    EXPECT_EQ(Screen::CurrentResolution(), (Resolution{800, 600, 60}));
}

// SDL 2 turns text input on by itself where there is no screen keyboard, so it must have been
// turned off since.
TEST_F(WindowTests, InputMethodsTakeNoKeysFromWhoDoesNotType) { EXPECT_FALSE(SDL_IsTextInputActive()); }

}
