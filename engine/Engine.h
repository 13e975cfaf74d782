#pragma once
#include <string>

namespace Engine {

// How to run: a window for players, a hidden screen for scripts, no drawing at all for most tests.
enum class Display { Window, Offscreen, None };

struct EngineOptions {
    Display Screen = Display::Window;
    std::string DataFolder;        // saves, preferences and the embedded backend's data
    std::string ContentFolder;     // what the build made of content/, beside the text files themselves
};

// Brings all modules up, each adding its steps to the frame, and takes them down again. Tests do so for every case.
void StartEngine(const EngineOptions& options);
void StopEngine();
const EngineOptions& Options();

}
