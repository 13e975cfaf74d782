#pragma once
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"

namespace Engine {
class ParticleSystem;
}

namespace Util::ExtensionMethods {

struct ParticleSystemExtensions {
    // Lets the particles play out, those of systems below it too, and switches the object off then. Ends with the system.
    static Engine::Routine StopEmittingThenDisableRoutine(Engine::Ref<Engine::ParticleSystem> system);
};

}
