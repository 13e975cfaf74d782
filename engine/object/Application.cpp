/*
 * Turns the system's events into pause, focus and quit, and paces the frames between them. The
 * caller repeats RunFrame until it returns false; each call empties the event queue, passes
 * changes on to Lifecycle, then waits its time and runs Loop. One record holds the shared state.
 * Start and Stop both reset it, so settings and registrations have to come after Start. Without a
 * window, clipboard texts and addresses only go into that record, and frames follow each other
 * without a wait.
 */
#include "engine/object/Application.h"

#include "engine/Engine.h"
#include "engine/object/Error.h"
#include "engine/object/Guard.h"
#include "engine/object/Guid.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Log.h"
#include "engine/object/Loop.h"
#include "engine/object/Time.h"

#include <SDL2/SDL.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

namespace Engine {

namespace {

// Start and Stop assign a fresh one as a whole, so a new field needs a default that suits a
// program just started.
struct State {
    Display Screen = Display::None;
    std::string DataFolder, DeviceId, Clipboard;
    std::vector<std::string> OpenedAddresses;
    std::vector<void (*)(const SDL_Event&)> Listeners;
    std::vector<void (*)()> LastWrites;
    int TargetFrameRate = 60;
    Application::PictureSource Picture;
    bool KeepsAwake = false;
    bool IsPaused = false, HasFocus = true, IsQuitting = false;
    std::chrono::steady_clock::time_point NextFrame;
};
State state;
// Kept out of State, so that a later Start or Stop doesn't undo SetProcessEnd.
void (*processEnd)() = nullptr;

bool HasWindow() { return state.Screen == Display::Window; }

// The file gives kilobytes: "MemTotal:  8000000 kB" becomes 7812 megabytes. The number is read
// right behind the name, where strtoll skips the blanks and stops before the unit. Without the
// file or the name the answer is -1.
int MemoryFigure(const char* name) {
    std::ifstream file("/proc/meminfo");
    std::string line;
    while (std::getline(file, line))
        if (line.starts_with(name)) return static_cast<int>(std::strtoll(line.c_str() + std::string_view(name).size(), nullptr, 10) / 1024);
    return -1;
}

void TakeEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT: Application::Quit(); break;
        case SDL_APP_WILLENTERBACKGROUND: Application::SetPaused(true); break;
        case SDL_APP_DIDENTERFOREGROUND: Application::SetPaused(false); break;
        case SDL_WINDOWEVENT:
            switch (event.window.event) {
                case SDL_WINDOWEVENT_MINIMIZED: Application::SetPaused(true); break;
                case SDL_WINDOWEVENT_RESTORED: Application::SetPaused(false); break;
                case SDL_WINDOWEVENT_FOCUS_LOST: Application::SetFocused(false); break;
                case SDL_WINDOWEVENT_FOCUS_GAINED: Application::SetFocused(true); break;
                default: break;
            }
            break;
        default: break;
    }
    // Listeners come after the switch, so they already find the new pause, focus or quit state.
    // Each has a Guard of its own.
    for (const auto listener : state.Listeners) Guard([&] { listener(event); }, [] { return "a listener of system events"; });
}

void WaitForNextFrame() {
    if (!HasWindow() || state.TargetFrameRate <= 0) return;
    const auto now = std::chrono::steady_clock::now();
    // At 60 frames a second this is 16,666,666 nanoseconds. The division needs the check for zero
    // above.
    const std::chrono::nanoseconds length(1'000'000'000 / state.TargetFrameRate);
    // After a slow frame the next ones keep their distance instead of catching up.
    if (state.NextFrame < now) state.NextFrame = now;
    std::this_thread::sleep_until(state.NextFrame);
    // Counted from the planned time, not from when the sleep ended, so small oversleeping doesn't
    // add up over the frames.
    state.NextFrame += length;
}

}

Application::Simulation Application::Simulated;

// --- the program and its device ---

const std::string& Application::Version() {
    static const std::string version = GAME_VERSION;
    return version;
}

const std::string& Application::PackageId() {
    static const std::string id = GAME_PACKAGE;
    return id;
}

const std::string& Application::DataFolder() { return state.DataFolder; }

const std::string& Application::DeviceId() {
    // Memory first, then the file, then a new id. The reference points into the shared state, so
    // its text doesn't outlast the next Start or Stop.
    if (!state.DeviceId.empty()) return state.DeviceId;
    const auto path = std::filesystem::path(state.DataFolder) / "device-id";
    std::string text;
    std::ifstream(path) >> text;
    if (Guid::Parse(text).IsEmpty()) {
        text = Guid::New().ToText();
        // A failed write is no error: the new id holds for this run, but the next run won't find
        // it.
        if (!(std::ofstream(path) << text << '\n')) Log::Warning("the device id could not be kept in {0}", path.string());
    }
    state.DeviceId = text;
    return state.DeviceId;
}

bool Application::IsMobile() {
#ifdef __ANDROID__
    return Simulated.IsMobile.value_or(true);
#else
    return Simulated.IsMobile.value_or(false);
#endif
}

// Asks the optional first instead of using value_or, which would read the file even when the
// figure is simulated.
int Application::TotalMemory() { return Simulated.TotalMemory ? *Simulated.TotalMemory : MemoryFigure("MemTotal:"); }
int Application::AvailableMemory() { return Simulated.AvailableMemory ? *Simulated.AvailableMemory : MemoryFigure("MemAvailable:"); }

std::string Application::Culture() {
    if (Simulated.Culture) return *Simulated.Culture;
    // SDL lists the preferred locales best first, so the first entry decides: "de" with "AT" gives
    // "de-AT", "de" without a country stays "de". The list is one allocation, freed by one call,
    // and may be null.
    SDL_Locale* const locales = SDL_GetPreferredLocales();
    std::string culture = "en";
    if (locales && locales->language) {
        culture = locales->language;
        if (locales->country) culture += std::string("-") + locales->country;
    }
    SDL_free(locales);
    return culture;
}

int Application::TargetFrameRate() { return state.TargetFrameRate; }
void Application::SetTargetFrameRate(int framesPerSecond) { state.TargetFrameRate = framesPerSecond; }

bool Application::KeepsAwake() { return state.KeepsAwake; }
void Application::SetKeepsAwake(bool keepsAwake) {
    // Noted even without a window, so KeepsAwake answers the same everywhere.
    state.KeepsAwake = keepsAwake;
    if (!HasWindow()) return;
    if (keepsAwake) SDL_DisableScreenSaver();
    else SDL_EnableScreenSaver();
}

std::string Application::Clipboard() {
    if (!HasWindow()) return state.Clipboard;
    // SDL hands over a text that the caller owns, so it is copied before SDL_free.
    char* const text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void Application::SetClipboard(const std::string& text) {
    // Kept here too, since this is what Clipboard returns when there is no window.
    state.Clipboard = text;
    if (HasWindow() && SDL_SetClipboardText(text.c_str()) != 0) Log::Warning("the clipboard took no text: {0}", SDL_GetError());
}

void Application::OpenAddress(const std::string& address) {
    // Noted before the attempt, so the list also holds addresses that failed to open.
    state.OpenedAddresses.push_back(address);
    if (HasWindow() && SDL_OpenURL(address.c_str()) != 0) Log::Warning("{0} could not be opened: {1}", address, SDL_GetError());
}

void Application::OpenStorePage() { OpenAddress("market://details?id=" + PackageId()); }
const std::vector<std::string>& Application::OpenedAddresses() { return state.OpenedAddresses; }

// --- its life ---

bool Application::RunFrame() {
    if (state.Screen != Display::None) {
        // While paused this sleeps up to a tenth of a second instead of spinning. With nullptr the
        // event stays in the queue, and the loop below takes it.
        if (state.IsPaused) SDL_WaitEventTimeout(nullptr, 100);
        SDL_Event event;
        while (SDL_PollEvent(&event)) TakeEvent(event);
    }
    // Asked after the events, so a quit or pause that has just arrived already keeps this frame
    // from running.
    if (!state.IsQuitting && !state.IsPaused) {
        WaitForNextFrame();
        Loop::RunFrame();
    }
    // Asked again because the frame itself may have called Quit. The callbacks run on every call
    // that gets here, so the caller has to stop at the first false.
    if (!state.IsQuitting) return true;
    Lifecycle::ApplicationQuit();
    return false;
}

bool Application::IsPaused() { return state.IsPaused; }
bool Application::HasFocus() { return state.HasFocus; }

void Application::SetPaused(bool isPaused) {
    // Minimizing and going to the background can both report the same pause; only the first one
    // counts.
    if (state.IsPaused == isPaused) return;
    state.IsPaused = isPaused;
    // Before the callbacks, so that Time has dealt with the pause by the time components hear of
    // the return.
    if (!isPaused) Time::LeaveOutPause();
    Lifecycle::ApplicationPaused(isPaused);
    // After the callbacks, so that whatever they change on pausing is still written.
    if (isPaused) RunLastWrites();
}

void Application::SetFocused(bool hasFocus) {
    if (state.HasFocus == hasFocus) return;
    state.HasFocus = hasFocus;
    Lifecycle::ApplicationFocused(hasFocus);
}

void Application::Quit() { state.IsQuitting = true; }
bool Application::IsQuitting() { return state.IsQuitting; }

void Application::EndAtOnce() {
    RunLastWrites();
    // A replacement may return, and then EndAtOnce returns to its caller as well. _Exit runs
    // neither destructors nor exit handlers, which is why the last writes go first.
    if (processEnd) processEnd();
    else std::_Exit(EXIT_SUCCESS);
}

void Application::SetProcessEnd(void (*end)()) { processEnd = end; }
void Application::AddLastWrite(void (*write)()) { state.LastWrites.push_back(write); }
void Application::RunLastWrites() {
    for (const auto write : state.LastWrites) Guard(write, [] { return "last write"; });
}

void Application::AddEventListener(void (*listener)(const SDL_Event& event)) { state.Listeners.push_back(listener); }

void Application::SetPictureSource(const PictureSource& source) { state.Picture = source; }
// Without a drawing module a size of 1920 by 1080 is assumed, so layout can still be computed.
// SavePicture has no such substitute and throws.
int Application::PictureWidth() { return state.Picture.Width ? state.Picture.Width() : 1920; }
int Application::PictureHeight() { return state.Picture.Height ? state.Picture.Height() : 1080; }
void Application::SavePicture(const std::string& file) {
    if (!state.Picture.Save) throw InvalidOperationError("nothing is drawn, so there is no picture for " + file);
    state.Picture.Save(file);
}

void Application::Start(const EngineOptions& options) {
    // Also drops listeners, last writes and the picture source of an earlier run; they have to be
    // registered again.
    state = {};
    Simulated = {};
    state.Screen = options.Screen;
    state.DataFolder = options.DataFolder;
    if (options.Screen == Display::None) return;
    // Has to precede the init, where SDL chooses its driver. The override priority also beats a
    // driver set in the environment.
    if (options.Screen == Display::Offscreen) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) throw Error(Format("no screen can be opened: {0}", SDL_GetError()));
}

void Application::Stop() {
    // Reads Screen before the reset below forgets whether SDL was started.
    if (state.Screen != Display::None) SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
    state = {};
}

}
