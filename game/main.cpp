/*
 * Starts the game from the command line, drives its frames and turns the outcome into an exit
 * status. The arguments become one LaunchOptions, from which Run picks the clock, data folder,
 * town and first scene. Run then starts the engine, runs the startup waves around the first scene
 * load, and loops over frames until the application says stop. Listeners installed before the
 * engine starts count logged errors and report exceptions; the count later decides the exit
 * status. Order matters in Run, since its locals are torn down in reverse: the engine stops first,
 * then the folder lock and the clock go.
 */
#include "engine/Engine.h"
#include "engine/cloud/Cloud.h"
#include "engine/device/CrashReports.h"
#include "engine/device/PhonePage.h"
#include "engine/draw/Screen.h"
#include "engine/input/InputScript.h"
#include "engine/object/Application.h"
#include "engine/object/Error.h"
#include "engine/object/Guard.h"
#include "engine/object/Log.h"
#include "engine/object/SlowFrames.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "engine/scene/SceneLoader.h"
#include "engine/store/FolderLock.h"
#include "game/core/Bootstrap.h"
#include "game/core/ContentKinds.h"
#include "game/core/CoroutineManager.h"
#include "game/core/DeploymentKeys.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/economy/Yodo1Ads.h"

#include <SDL2/SDL.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <optional>
#include <regex>
#include <set>
#include <thread>

namespace {

constexpr const char* Help = R"(The game starts in a window. Options:
  --headless          no window: draws into memory, and frames follow each other without waiting
  --in-time           without a window, too, frames wait for the machine's clock: for games that play with each other
  --frames N          ends after N frames
  --screenshot FILE   saves the last picture as PNG
  --screen 1080x2400  draws for a screen of this size, such as a phone's
  --input FILE        plays taps, keys and pad buttons by frame, see engine/input/InputScript.h
  --data DIR          where saves and settings are kept; else $LODESTAR_DATA, else the user's own data folder
  --cloud URL|DIR     where players meet: the address of a town (./host), or a folder that their games share; else $LODESTAR_CLOUD
  --offline           the phone's store and the advertisements don't answer
  --scene NAME        goes there in place of the title
  --talk NODE         opens the world with this talk, to try it at once
  --slow-frames N     steps the clock as without a window, and tells at the end what the N longest frames did; see tools/frames
  --check             reads all content, tells every mistake with its place, and ends
  --make-keys         gives a data folder without keys random ones; ./play does so
)";

// Zero, empty or unset means that the option wasn't given, and Run tests for just that; Frames at
// 0 therefore stands for no limit.
struct LaunchOptions {
    bool IsHeadless = false, IsInTime = false, IsOffline = false, WantsHelp = false, MakesKeys = false, Checks = false;
    int Frames = 0, SlowFrames = 0;
    std::optional<Engine::Screen::Device> Screen;
    std::string Screenshot, Input, Data, Cloud, Scene, Talk;
};

// "1920x1080" is a phone held sideways.
Engine::Screen::Device ReadScreen(const std::string& size) {
    int width = 0, height = 0;
    // Both numbers must be read: "1080" alone yields one and is refused, as are zero and negative
    // sizes.
    if (std::sscanf(size.c_str(), "%dx%d", &width, &height) != 2 || width <= 0 || height <= 0)
        throw Engine::ArgumentError("--screen needs a size such as 1080x2400");
    // The device is described upright, with the turn kept apart: 1920x1080 gives width 1080,
    // height 1920 and LandscapeLeft. A square counts as portrait.
    if (width > height) return {height, width, {}, Engine::DeviceOrientation::LandscapeLeft};
    return {width, height, {}, Engine::DeviceOrientation::Portrait};
}

// Reads from left to right, so where an option is repeated the later value wins. Unknown names
// throw rather than being skipped.
LaunchOptions ReadOptions(int count, char** arguments) {
    LaunchOptions options;
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        // Takes the following argument and moves i onto it, so the loop doesn't read the value as
        // an option. Call it once per option; a second call would swallow the next argument.
        const auto value = [&]() -> std::string {
            if (i + 1 >= count) throw Engine::ArgumentError(name + " needs a value");
            return arguments[++i];
        };
        if (name == "--headless") options.IsHeadless = true;
        else if (name == "--in-time") options.IsInTime = true;
        else if (name == "--help") options.WantsHelp = true;
        else if (name == "--make-keys") options.MakesKeys = true;
        else if (name == "--frames") {
            options.Frames = std::atoi(value().c_str());
            // atoi gives 0 for text that is no number, so "--frames abc" ends here too instead of
            // running without a limit.
            if (options.Frames <= 0) throw Engine::ArgumentError("--frames needs a number above 0");
        } else if (name == "--slow-frames") options.SlowFrames = std::atoi(value().c_str());
        else if (name == "--screen") options.Screen = ReadScreen(value());
        else if (name == "--screenshot") options.Screenshot = value();
        else if (name == "--input") options.Input = value();
        else if (name == "--data") options.Data = value();
        else if (name == "--cloud") options.Cloud = value();
        else if (name == "--offline") options.IsOffline = true;
        else if (name == "--scene") options.Scene = value();
        else if (name == "--talk") {
            options.Talk = value();
            // The talk needs the world, so this sets the scene as well; a --scene further right
            // still replaces it.
            options.Scene = "WorldScene";
        } else if (name == "--check") options.Checks = options.IsHeadless = true;
        else throw Engine::ArgumentError("there is no option " + name + "; --help lists them");
    }
    return options;
}

std::string DefaultDataFolder() {
    if (const char* folder = std::getenv("LODESTAR_DATA")) return folder;
    // SDL allocates this path, so it is copied into a string before SDL_free releases it.
    char* const path = SDL_GetPrefPath("", "lodestar");
    if (!path) throw Engine::Error("the user has no data folder; choose one with --data");
    std::string folder = path;
    SDL_free(path);
    return folder;
}

// The option goes before the environment variable. An empty result means that neither names a
// town, and Run then falls back on the one in the deployment keys.
std::string TownOf(const LaunchOptions& options) {
    const char* usual = std::getenv("LODESTAR_CLOUD");
    // Without the variable, usual is null and must not become a string; the !usual test picks the
    // empty option instead.
    const std::string town = !options.Cloud.empty() || !usual ? options.Cloud : usual;
    // "town.example.org:4000" would be a folder in which nobody else ever comes.
    static const std::regex HasPortOnly(R"([^/]+:\d+/?)");
    // Addresses with a scheme contain slashes before the port and so don't match. A folder that
    // really bears such a name is let through if it already exists.
    if (std::regex_match(town, HasPortOnly) && !std::filesystem::exists(town))
        throw Engine::ArgumentError("\"" + town + "\" is no address: a town's begins with https://, or with http:// on this machine");
    return town;
}

// Content lies beside the program, or where the project keeps it.
std::vector<std::string> ContentFolders() {
    char* const path = SDL_GetBasePath();
    // SDL may return null here; the folders are then relative to the working directory. SDL_free
    // accepts null.
    const std::filesystem::path program = path ? path : "";
    SDL_free(path);
    return {(program / "content").string(), (program / "../../content").lexically_normal().string()};
}

// Headless frames last a sixtieth of a second each, however long they take to compute: a script always meets the same game. In time they
// last as long as they do, and at least that: games that meet each other must agree on what is late.
class FrameClock final : public Engine::Clock {
public:
    explicit FrameClock(bool isInTime) : _isInTime(isInTime) {}
    std::int64_t Nanoseconds() const override { return _passed; }
    // A tick is 100 nanoseconds, so one frame of 16,666,666 ns moves the date by about 166,666
    // ticks from the real time of the start.
    std::int64_t UtcTicks() const override { return _start + _passed / 100; }
    std::int64_t LocalOffsetTicks(std::int64_t utcTicks) const override { return _real.LocalOffsetTicks(utcTicks); }
    // Call once after each frame; between calls the time stands still, so everything within a
    // frame reads the same moment.
    void Step() {
        _passed += 1'000'000'000 / 60;
        if (!_isInTime) return;
        const std::int64_t due = _begin + _passed, now = _real.Nanoseconds();
        // In time, a frame done after 10 ms sleeps for about 6.7 ms more. One that took 30 ms
        // moves the clock to 30 ms instead, so the next is due at about 46.7 ms and no burst of
        // short frames makes up the delay.
        if (now < due) std::this_thread::sleep_for(std::chrono::nanoseconds(due - now));
        else _passed = now - _begin;
    }

private:
    const bool _isInTime;
    // Holds the clock that is current at construction, so a FrameClock must be built before it is
    // made current itself, or it would ask itself for the time. The members below read from it and
    // must stay declared after it.
    const Clock& _real = Clock::Current();
    const std::int64_t _start = _real.UtcTicks(), _begin = _real.Nanoseconds();
    // Atomic so that other threads may read the time while Step moves it.
    std::atomic<std::int64_t> _passed = 0;
};

int errorCount = 0;
void CountErrors(Engine::LogLevel level, const std::string&, const std::string&) {
    if (level >= Engine::LogLevel::Error) ++errorCount;
}

// What broke without ending the game reaches its makers as well. What breaks in every frame does so once.
void ReportError(const std::exception& error, std::string_view where) {
    static std::mutex mutex;
    static std::set<std::string> known;
    const std::string report = Engine::Describe(error) + " in " + std::string(where);
    const std::lock_guard lock(mutex);
    // insert tells whether the text is new, so the same error from the same place is sent once per
    // run of the program. The mutex guards the set when several threads report.
    if (known.insert(report).second) Engine::CrashReports::Get().NonFatal(report);
}

// Takes the engine down however the game ends.
struct EngineRun {
    explicit EngineRun(const Engine::EngineOptions& options) { Engine::StartEngine(options); }
    ~EngineRun() {
        Engine::StopEngine();
        // The clock in use may be a local of Run that is about to be destroyed, so it is let go
        // here, after the engine's last use of it.
        Engine::Clock::SetCurrent(nullptr);
    }
    // A copy would stop the engine a second time.
    EngineRun(const EngineRun&) = delete;
    EngineRun& operator=(const EngineRun&) = delete;
};

// The node is taken by value because the coroutine keeps its own copy across the waits; a
// reference could outlive its string.
Engine::Routine BeginTalk(std::string node) {
    co_await Engine::Until([] { return Services::Instance && !Services::IsStarting; });
    Ads::Yodo1Ads::Instance->Initialize();  // as the title does, which was left out
    co_await Engine::Seconds(1);
    Services::Instance->DialogueRunner->StartDialogue(node);
}

void Run(const LaunchOptions& options) {
    Engine::InputScript script = options.Input.empty() ? Engine::InputScript("") : Engine::InputScript::Load(options.Input);
    FrameClock clock(options.IsInTime);
    const bool isWatched = !options.IsHeadless && options.SlowFrames == 0;
    // With a window and no --slow-frames the machine's own clock stays current; otherwise time
    // moves by Step alone.
    if (!isWatched) Engine::Clock::SetCurrent(&clock);
    if (options.SlowFrames > 0) Engine::SlowFrames::Watch();
    const std::string data = options.Data.empty() ? DefaultDataFolder() : options.Data;
    std::filesystem::create_directories(data);
    // Held until Run returns, and released after the engine has stopped because it is declared
    // before it.
    const Engine::FolderLock lock(data);
    Engine::Log::AddListener(&CountErrors);
    Engine::Errors::SetListener(&ReportError);

    const EngineRun engine(
        {options.IsHeadless ? Engine::Display::Offscreen : Engine::Display::Window, data, ContentFolders(), TownOf(options)});
    Engine::PhonePage::AsksTester = true;
    Engine::PhonePage::IsOffline = options.IsOffline;
    if (options.Screen) Engine::Screen::Simulate(options.Screen);
    // Missing keys are made before Get reads them below.
    if (options.MakesKeys) Core::DeploymentKeys::CreateMissing();
    const auto& keys = Core::DeploymentKeys::Get();
    if (TownOf(options).empty() && !keys.Town.empty()) Engine::Cloud::GoTo(keys.Town);
    Engine::Startup::Run(Engine::StartupWave::Resets);
    // Leaves before any scene loads. Since --check implies headless, errors logged on the way make
    // the program's exit status a failure.
    if (options.Checks) return Content::CheckAll();
    Engine::Startup::Run(Engine::StartupWave::BeforeFirstScene);
    if (!options.Scene.empty()) Core::Bootstrap::SCENE_TO_LOAD = options.Scene;
    Engine::SceneLoader::Load("FirstScene");
    // Finishes the pending load, so that the next wave finds the first scene in place.
    Engine::SceneLoader::FinishAll();
    Engine::Startup::Run(Engine::StartupWave::AfterFirstScene);
    if (!options.Talk.empty()) Util::CoroutineManager::CoroutineManager::StartRoutine(BeginTalk(options.Talk));

    if (options.IsHeadless && options.Frames == 0 && options.Input.empty())
        std::fputs("The game runs without a window until it is stopped. --frames N or --input FILE gives it an end.\n", stderr);
    // A game that nobody watches ends with its script.
    const bool endsWithScript = !isWatched && options.Frames == 0 && !options.Input.empty();
    for (int frame = 1;; ++frame) {
        script.Play();
        if (!Engine::Application::RunFrame()) break;
        clock.Step();
        // Quit doesn't leave the loop itself; the next RunFrame does by returning false. With
        // Frames at 0 the comparison never holds, as frame starts at 1.
        if (endsWithScript ? script.HasEnded() : frame == options.Frames) Engine::Application::Quit();
    }
    // Must come before Run returns, while the engine still exists to hold the picture.
    if (!options.Screenshot.empty()) Engine::Application::SavePicture(options.Screenshot);
    std::fputs(Engine::SlowFrames::Tell(options.SlowFrames).c_str(), stdout);
}

}

int main(int count, char** arguments) {
    try {
        const LaunchOptions options = ReadOptions(count, arguments);
        if (options.WantsHelp) std::fputs(Help, stdout);
        else Run(options);
        // Whoever drives the game from outside learns of every error.
        return (options.IsHeadless || !options.Input.empty()) && errorCount > 0 ? EXIT_FAILURE : EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        // Reached for bad options as well as for failures in Run, whose engine has by then been
        // stopped by unwinding.
        return EXIT_FAILURE;
    }
}
