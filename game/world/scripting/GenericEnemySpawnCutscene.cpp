/*
 * Plays the entrance of an enemy: the world is held, the camera goes to him, smoke rises, he
 * respawns, a notification follows and the camera returns to the player. Boss must be set
 * beforehand; StartCinematicSequence takes him at once and lays out a timeline whose callbacks do
 * the rest. The camera pans, or goes through the dark by a separate routine if the two stand in
 * different rooms. What the scene has changed is kept in members, so that OnStopped can undo it at
 * whatever point the scene ends.
 */
#include "game/world/scripting/GenericEnemySpawnCutscene.h"

#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/physics/Collider.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/dialogue/YarnBridge.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/areas/Area.h"
#include "game/world/characters/Enemy.h"

REFLECT(World::Cutscenes::GenericEnemySpawnCutscene, World::Cutscenes::Cutscene)
    FIELD(_hudFadeDuration)
    FIELD(_orthographicSize)
    FIELD(_panDuration)
    FIELD(_ambushVisualScale)
    FIELD(_delayAfterAmbushVisualToSpawn)
    FIELD(_respawnDuration)
    FIELD(_delayBeforeReturn)
END

namespace World::Cutscenes {

using ::CameraStuff::CameraController, ::CameraStuff::CameraPresetID;

Engine::Ref<GenericEnemySpawnCutscene> GenericEnemySpawnCutscene::Instance;

// Runs in the Resets wave of the startup, so that Instance starts out empty.
void GenericEnemySpawnCutscene::Init() { Instance = nullptr; }
static const Engine::Startup reset(Engine::StartupWave::Resets, &GenericEnemySpawnCutscene::Init);

void GenericEnemySpawnCutscene::OnCreated() {
    Cutscene::OnCreated();
    Instance = this;
}

static constexpr float DarkTime = 0.5f;  // until it is dark, and until it is light again

// None outdoors.
static Engine::Ref<::World::Area> RoomAt(Engine::Vector2 place) {
    // Only areas with DoNotShowMap count as rooms, and the first whose collider contains the place
    // wins. Two places outside them both give an empty reference, so they compare as equal and the
    // camera pans.
    for (const auto& area : ::World::Area::Areas())
        if (const auto ground = area->DoNotShowMap() ? area->Get<Engine::Collider>() : nullptr; ground && ground->Contains(place))
            return area;
    return {};
}

std::optional<Engine::Sequence> GenericEnemySpawnCutscene::StartCinematicSequence() {
    // The earlier setting must be read before it is overwritten below; ReleaseWorld gives it back.
    _keptPuppetBefore = Boss->ForceKeepPuppet();
    // From here on the scene uses its own reference, so a new Boss set meanwhile doesn't change
    // whom it shows and releases.
    _shown = Boss;
    _shown->SetForceKeepPuppet(true);
    // Decided once for both ways, so the camera returns in the manner in which it came.
    _isElsewhere = RoomAt(_shown->Owner().Position()) != RoomAt(::Character::Player::Current()->Owner().Position());

    const auto then = [this](auto step) { return Engine::Callback<void()>(this, step); };
    Engine::Sequence sequence;
    sequence.AppendCallback(then([this] {
        HoldWorld();
        // The dark begins at once, but the full _panDuration still passes. With 3 seconds it is
        // light again after about 1, which leaves some 2 to look at the place before the smoke.
        if (_isElsewhere) _way = StartRoutine(GoThroughTheDark(_shown->GetLookAtTransform(), _orthographicSize, 0));
        else MoveCamera(_shown->GetLookAtTransform(), _orthographicSize);
        HideHud();
    }));
    sequence.AppendInterval(_panDuration);
    sequence.AppendCallback(then([this] { ::YarnBridge::SpawnAmbushVisual(&_shown->Owner(), _ambushVisualScale); }));
    sequence.AppendInterval(_delayAfterAmbushVisualToSpawn);
    sequence.AppendCallback(then([this] {
        if (_shown->CanRespawn()) _shown->ForceRespawn(_respawnDuration, false);  // else nobody steps out of the smoke
    }));
    sequence.AppendInterval(_respawnDuration);
    sequence.AppendCallback(then([] {
        ::Services::Instance->NotificationsManager->AddNotification(
            ::Localization::LocalizationHelper::GetLocalizedString("Notifications/EnemyDiscovered"));
    }));
    sequence.AppendInterval(_delayBeforeReturn);
    sequence.AppendCallback(then([this] {
        const auto cameras = CameraController::Instance;
        const auto preset = cameras->GetCameraPreset(CameraPresetID::Main);
        const auto home = ::Character::Player::Current()->GetLookAtTransform();
        // Here the dark comes late, so that the enemy stays in view. With 3 seconds the delay is 3
        // - 1.5 = 1.5; it is dark at 2 and light again at about 2.5, before the sequence ends. A
        // _panDuration below 1.5 would make the delay negative.
        if (_isElsewhere) _way = StartRoutine(GoThroughTheDark(home, preset.OrthographicSize(), _panDuration - 3 * DarkTime));
        else MoveCamera(home, preset.OrthographicSize());
        cameras->DOOffset(preset.Offset(), _panDuration);
    }));
    // Keeps the scene alive until the camera is back; otherwise OnStopped would stop the routine
    // on its way and release the world too early.
    sequence.AppendInterval(_panDuration);
    return sequence;
}

void GenericEnemySpawnCutscene::MoveCamera(Engine::Ref<Engine::Object> target, float size) {
    CameraController::Instance->DOFollow(target, _panDuration);
    CameraController::Instance->DOOrthographicSize(size, _panDuration);
}

Engine::Routine GenericEnemySpawnCutscene::GoThroughTheDark(Engine::Ref<Engine::Object> target, float size, float delay) {
    co_await Engine::Seconds(delay);
    // Set before the fade starts, since a scene broken off in the middle of it must be made light
    // again, too.
    _isDark = true;
    co_await ::UIManager::Current()->FadeOut(DarkTime);
    // The camera jumps while nothing can be seen, and one more frame passes before the light
    // returns.
    CameraController::Instance->DOFollow(target, 0);
    CameraController::Instance->SetOrthographicSize(size);
    co_await Engine::NextFrame();
    _isDark = false;
    ::UIManager::Current()->FadeIn(DarkTime);
}

void GenericEnemySpawnCutscene::HoldWorld() {
    IsAboutToPerform = false;
    // Marks the pause as this scene's own, so that ReleaseWorld lifts it once, and not if the
    // scene ends before it was set.
    _holdsWorld = true;
    ::Character::StateMachine::StateMachine::SetGlobalPause(true);
}

// Its buttons, too: a page that opens now would lie over the scene.
void GenericEnemySpawnCutscene::HideHud() {
    const auto hud = ::UIManager::Current()->HUD;
    if (!hud->Owner().IsActive()) hud->SetHudAlpha(0);  // it was away until now, and mustn't be seen for a moment
    _hud.Hide();
    hud->DOFade(0, _hudFadeDuration);
}

void GenericEnemySpawnCutscene::ReleaseWorld() {
    if (_shown) _shown->SetForceKeepPuppet(_keptPuppetBefore);
    _shown = nullptr;
    if (std::exchange(_holdsWorld, false)) ::Character::StateMachine::StateMachine::SetGlobalPause(false);
}

// At its end, and also when it is broken off.
void GenericEnemySpawnCutscene::OnStopped() {
    IsAboutToPerform = false;
    // The routine must stop before the light is restored, or it could still darken the screen
    // afterwards.
    _way.Stop();
    ReleaseWorld();
    _hud.Show();
    const auto interface = ::UIManager::Current();
    // The world is already released by now, so that happens even when the interface is gone.
    if (!interface) return;
    if (std::exchange(_isDark, false)) interface->FadeIn(0);
    interface->UpdateHUDVisibility();
}

}
