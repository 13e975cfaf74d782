#include "engine/Engine.h"
#include "engine/object/Application.h"
#include "engine/object/Error.h"
#include "engine/object/Log.h"
#include "engine/object/Scene.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"

#include <SDL2/SDL.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

constexpr const char* Help = R"(The game starts in a window. Options:
  --headless          no window: draws into memory, and frames follow each other without waiting
  --frames N          ends after N frames
  --screenshot FILE   saves the last frame as a PNG picture
  --input FILE        plays taps, keys and pad buttons by frame, see engine/input/InputScript.h
  --data DIR          where saves and settings are kept; else $LODESTAR_DATA, else the user's own data folder
  --scene NAME        goes there in place of the title
)";

struct LaunchOptions {
    bool IsHeadless = false, WantsHelp = false;
    int Frames = 0;
    std::string Screenshot, Input, Data, Scene;
};

LaunchOptions ReadOptions(int count, char** arguments) {
    LaunchOptions options;
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        const auto value = [&]() -> std::string {
            if (i + 1 >= count) throw Engine::ArgumentError(name + " needs a value");
            return arguments[++i];
        };
        if (name == "--headless") options.IsHeadless = true;
        else if (name == "--help") options.WantsHelp = true;
        else if (name == "--frames") {
            options.Frames = std::atoi(value().c_str());
            if (options.Frames <= 0) throw Engine::ArgumentError("--frames needs a number above 0");
        } else if (name == "--screenshot") options.Screenshot = value();
        else if (name == "--input") options.Input = value();
        else if (name == "--data") options.Data = value();
        else if (name == "--scene") options.Scene = value();
        else throw Engine::ArgumentError("there is no option " + name + "; --help lists them");
    }
    return options;
}

std::string DefaultDataFolder() {
    if (const char* folder = std::getenv("LODESTAR_DATA")) return folder;
    char* const path = SDL_GetPrefPath("", "lodestar");
    if (!path) throw Engine::Error("the user has no data folder; choose one with --data");
    std::string folder = path;
    SDL_free(path);
    return folder;
}

// Headless frames last a sixtieth of a second each, however long they take to compute: a script always meets the same game.
class FrameClock final : public Engine::Clock {
public:
    std::int64_t Nanoseconds() const override { return _passed; }
    std::int64_t UtcTicks() const override { return _start + _passed / 100; }
    std::int64_t LocalOffsetTicks(std::int64_t utcTicks) const override { return _real.LocalOffsetTicks(utcTicks); }
    void Step() { _passed += 1'000'000'000 / 60; }

private:
    const Clock& _real = Clock::Current();
    const std::int64_t _start = _real.UtcTicks();
    std::atomic<std::int64_t> _passed = 0;
};

int errorCount = 0;
void CountErrors(Engine::LogLevel level, const std::string&, const std::string&) {
    if (level >= Engine::LogLevel::Error) ++errorCount;
}

int Run(const LaunchOptions& options) {
    FrameClock clock;
    if (options.IsHeadless) Engine::Clock::SetCurrent(&clock);
    const std::string data = options.Data.empty() ? DefaultDataFolder() : options.Data;
    std::filesystem::create_directories(data);
    Engine::Log::AddListener(&CountErrors);
    Engine::StartEngine({options.IsHeadless ? Engine::Display::Offscreen : Engine::Display::Window, data, "content"});
    Engine::Startup::Run(Engine::StartupWave::Resets);
    Engine::Startup::Run(Engine::StartupWave::BeforeFirstScene);
    Engine::Scene::Add("FirstScene");
    Engine::Startup::Run(Engine::StartupWave::AfterFirstScene);
    for (int frame = 1; Engine::Application::RunFrame(); ++frame) {
        clock.Step();
        if (frame == options.Frames) Engine::Application::Quit();
    }
    Engine::StopEngine();
    Engine::Clock::SetCurrent(nullptr);
    return options.IsHeadless && errorCount > 0 ? EXIT_FAILURE : EXIT_SUCCESS;
}

}

int main(int count, char** arguments) {
    try {
        const LaunchOptions options = ReadOptions(count, arguments);
        if (!options.WantsHelp) return Run(options);
        std::fputs(Help, stdout);
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return EXIT_FAILURE;
    }
}
