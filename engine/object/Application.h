#pragma once
#include <optional>
#include <string>
#include <vector>

union SDL_Event;

namespace Engine {

struct EngineOptions;

// The running program, the device it runs on, and its life: frames, pause, focus, quit.
class Application {
public:
    // Dotted numbers, "1.5.0": saves are migrated by comparing them.
    static const std::string& Version();
    static const std::string& PackageId();
    static const std::string& DataFolder();

    // --- the device ---
    static bool IsMobile();
    // The same for every run on this device: made once and kept in the data folder.
    static const std::string& DeviceId();
    static int TotalMemory();  // megabytes; -1 when unknown
    static int AvailableMemory();
    // The language of the device's own menus: "de-AT".
    static std::string Culture();

    // What a test or a tool pretends. Everything left out is the real device's; the engine's start clears it.
    struct Simulation {
        std::optional<bool> IsMobile;
        std::optional<int> TotalMemory, AvailableMemory;
        std::optional<std::string> Culture;
    };
    static Simulation Simulated;

    static int TargetFrameRate();  // frames a second at most; 0: as many as the screen shows
    static void SetTargetFrameRate(int framesPerSecond);
    static bool KeepsAwake();  // the screen stays on while nobody touches it
    static void SetKeepsAwake(bool keepsAwake);
    static std::string Clipboard();
    static void SetClipboard(const std::string& text);
    // In the system's browser. Without a window it is only noted.
    static void OpenAddress(const std::string& address);
    static void OpenStorePage();  // this game's
    static const std::vector<std::string>& OpenedAddresses();

    // --- its life ---
    // Takes the system's events and runs one frame in its time; no frame while paused. False once the game shall end.
    static bool RunFrame();
    static bool IsPaused();
    static bool HasFocus();
    static void SetPaused(bool isPaused);  // runs OnApplicationPaused of all components, only on a change
    static void SetFocused(bool hasFocus);
    // The game ends after this frame: quit callbacks, then the scenes go with "disabled" and "destroyed".
    static void Quit();
    static bool IsQuitting();
    // Ends the process here and now; no callback runs but the last writes.
    static void EndAtOnce();
    static void SetProcessEnd(void (*end)());  // in place of the real end, for tests; none: the real one
    // For what must not be lost, such as preferences: called at each pause and before every end.
    static void AddLastWrite(void (*write)());
    static void RunLastWrites();

    // Whoever wants the window system's events (SDL) gets each of them, before the frame begins. Only note them there: the
    // game hears of them in the frame's input step.
    static void AddEventListener(void (*listener)(const SDL_Event& event));

    // The drawing module says how large its picture is and how to save it; scripts and tests ask here.
    struct PictureSource {
        int (*Width)() = nullptr;
        int (*Height)() = nullptr;
        void (*Save)(const std::string& file) = nullptr;  // as PNG; raises an error when it can't
    };
    static void SetPictureSource(const PictureSource& source);
    static int PictureWidth();
    static int PictureHeight();
    static void SavePicture(const std::string& file);

    // The engine's part. After Start SDL's video is up, on the hidden "offscreen" driver if there shall be no window.
    static void Start(const EngineOptions& options);
    static void Stop();
};

}
