/*
 * Collects hooks by wave while static Startup objects are constructed, and later runs one wave's
 * hooks, each through Guard.
 */
#include "engine/object/Startup.h"

#include "engine/object/Guard.h"

#include <array>
#include <vector>

namespace Engine {

// Being local, the lists exist as soon as the first Startup object of any source file needs them.
// A further wave needs a larger array.
static std::vector<void (*)()>& Hooks(StartupWave wave) {
    static std::array<std::vector<void (*)()>, 3> hooks;
    return hooks[static_cast<std::size_t>(wave)];
}

Startup::Startup(StartupWave wave, void (*hook)()) { Hooks(wave).push_back(hook); }

void Startup::Run(StartupWave wave) {
    for (const auto hook : Hooks(wave)) Guard(hook, [] { return "start-up hook"; });
}

}
