#include "engine/Engine.h"

#include "engine/object/Lifecycle.h"
#include "engine/object/Loop.h"
#include "engine/object/Scene.h"
#include "engine/object/Time.h"

namespace Engine {

static EngineOptions current;

const EngineOptions& Options() { return current; }

void StartEngine(const EngineOptions& options) {
    current = options;
    Time::Reset();
    // Each module's installation goes here, one line each, in the order of the modules.
}

void StopEngine() {
    Scene::CloseAll(true);
    Lifecycle::DestroyMarked();
    // Modules go in the opposite order.
    Loop::ClearSteps();
}

}
