/*
 * Keeps the size, safe area and orientation of the game's screen, the window around it and the
 * picture that everything is drawn into. One state object holds it all; changes of device,
 * orientation or window end in a single fitting step, which works out the size anew, drops a
 * picture that no longer fits and tells listeners. Showing scales the picture into the window, and
 * pointer and typing positions go through the same placement. Installing has to come before
 * anything that needs a window or a graphics context, and uninstalling takes both down again.
 */
#include "engine/draw/Screen.h"

#include "engine/Engine.h"
#include "engine/draw/Drawing.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/draw/PictureQuads.h"
#include "engine/draw/RenderTexture.h"
#include "engine/object/Application.h"
#include "engine/object/Log.h"
#include "engine/object/Reflect.h"

#include <SDL2/SDL.h>

#include <memory>

REFLECT_ENUM(Engine::ScreenOrientation, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation)

namespace Engine {

namespace {

struct State {
    Vector2 Size{1920, 1080};
    Rect SafeArea{0, 0, 1920, 1080};
    ScreenOrientation Wanted = ScreenOrientation::AutoRotation, Actual = ScreenOrientation::LandscapeLeft;
    Screen::Sides Allowed;
    std::optional<Screen::Device> Device;
    FullScreenMode Mode = FullScreenMode::Windowed;
    int VerticalSync = 1;
    bool IsCursorVisible = true;

    SDL_Window* Window = nullptr;
    SDL_GLContext Context = nullptr;
    SDL_Cursor* Cursor = nullptr;
    // The rectangle last given to SDL, in window points, so that an unchanged one isn't sent
    // again.
    SDL_Rect TypingPlace{};
    std::shared_ptr<RenderTexture> Picture;
};
State state;

// A hidden window exists only to carry the graphics context, so a window alone isn't enough: the
// options must ask for a visible one.
bool HasRealWindow() { return state.Window && Options().Screen == Display::Window; }

bool IsPortrait(ScreenOrientation side) { return side == ScreenOrientation::Portrait || side == ScreenOrientation::PortraitUpsideDown; }

// Lying flat or unknown is no side, so it is never allowed, and a simulated phone then keeps the
// side it had.
bool IsAllowed(DeviceOrientation side) {
    switch (side) {
        case DeviceOrientation::Portrait: return state.Allowed.Portrait;
        case DeviceOrientation::PortraitUpsideDown: return state.Allowed.PortraitUpsideDown;
        case DeviceOrientation::LandscapeLeft: return state.Allowed.LandscapeLeft;
        case DeviceOrientation::LandscapeRight: return state.Allowed.LandscapeRight;
        default: return false;
    }
}

// A simulated phone turns its picture as a real one does.
void Turn(const Screen::Device& device) {
    // A fixed orientation wins over how the phone is held. The cast works because both enums
    // number the four sides from 1 to 4 in the same order.
    if (state.Wanted != ScreenOrientation::AutoRotation) state.Actual = state.Wanted;
    else if (IsAllowed(device.Held)) state.Actual = static_cast<ScreenOrientation>(device.Held);
    const Screen::Device::Edges& upright = device.Notches;
    Screen::Device::Edges edges = upright;
    switch (state.Actual) {
        // The order is left, bottom, right, top. A phone of 1080 x 2400 with 100 at its upright
        // top has these 100 on the left in LandscapeLeft, which makes the safe area 2300 x 1080,
        // starting at X 100.
        case ScreenOrientation::PortraitUpsideDown: edges = {upright.Right, upright.Top, upright.Left, upright.Bottom}; break;
        // The phone's top points to the left, then to the right.
        case ScreenOrientation::LandscapeLeft: edges = {upright.Top, upright.Left, upright.Bottom, upright.Right}; break;
        case ScreenOrientation::LandscapeRight: edges = {upright.Bottom, upright.Right, upright.Top, upright.Left}; break;
        default: break;
    }
    state.Size = {static_cast<float>(device.Width), static_cast<float>(device.Height)};
    // The device's measures are for upright, so they change places when it lies on its side.
    if (!IsPortrait(state.Actual)) std::swap(state.Size.X, state.Size.Y);
    state.SafeArea = {edges.Left, edges.Bottom, state.Size.X - edges.Left - edges.Right, state.Size.Y - edges.Bottom - edges.Top};
}

Vector2 WindowPixels() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(state.Window, &width, &height);
    // At least 1, so that an empty window can't lead to a division by zero when something is
    // fitted into it.
    return {static_cast<float>(std::max(width, 1)), static_cast<float>(std::max(height, 1))};
}

// Old values are kept to compare with, since listeners hear only of a new size or safe area.
// Turning from one landscape side to the other without notches changes neither, and raises
// nothing.
void Fit() {
    const Vector2 oldSize = state.Size;
    const Rect oldArea = state.SafeArea;
    if (state.Device) Turn(*state.Device);
    else {
        if (HasRealWindow()) state.Size = WindowPixels();
        else state.Size = {1920, 1080};
        state.SafeArea = {0, 0, state.Size.X, state.Size.Y};
        // Without a simulated phone the shape alone decides, whatever orientation was wanted; a
        // square counts as landscape.
        state.Actual = state.Size.X >= state.Size.Y ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait;
    }
    // Dropped before the event, so that a listener who asks for the picture gets one of the new
    // size.
    if (state.Size != oldSize) state.Picture = nullptr;
    if (state.Size != oldSize || state.SafeArea != oldArea) Screen::Changed.Invoke();
}

// In the window system's points, which may be larger than pixels.
Vector2 WindowPoints() {
    int width = 0, height = 0;
    SDL_GetWindowSize(state.Window, &width, &height);
    return {static_cast<float>(std::max(width, 1)), static_cast<float>(std::max(height, 1))};
}

// The whole screen in the middle of the window.
Rect PlaceInWindow(Vector2 window) { return FitProportions({0, 0, window.X, window.Y}, state.Size); }

void OpenWindow(bool isVisible) {
    // SDL reads these attributes when it creates the window and the context, so they must be set
    // before both. They ask for OpenGL ES 3.0.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // things are drawn in their order
    const unsigned flags = SDL_WINDOW_OPENGL | (isVisible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN);
    const int width = isVisible ? 1280 : 16, height = isVisible ? 720 : 16;
    state.Window = SDL_CreateWindow("Lodestar", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    if (state.Window) state.Context = SDL_GL_CreateContext(state.Window);
    // The context also stays null when the window couldn't be made, so this one check covers both
    // failures.
    if (!state.Context) throw Error(std::string("nothing can be drawn here: ") + SDL_GetError());
    // Waiting for the display makes sense only where something is shown. The 1 agrees with the
    // initial VerticalSync in the state.
    SDL_GL_SetSwapInterval(isVisible ? 1 : 0);
    // Comes last, since creating the context has also made it current.
    Graphics::Start();
}

void OnWindowEvent(const SDL_Event& event) {
    // SDL sends this kind of size event for changes made by the program too, not just for those by
    // the user.
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) Fit();
}

}

Event<> Screen::Changed;

int Screen::Width() { return static_cast<int>(state.Size.X); }
int Screen::Height() { return static_cast<int>(state.Size.Y); }
Rect Screen::SafeArea() { return state.SafeArea; }

// --- orientation ---

ScreenOrientation Screen::Orientation() { return state.Actual; }

DeviceOrientation Screen::PhysicalOrientation() {
    // A simulated phone goes before the real hardware, so tests get the same answer on every
    // machine.
    if (state.Device) return state.Device->Held;
    if (!Application::IsMobile()) return DeviceOrientation::Unknown;
    switch (SDL_GetDisplayOrientation(0)) {
        case SDL_ORIENTATION_PORTRAIT: return DeviceOrientation::Portrait;
        case SDL_ORIENTATION_PORTRAIT_FLIPPED: return DeviceOrientation::PortraitUpsideDown;
        case SDL_ORIENTATION_LANDSCAPE: return DeviceOrientation::LandscapeLeft;
        case SDL_ORIENTATION_LANDSCAPE_FLIPPED: return DeviceOrientation::LandscapeRight;
        default: return DeviceOrientation::Unknown;
    }
}

// The phone itself turns the picture, so its system must know which sides may be up.
static void TellSystemWhichSidesMayBeUp() {
    // The words are those that SDL's hint understands, separated by spaces. With AutoRotation and
    // only the two landscape sides allowed, the hint becomes "LandscapeLeft LandscapeRight"; with
    // a fixed Portrait it is "Portrait", whatever is allowed.
    static constexpr std::pair<DeviceOrientation, const char*> Names[] = {{DeviceOrientation::LandscapeLeft, "LandscapeLeft"},
        {DeviceOrientation::LandscapeRight, "LandscapeRight"}, {DeviceOrientation::Portrait, "Portrait"},
        {DeviceOrientation::PortraitUpsideDown, "PortraitUpsideDown"}};
    std::string sides;
    for (const auto& [side, name] : Names) {
        const bool isWanted =
            state.Wanted == ScreenOrientation::AutoRotation ? IsAllowed(side) : static_cast<int>(state.Wanted) == static_cast<int>(side);
        if (isWanted) sides += (sides.empty() ? "" : " ") + std::string(name);
    }
    SDL_SetHint(SDL_HINT_ORIENTATIONS, sides.c_str());
}

void Screen::SetOrientation(ScreenOrientation orientation) {
    state.Wanted = orientation;
    TellSystemWhichSidesMayBeUp();
    Fit();
}

const Screen::Sides& Screen::AllowedSides() { return state.Allowed; }
void Screen::SetAllowedSides(const Sides& sides) {
    state.Allowed = sides;
    TellSystemWhichSidesMayBeUp();
    Fit();
}

void Screen::Simulate(std::optional<Device> device) {
    // None ends the simulation, and the fitting below goes back to the window's size, or to 1920 x
    // 1080 without a real one.
    state.Device = device;
    Fit();
}

// --- the window ---

std::vector<Resolution> Screen::Resolutions() {
    if (!HasRealWindow()) return {{1280, 720, 60}, {1600, 900, 60}, {1920, 1080, 60}};
    std::vector<Resolution> all;
    const int display = SDL_GetWindowDisplayIndex(state.Window);
    // When SDL reports an error the count is negative, the loop doesn't run and the list stays
    // empty.
    for (int i = SDL_GetNumDisplayModes(display) - 1; i >= 0; --i) {  // SDL has the largest first
        SDL_DisplayMode mode;
        if (SDL_GetDisplayMode(display, i, &mode) == 0) all.push_back({mode.w, mode.h, mode.refresh_rate});
    }
    return all;
}

Resolution Screen::CurrentResolution() {
    SDL_DisplayMode mode;
    // The order matters: SDL is asked last and only with a real window, and the mode is read only
    // if that call has filled it. Otherwise the game's own size is the answer, with 60 as the
    // rate.
    if (state.Mode == FullScreenMode::Windowed || !HasRealWindow() || SDL_GetWindowDisplayMode(state.Window, &mode) != 0)
        return {Width(), Height(), 60};
    return {mode.w, mode.h, mode.refresh_rate};
}

void Screen::SetResolution(int width, int height, FullScreenMode mode) {
    if (HasRealWindow()) {
        if (mode == FullScreenMode::ExclusiveFullScreen) {
            // The zeros leave pixel format and refresh rate open. This has to be set before the
            // switch to full screen below, which uses it. For FullScreenWindow and MaximizedWindow
            // width and height have no effect.
            const SDL_DisplayMode wanted{0, width, height, 0, nullptr};
            SDL_SetWindowDisplayMode(state.Window, &wanted);
        } else if (mode == FullScreenMode::Windowed) SDL_SetWindowSize(state.Window, width, height);
    }
    SetFullScreenMode(mode);
}

FullScreenMode Screen::GetFullScreenMode() { return state.Mode; }

void Screen::SetFullScreenMode(FullScreenMode mode) {
    // Remembered even without a real window, so the getter returns what was asked for.
    state.Mode = mode;
    if (!HasRealWindow()) return;
    // Windowed and MaximizedWindow both leave full screen with 0; the latter is then maximized in
    // a step of its own.
    const unsigned flag = mode == FullScreenMode::ExclusiveFullScreen ? SDL_WINDOW_FULLSCREEN
        : mode == FullScreenMode::FullScreenWindow                    ? SDL_WINDOW_FULLSCREEN_DESKTOP
                                                                      : 0;
    if (SDL_SetWindowFullscreen(state.Window, flag) != 0) Log::Warning("the window stays as it is: {0}", SDL_GetError());
    if (mode == FullScreenMode::MaximizedWindow) SDL_MaximizeWindow(state.Window);
    Fit();
}

int Screen::VerticalSyncCount() { return state.VerticalSync; }
void Screen::SetVerticalSyncCount(int count) {
    // Kept even if the driver refuses the count; the refusal is only logged.
    state.VerticalSync = count;
    if (HasRealWindow() && SDL_GL_SetSwapInterval(count) != 0)
        Log::Warning("this screen can't wait for {0} pictures: {1}", count, SDL_GetError());
}

void Screen::SetCursor(const Asset<Texture>& picture, Vector2 hotSpot) {
    if (!HasRealWindow()) return;
    SDL_Cursor* cursor = nullptr;
    if (picture) {
        const Engine::Picture& texels = picture->Texels();
        SDL_Surface* const surface = SDL_CreateRGBSurfaceWithFormat(0, texels.Width, texels.Height, 32, SDL_PIXELFORMAT_RGBA32);
        // Texel rows count from the bottom and surface rows from the top: with a height of 32,
        // surface row 0 takes texel row 31. The pitch is used for the target because a surface row
        // may be longer than its pixels.
        for (int row = 0; surface && row < texels.Height; ++row)
            std::copy_n(texels.At(0, texels.Height - 1 - row), texels.Width * 4,
                static_cast<std::uint8_t*>(surface->pixels) + row * surface->pitch);
        cursor = surface ? SDL_CreateColorCursor(surface, static_cast<int>(hotSpot.X), static_cast<int>(hotSpot.Y)) : nullptr;
        SDL_FreeSurface(surface);
        if (!cursor) Log::Warning("the pointer keeps its look: {0}", SDL_GetError());
    }
    // The new pointer is set before the old one is freed, so that the one in use is never taken
    // away.
    SDL_SetCursor(cursor ? cursor : SDL_GetDefaultCursor());
    SDL_FreeCursor(std::exchange(state.Cursor, cursor));
}

bool Screen::IsCursorVisible() { return state.IsCursorVisible; }
void Screen::SetCursorVisible(bool isVisible) {
    state.IsCursorVisible = isVisible;
    if (HasRealWindow()) SDL_ShowCursor(isVisible ? SDL_ENABLE : SDL_DISABLE);
}

Vector2 Screen::FromWindow(Vector2 point) {
    if (!HasRealWindow()) return {point.X, state.Size.Y - point.Y};
    const Vector2 window = WindowPoints();
    const Rect place = PlaceInWindow(window);
    // Removes the bars around the picture, scales and turns Y upward. A screen of 2000 x 1000 in a
    // window of 1000 x 1000 points lies at Y 250 and is 500 high, so the point (500, 250) becomes
    // (1000, 1000), the upper edge. Points in the bars give values outside the screen.
    return {(point.X - place.X) * state.Size.X / place.Width, (window.Y - point.Y - place.Y) * state.Size.Y / place.Height};
}

void Screen::SetTypingPlace(const Rect& place) {
    if (!HasRealWindow() || SDL_HasScreenKeyboardSupport()) return;  // a phone may move the whole picture for it
    const Rect screen = PlaceInWindow(WindowPoints());
    const float scale = screen.Width / state.Size.X;
    // The reverse of FromWindow, for a rectangle: Y is measured from the top, so its upper edge
    // counts. With the same 2000 x 1000 screen the scale is 0.5, and a place at (200, 100) of 400
    // x 50 becomes (100, 675) of 200 x 25. One scale serves both axes since proportions are kept.
    const SDL_Rect inWindow{static_cast<int>(screen.X + place.X * scale), static_cast<int>(screen.Y + (state.Size.Y - place.Top()) * scale),
        static_cast<int>(place.Width * scale), static_cast<int>(place.Height * scale)};
    if (SDL_RectEquals(&inWindow, &state.TypingPlace)) return;
    state.TypingPlace = inWindow;
    SDL_SetTextInputRect(&inWindow);
}

// --- its picture ---

Picture Screen::Read() {
    // Called for its effect: it makes the picture if there is none, so the pointer below isn't
    // null.
    Picture();
    if (!state.Picture->IsWatched()) {
        // Without a real window the picture isn't watched, so it is watched for just one redraw
        // and read afterwards.
        state.Picture->SetWatched(true);
        Drawing::Redraw();
        state.Picture->SetWatched(false);
    }
    return Graphics::Read(*state.Picture);
}

void Screen::Save(const std::string& file) {
    if (!Graphics::IsUp()) throw InvalidOperationError("nothing is drawn, so there is no picture for " + file);
    Engine::Picture picture = Read();
    // Every fourth byte is alpha; setting it to 255 makes the saved image opaque, whatever was
    // blended into the picture.
    for (std::size_t i = 3; i < picture.Pixels.size(); i += 4) picture.Pixels[i] = 255;
    picture.Save(file);
}

// Made at the first request after a size change. Don't keep the reference over such a change,
// since Fit lets go of the picture.
const RenderTexture& Screen::Picture() {
    if (!state.Picture) {
        state.Picture = std::make_shared<RenderTexture>(Width(), Height());
        state.Picture->SetWatched(HasRealWindow());
    }
    return *state.Picture;
}

void Screen::Show() {
    // Without a window nobody else waits for the card, and what it has yet to draw would pile up.
    if (!HasRealWindow()) return Graphics::Finish();
    // Measured in pixels here, unlike the points used for the pointer, since this is where the
    // drawing lands.
    const Vector2 window = WindowPixels();
    Graphics::ShowInWindow(Picture(), PlaceInWindow(window), window);
    SDL_GL_SwapWindow(state.Window);
}

void Screen::Install() {
    // Starts from nothing, listeners included, so settings of an earlier run don't carry over.
    // With Display::None it ends there, and the size remains 1920 x 1080.
    state = {};
    Changed.Clear();
    if (Options().Screen == Display::None) return;
    OpenWindow(Options().Screen == Display::Window);
    // Needs the window that was just opened, as a visible one decides the size.
    Fit();
    Application::AddEventListener(&OnWindowEvent);
    Application::SetPictureSource({&Width, &Height, &Save});
}

void Screen::Uninstall() {
    // The order is the reverse of the setup: the picture and Graphics go while the context still
    // exists, then the context, then its window.
    state.Picture = nullptr;
    if (state.Context) {
        Graphics::Stop();
        SDL_GL_DeleteContext(state.Context);
    }
    SDL_FreeCursor(state.Cursor);
    if (state.Window) SDL_DestroyWindow(state.Window);
    state = {};
}

}
