#pragma once

namespace Engine {

enum class StartupWave {
    Resets,  // before everything: static state goes back to its first values. Tests run it between cases.
    BeforeFirstScene,
    AfterFirstScene,
};

// What runs once when the game starts, in three waves. Stands beside the class that it concerns, so nothing may rely on an order
// within a wave: `static const Engine::Startup reset(Engine::StartupWave::Resets, &Area::Init);`
// A static `Ref` needs none: it reads none as soon as its scene is gone.
class Startup {
public:
    Startup(StartupWave wave, void (*hook)());
    static void Run(StartupWave wave);
};

}
