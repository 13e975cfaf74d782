#pragma once
#include <string>
#include <vector>

namespace Engine {

// How to run: a window for players, a hidden screen for scripts, no drawing at all for most tests.
enum class Display { Window, Offscreen, None };

struct EngineOptions {
    Display Screen = Display::Window;
    std::string DataFolder;        // saves, preferences and the embedded backend's data
    // Where content lies: the designers' folder, and what the build made of it. The first that has a file gives it.
    std::vector<std::string> ContentFolders;
};

// Brings all modules up, each adding its steps to the frame, and takes them down again. Tests do so for every case.
void StartEngine(const EngineOptions& options);
void StopEngine();
const EngineOptions& Options();

}
