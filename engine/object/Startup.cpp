#include "engine/object/Startup.h"

#include "engine/object/Guard.h"

#include <algorithm>
#include <array>
#include <vector>

namespace Engine {

static std::array<std::vector<void (*)()>, 3> hooks;

void Startup::Add(StartupWave wave, void (*hook)()) {
    auto& list = hooks[static_cast<std::size_t>(wave)];
    if (std::find(list.begin(), list.end(), hook) == list.end()) list.push_back(hook);
}

void Startup::Run(StartupWave wave) {
    for (const auto hook : hooks[static_cast<std::size_t>(wave)]) Guard(hook, [] { return "start-up hook"; });
}

void Startup::Clear() {
    for (auto& list : hooks) list.clear();
}

}
