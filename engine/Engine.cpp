#include "engine/Engine.h"

#include "engine/object/Application.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Loop.h"
#include "engine/object/Scene.h"
#include "engine/object/Time.h"
#include "engine/routine/RoutineRun.h"
#include "engine/routine/TweenScheduler.h"

namespace Engine {

static EngineOptions current;

const EngineOptions& Options() { return current; }

void StartEngine(const EngineOptions& options) {
    current = options;
    Time::Reset();
    Application::Start(options);
    RoutineScheduler::Install();
    TweenScheduler::Install();
}

void StopEngine() {
    Scene::CloseAll(true);
    Lifecycle::DestroyMarked();
    Application::RunLastWrites();
    TweenScheduler::Uninstall();
    RoutineScheduler::Uninstall();
    Loop::ClearSteps();
    Application::Stop();
}

}
