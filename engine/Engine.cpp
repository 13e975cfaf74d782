/*
 * Starts the engine's modules in a fixed order and takes them down again in another that is not
 * simply the reverse. The options are kept in one static value that lasts until the next start.
 * Scenes go first on the way down, while the modules that their objects use are still there.
 */
#include "engine/Engine.h"

#include "engine/cloud/Cloud.h"
#include "engine/device/DeviceServices.h"
#include "engine/draw/Drawing.h"
#include "engine/input/Input.h"
#include "engine/animate/Animator.h"
#include "engine/object/Application.h"
#include "engine/object/JobPool.h"
#include "engine/object/Lifecycle.h"
#include "engine/object/Loop.h"
#include "engine/object/Memory.h"
#include "engine/object/Scene.h"
#include "engine/object/Time.h"
#include "engine/physics/Physics.h"
#include "engine/routine/RoutineRun.h"
#include "engine/routine/TweenScheduler.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/Sound.h"
#include "engine/store/Preferences.h"
#include "engine/text/Fonts.h"
#include "engine/text/Localization.h"
#include "engine/ui/Ui.h"

namespace Engine {

static EngineOptions current;

const EngineOptions& Options() { return current; }

void StartEngine(const EngineOptions& options) {
    // Stored before anything is installed, so a module that asks for Options() while it starts
    // gets the new ones.
    current = options;
    Memory::Install();
    Time::Reset();
    // Only players need the speed of worker threads. Without them a test or script meets the same game every time.
    if (options.Screen == Display::Window) JobPool::Start(2);
    Application::Start(options);
    Preferences::Install();
    // The flush is only registered here; StopEngine runs it once the scenes are closed, so
    // preferences set while objects go away are still written.
    Application::AddLastWrite(&Preferences::Flush);
    Localization::Install();
    AssetStore::Install();
    SceneLoader::Install();
    Cloud::Install();
    DeviceServices::Install();
    Drawing::Install();
    Fonts::Install();
    RoutineScheduler::Install();
    TweenScheduler::Install();
    Physics::Install();
    Animator::Install();
    Ui::Install();
    Input::Install();
    Sound::Install();
}

void StopEngine() {
    Scene::CloseAll(true);
    Lifecycle::DestroyMarked();
    Application::RunLastWrites();
    Cloud::Uninstall();
    DeviceServices::Uninstall();
    Sound::Uninstall();
    Input::Uninstall();
    Ui::Uninstall();
    Fonts::Uninstall();
    Physics::Uninstall();
    SceneLoader::Uninstall();
    TweenScheduler::Uninstall();
    RoutineScheduler::Uninstall();
    AssetStore::Uninstall();
    // A second round, for objects that were marked while the modules went down.
    Lifecycle::DestroyMarked();
    JobPool::Stop();
    Drawing::Uninstall();
    // Each start adds the modules' steps anew, so old ones must go or a second start would run
    // them twice.
    Loop::ClearSteps();
    Application::Stop();
}

}
