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
    // Where players meet: the address of a town ("https://town.example.org:4000"), or a folder for the embedded backend, which other games
    // may use, too. Left out: a folder within the player's own.
    std::string Cloud = "";
};

// Brings all modules up, each adding its steps to the frame, and takes them down again. Tests do so for every case.
void StartEngine(const EngineOptions& options);
void StopEngine();
const EngineOptions& Options();

}
