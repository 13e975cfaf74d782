/*
 * Takes the game from its boot scene to the scene named in SCENE_TO_LOAD. Bootstrap claims the
 * single instance, follows scene changes for the crash reports, sets the frame rate and runs the
 * loading routine. The routine waits for text assets, localization and the locale's font before it
 * loads the scene. SCENE_TO_LOAD is shared and static, so another target must be set before the
 * routine reads it.
 */
#include "game/core/Bootstrap.h"

#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/object/Application.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "engine/scene/SceneLoader.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "game/core/Analytics.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/Settings.h"
#include "game/core/TextRendererResourcesAPI.h"
#include "game/ui/framework/GlobalCanvas.h"

REFLECT(Core::Bootstrap, Engine::Component)
    FIELD(_cursorTexture)
    OPERATION(LoadStartScene)
END
REFLECT(Core::FirstScene, Engine::Component)
    FIELD(_bootSceneReference)
END
REFLECT(Util::DoNotDestroyOnLoad, Engine::Component)
END

namespace Core {

using ::Util::Analytics;
using Engine::SceneLoader;

static constexpr const char* StartScene = "StartScene";
// In seconds of real time.
static constexpr float StartSceneLoadTimeout = 30;

Engine::Ref<Bootstrap> Bootstrap::Instance;
std::string Bootstrap::SCENE_TO_LOAD = StartScene;

void Bootstrap::Init() {
    Instance = nullptr;
    SCENE_TO_LOAD = StartScene;
}
// Registered for the reset wave, so that a run doesn't begin with the instance or scene name of an
// earlier one.
static const Engine::Startup reset(Engine::StartupWave::Resets, &Bootstrap::Init);
bool Bootstrap::OpensWithTitle() { return SCENE_TO_LOAD == StartScene; }

void Bootstrap::OnCreated() {
    Component::OnCreated();
    // A Bootstrap that can't claim the instance stops here and doesn't subscribe, so scene changes
    // aren't logged twice.
    if (!ClaimInstance(Instance)) return;
    if (_cursorTexture) Engine::Screen::SetCursor(_cursorTexture);
    SceneLoader::SceneOpened.Add(Engine::Bind<&Bootstrap::OnSceneLoaded>(this));
    SceneLoader::SceneClosed.Add(Engine::Bind<&Bootstrap::OnSceneUnloaded>(this));
    SceneLoader::ActiveSceneChanged.Add(Engine::Bind<&Bootstrap::OnActiveSceneChanged>(this));
    // Scenes opened before the handlers were added reach none of them, so the key is first set by
    // hand.
    Analytics::UpdateCurrentScenesCrashlyticsKey();
}

void Bootstrap::OnSceneLoaded(std::string name) {
    Analytics::LogToCrashlytics("Loaded scene: " + name);
    Analytics::UpdateCurrentScenesCrashlyticsKey();
}
void Bootstrap::OnSceneUnloaded(std::string name) {
    Analytics::LogToCrashlytics("Unloaded scene: " + name);
    Analytics::UpdateCurrentScenesCrashlyticsKey();
}
// The set of open scenes stays the same, but the "active" mark in the key moves to another one.
void Bootstrap::OnActiveSceneChanged(std::string) { Analytics::UpdateCurrentScenesCrashlyticsKey(); }

void Bootstrap::OnStarted() {
    Component::OnStarted();
    Engine::Application::SetTargetFrameRate(::Settings::SixtyFrames.IsOn() ? 60 : 30);
    // Started in any other scene, it sets the frame rate and loads nothing.
    if (Engine::Scene::Active().Name() != "BootScene") return;
    // The game opens with a picture, which the title takes away.
    if (const auto canvas = ::UI::GlobalCanvas::Instance; canvas && OpensWithTitle()) canvas->FadeInLoadingScreen(0);
    LoadStartScene();
}

void Bootstrap::OnApplicationQuit() {
    Component::OnApplicationQuit();
    ::Util::LocaleFontFallbacks::Restore();
}

void Bootstrap::LoadStartScene() { StartRoutine(LoadStartSceneRoutine()); }

Engine::Routine Bootstrap::LoadStartSceneRoutine() {
    // Started without waiting, so that it runs alongside the localization. It is awaited only
    // before the scene loads.
    const auto preload = StartRoutine(::Util::TextRendererInitializer::PreloadAssets());
    co_await Engine::Localization::Ready();
    // The selected locale is asked for after localization is ready, so these two waits can't be
    // swapped.
    co_await ::Util::LocaleFontFallbacks::WaitForLocaleFont(Engine::Localization::SelectedLocale().Code);
    co_await preload;

    Analytics::LogToCrashlytics("Loading scene: " + SCENE_TO_LOAD);
    const auto load = SceneLoader::Load(SCENE_TO_LOAD);
    // Measured in real time, so a slowed or stopped game clock can't stretch the limit. Passing it
    // cancels nothing; it only ends the wait and sends a report.
    const double deadline = Engine::Time::RealSinceStart() + static_cast<double>(StartSceneLoadTimeout);
    while (!load.IsDone() && Engine::Time::RealSinceStart() < deadline) co_await Engine::NextFrame();
    // A load still running is reported with its progress, a finished one only if it failed.
    // Success is silent.
    if (!load.IsDone())
        Analytics::LogExceptionToCrashlytics(
            Engine::Format("Bootstrap: '{0}' has not loaded after {1} seconds, the scene loader is stalled at {2}.", SCENE_TO_LOAD,
                StartSceneLoadTimeout, Engine::FormatNumber(load.Progress(), "P0")));
    else if (!load.HasSucceeded())
        Analytics::LogExceptionToCrashlytics(Engine::Format("Bootstrap: failed to load '{0}' - {1}", SCENE_TO_LOAD, load.Error()));
}

void FirstScene::OnStarted() {
    Component::OnStarted();
    SceneLoader::Load(_bootSceneReference);
}

}

namespace Util {

void DoNotDestroyOnLoad::OnCreated() {
    Component::OnCreated();
    // Applies to the object that carries this component.
    Owner().SurviveSceneLoads();
}

}
