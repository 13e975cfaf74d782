/*
 * Starts and stops staged scenes and keeps the shared list of those that run. StartCutscene enters
 * the scene in the list, lets the derived class build a sequence or start a routine, and then
 * tells the listeners. Both kinds of scene end in StopCutscene, which takes the scene off the list
 * before it cleans up. A name event, the trigger or a direct call can begin a scene, and disabling
 * the component ends it.
 */
#include "game/world/scripting/Cutscene.h"

#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/physics/Collider.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/Services.h"
#include "game/presentation/CameraController.h"
#include "game/world/scripting/YarnEventTriggerManager.h"

#include <algorithm>

REFLECT(World::Cutscenes::Cutscene, Engine::Component)
    FIELD(_yarnEventTriggerName)
    FIELD(_restoreCameraToDefaultsOnCutsceneStopped)
    OPERATION(StartCutscene)
    OPERATION(StopCutscene)
END

namespace World::Cutscenes {

using ::CameraStuff::CameraController, ::CameraStuff::CameraPresetID;
using ::Util::Analytics, ::Util::YarnEventTriggerManager;

static std::vector<Engine::Ref<Cutscene>> runningCutscenes;
Engine::Event<> Cutscene::OnCutsceneStarted, Cutscene::OnCutsceneStopped;

void Cutscene::Init() {
    // The list and both events are static and belong to no single scene, so they are emptied here
    // in the startup wave for resets.
    runningCutscenes.clear();
    OnCutsceneStarted.Clear();
    OnCutsceneStopped.Clear();
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &Cutscene::Init);

bool Cutscene::AnyCutsceneRunning() {
    // A scene that was destroyed leaves an empty reference behind, which would otherwise count as
    // running.
    std::erase_if(runningCutscenes, [](const auto& cutscene) { return !cutscene; });
    return !runningCutscenes.empty();
}
bool Cutscene::IsRunning() const {
    return std::any_of(runningCutscenes.begin(), runningCutscenes.end(), [&](const auto& cutscene) { return cutscene.Get() == this; });
}

void Cutscene::StartCutscene() {
    // A scene that still runs is ended in full first, so its listeners hear a stop before the new
    // start. Otherwise it would stand in the list twice.
    StopCutscene();
    runningCutscenes.push_back(this);
    try {
        // The identity is what StopCutscene kills the sequence by, and OnKill leads back there
        // when the sequence goes by itself.
        if (auto sequence = StartCinematicSequence())
            sequence->SetLink(&Owner()).SetIdentity(this).OnKill({this, [this] { StopCutscene(); }});
        OnCutsceneStarted.Invoke();
    } catch (...) {
        // The world must not wait for a scene that never plays.
        StopCutscene();
        throw;
    }
    Analytics::LogToCrashlytics("Cutscene started: " + Owner().Path());
}

void Cutscene::PlayRoutine(Engine::Routine scene) { _routine = StartRoutine(PlayToTheEnd(std::move(scene))); }

Engine::Routine Cutscene::PlayToTheEnd(Engine::Routine scene) {
    std::exception_ptr error;
    try {
        co_await std::move(scene);
    } catch (...) {
        // Kept for later, so that one call of StopCutscene serves both the finished and the failed
        // scene.
        error = std::current_exception();
    }
    StopCutscene();
    if (error) std::rethrow_exception(error);
}

void Cutscene::StopCutscene() {
    if (!IsRunning()) return;
    // This must come before the tweens are killed: their OnKill calls StopCutscene again, and that
    // inner call returns at once because the scene no longer counts as running.
    std::erase_if(runningCutscenes, [&](const auto& cutscene) { return cutscene.Get() == this; });
    if (_restoreCameraToDefaultsOnCutsceneStopped) RestoreCameraToDefaults();
    Engine::Tween::KillAll(this);
    _routine.Stop();
    OnStopped();
    OnCutsceneStopped.Invoke();
    Analytics::LogToCrashlytics("Cutscene stopped: " + Owner().Path());
}

void Cutscene::RestoreCameraToDefaults() {
    const auto camera = CameraController::Instance;
    const auto player = ::Character::Player::Current();
    // Without a camera or a player there is nothing to return to, as when the world is being torn
    // down.
    if (!camera || !player) return;
    const auto preset = camera->GetCameraPreset(CameraPresetID::Main);
    camera->DOOrthographicSize(preset.OrthographicSize(), 0.5f);
    camera->DOOffset(preset.Offset(), 0.5f);
    camera->DOFollow(player->GetLookAtTransform(), 0.5f);
}

void Cutscene::OnEnabled() {
    Component::OnEnabled();
    if (!_yarnEventTriggerName.empty())
        YarnEventTriggerManager::AddListener(_yarnEventTriggerName, Engine::Bind<&Cutscene::StartCutscene>(this));
}

void Cutscene::OnDisabled() {
    if (!_yarnEventTriggerName.empty())
        YarnEventTriggerManager::RemoveListener(_yarnEventTriggerName, Engine::Bind<&Cutscene::StartCutscene>(this));
    // Runs after the listener is gone, so the name event can't begin the scene anew while it is
    // being stopped.
    StopCutscene();
    Component::OnDisabled();
}

bool Cutscene::WaitsFor(const Engine::Collider& other) const { return other.Owner().Tag() == "Player"; }

void Cutscene::OnTriggerEnter(Engine::Ref<Engine::Collider>) {
    // Who was saved here has seen it; what the story switches off then is still there while the world starts.
    if (!IsRunning() && !::Services::IsStarting) StartCutscene();
}

void Join(Engine::Sequence& sequence, Engine::Tween tween, Engine::Ease ease) {
    if (tween.Exists()) sequence.Join(tween.SetEase(ease));
}

}
