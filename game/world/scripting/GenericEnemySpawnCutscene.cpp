#include "game/world/scripting/GenericEnemySpawnCutscene.h"

#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/dialogue/YarnBridge.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/NotificationsManager.h"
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

void GenericEnemySpawnCutscene::Init() { Instance = nullptr; }
static const Engine::Startup reset(Engine::StartupWave::Resets, &GenericEnemySpawnCutscene::Init);

void GenericEnemySpawnCutscene::OnCreated() {
    Cutscene::OnCreated();
    Instance = this;
}

std::optional<Engine::Sequence> GenericEnemySpawnCutscene::StartCinematicSequence() {
    _keptPuppetBefore = Boss->ForceKeepPuppet();
    _shown = Boss;
    _shown->SetForceKeepPuppet(true);

    const auto then = [this](auto step) { return Engine::Callback<void()>(this, step); };
    Engine::Sequence sequence;
    sequence.AppendCallback(then([this] {
        HoldWorld();
        const auto cameras = CameraController::Instance;
        cameras->DOFollow(_shown->GetLookAtTransform(), _panDuration);
        cameras->DOOrthographicSize(_orthographicSize, _panDuration);
        ::UIManager::Current()->HUD->DOFade(0, _hudFadeDuration);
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
        cameras->DOFollow(::Character::Player::Current()->GetLookAtTransform(), _panDuration);
        cameras->DOOrthographicSize(preset.OrthographicSize(), _panDuration);
        cameras->DOOffset(preset.Offset(), _panDuration);
    }));
    sequence.AppendInterval(_panDuration);
    return sequence;
}

void GenericEnemySpawnCutscene::HoldWorld() {
    IsAboutToPerform = false;
    _holdsWorld = true;
    ::Character::StateMachine::StateMachine::SetGlobalPause(true);
}

void GenericEnemySpawnCutscene::ReleaseWorld() {
    if (_shown) _shown->SetForceKeepPuppet(_keptPuppetBefore);
    _shown = nullptr;
    if (std::exchange(_holdsWorld, false)) ::Character::StateMachine::StateMachine::SetGlobalPause(false);
}

// At its end, and also when it is broken off.
void GenericEnemySpawnCutscene::OnStopped() {
    IsAboutToPerform = false;
    ReleaseWorld();
    if (const auto interface = ::UIManager::Current()) interface->UpdateHUDVisibility();
}

}
