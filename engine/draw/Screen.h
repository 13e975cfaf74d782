#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Event.h"
#include "engine/object/Vector.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {

class RenderTexture;
class Texture;
struct Picture;

enum class ScreenOrientation { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };
// How the player holds the device.
enum class DeviceOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, FaceUp, FaceDown };
enum class FullScreenMode { ExclusiveFullScreen, FullScreenWindow, MaximizedWindow, Windowed };

struct Resolution {
    int Width = 0, Height = 0;
    int RefreshRate = 0;
    bool operator==(const Resolution&) const = default;
};

// What the game is drawn on. Everything goes into a picture of the screen's size in memory, which is then shown in the window: so a
// phone can be simulated in any window, and without one. Points are pixels from the lower left corner.
class Screen {
public:
    static int Width();
    static int Height();
    static Vector2 Size() { return {static_cast<float>(Width()), static_cast<float>(Height())}; }
    static float Aspect() { return static_cast<float>(Width()) / static_cast<float>(Height()); }
    // Free of notches and rounded corners.
    static Rect SafeArea();
    // The size or safe area is another one.
    static Event<> Changed;

    // Never AutoRotation.
    static ScreenOrientation Orientation();
    static DeviceOrientation PhysicalOrientation();
    // One side up, or the side that the player holds up as far as that is allowed.
    static void SetOrientation(ScreenOrientation orientation);
    struct Sides {
        bool Portrait = true, PortraitUpsideDown = true, LandscapeLeft = true, LandscapeRight = true;
    };
    static const Sides& AllowedSides();
    static void SetAllowedSides(const Sides& sides);

    // A phone for tests and designers: its size and edges when it is held upright, and how it is held.
    struct Device {
        int Width = 1080, Height = 2400;
        struct Edges {
            float Left = 0, Bottom = 0, Right = 0, Top = 0;
        } Notches{};
        DeviceOrientation Held = DeviceOrientation::LandscapeLeft;
    };
    static void Simulate(std::optional<Device> device);

    // The desktop's settings.
    static std::vector<Resolution> Resolutions();  // the smallest first
    static Resolution CurrentResolution();
    static void SetResolution(int width, int height, FullScreenMode mode);
    static FullScreenMode GetFullScreenMode();
    static void SetFullScreenMode(FullScreenMode mode);
    static int VerticalSyncCount();
    static void SetVerticalSyncCount(int count);  // 0: as fast as it goes

    // None: the system's own.
    static void SetCursor(const Asset<Texture>& picture, Vector2 hotSpot = {});
    static bool IsCursorVisible();
    static void SetCursorVisible(bool isVisible);

    // Where the window system's pointer is on the screen: its points start at the upper left corner of the window.
    static Vector2 FromWindow(Vector2 windowPoint);
    // Where the player types: an input method shows there what he composes, and what he may choose from.
    static void SetTypingPlace(const Rect& place);

    // What it shows. Without a window nothing is drawn until somebody asks, since that is the slow part of a frame.
    static Engine::Picture Read();
    // The same as a PNG file. Raises an error when nothing is drawn at all.
    static void Save(const std::string& file);
    // What everything is drawn into.
    static const RenderTexture& Picture();

    // The engine's part.
    static void Install();
    static void Uninstall();
    static void Show();
};

}
