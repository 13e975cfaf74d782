#pragma once
#include <string>
#include <vector>

namespace Engine {

// How to run: a window for players, a hidden screen for scripts, no drawing at all for most tests.
enum class Display { Window, Offscreen, None };

struct EngineOptions {
    Display Screen = Display::Window;
    std::string DataFolder;  // saves and preferences
    // Where content lies: the designers' folder, and what the build made of it. The first that has a file gives it.
    std::vector<std::string> ContentFolders;
    // The embedded backend's data: players of games that share the folder meet. Left out: a folder within the player's own.
    std::string CloudFolder = "";
};

// Brings all modules up, each adding its steps to the frame, and takes them down again. Tests do so for every case.
void StartEngine(const EngineOptions& options);
void StopEngine();
const EngineOptions& Options();

}
