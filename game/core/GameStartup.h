#pragma once

namespace Core {

// Registers what the game does at the start of a run: static state goes back to its first values, services that need no scene
// begin. Called once by the program, and by tests.
void RegisterGameStartup();

}
