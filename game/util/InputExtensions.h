#pragma once
#include "engine/object/Shared.h"

namespace Engine {
class InputAction;
}

namespace Util::ExtensionMethods {

// One press, one effect: who acts on it consumes it, and nobody else sees it in this frame.
struct InputExtensions {
    static bool Triggered(const Engine::Shared<Engine::InputAction>& action);
    static void Consume(const Engine::Shared<Engine::InputAction>& action);
    static void Consume(const Engine::InputAction& action);
    static void Init();
};

}
