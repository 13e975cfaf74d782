#pragma once

namespace Engine {

// Functions without arguments that run once when the game starts, in three waves. Registered explicitly by the module that
// owns them (Game's RegisterStartup), since the linker may drop a static initialiser.
enum class StartupWave {
    Resets,  // before everything: static state goes back to its first values. Tests run it between cases.
    BeforeFirstScene,
    AfterFirstScene,
};

class Startup {
public:
    static void Add(StartupWave wave, void (*hook)());
    static void Run(StartupWave wave);
    static void Clear();
};

}
