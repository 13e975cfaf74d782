/*
 * Stops a particle system, waits until it and the active systems below it have played out, and
 * then switches its object off.
 */
#include "game/util/ParticleSystemExtensions.h"

#include "engine/draw/ParticleSystem.h"

namespace Util::ExtensionMethods {

using System = Engine::Ref<Engine::ParticleSystem>;

Engine::Routine ParticleSystemExtensions::StopEmittingThenDisableRoutine(System system) {
    if (!system) co_return;
    const auto hasPlayedOut = [](const System& one) { return !one || one->LiveCount() == 0 || !one->Owner().IsActiveInHierarchy(); };
    system->StopEmitting();
    // Collected once before the waiting, so systems that are added later aren't waited for.
    const auto all = Engine::ParticleSystem::ActiveBelow(system->Owner());
    co_await Engine::Until([&] { return hasPlayedOut(system); });
    // One after another is enough: a system that has finished meanwhile holds nothing up.
    for (const System& one : all) co_await Engine::Until([&] { return hasPlayedOut(one); });
    if (system) system->Owner().SetActive(false);
}

}
