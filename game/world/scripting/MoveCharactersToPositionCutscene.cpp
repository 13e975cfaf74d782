/*
 * Sends a list of characters to their places and waits until the walk of each has ended, by
 * arrival or by interruption. The work is done in the Walk routine, so no sequence is returned.
 * Both events of a walking state lead to OnFinishedMoving, which marks the entry as finished, and
 * Walk ends when all entries are marked. OnStopped sets the same marks, so a late event finds
 * nothing left to do.
 */
#include "game/world/scripting/MoveCharactersToPositionCutscene.h"

#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/MoveToPositionWithSpeedState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/world/scripting/MoveCinematicCameraToObjectCutscene.h"

#include <algorithm>

REFLECT(World::Cutscenes::CharacterMovementTarget)
    FIELD(UsePlayer)
    FIELD(Character)
    FIELD(Target)
    FIELD(MovementSpeed)
    FIELD(UsePathing)
    FIELD(SetIdleOnFinsh)
END
REFLECT(World::Cutscenes::MoveCharactersToPositionCutscene, World::Cutscenes::Cutscene)
    FIELD(_moveCameraToFirstCharacter)
    FIELD(_useTargetOrthoSize)
    FIELD(_useCameraPresetForOrtho)
    FIELD(_cameraPreset)
    FIELD(_customOrtho)
    FIELD(_cameraMoveDuration)
    FIELD(_ease)
    FIELD(_characterMovementTargets)
END

namespace World::Cutscenes {

namespace States = ::Character::StateMachine;

Engine::Ref<::Character::Character> CharacterMovementTarget::GetCharacter() const {
    return UsePlayer ? Engine::Ref<::Character::Character>(::Character::Player::Current()) : Character;
}

std::optional<Engine::Sequence> MoveCharactersToPositionCutscene::StartCinematicSequence() {
    PlayRoutine(Walk());
    return {};
}

void MoveCharactersToPositionCutscene::MoveCamera() {
    // The camera scene is shared with others, so its settings are written anew before it starts.
    // It goes to the first entry, so the list must have one when the camera is to move.
    const auto move = GlobalGenericMoveCinematicCameraToObjectCutscene::Instance;
    move->_target = _characterMovementTargets.at(0).GetCharacter()->GetLookAtTransform();
    move->_moveDuration = _cameraMoveDuration;
    move->_ease = _ease;
    move->_useTargetOrthoSize = _useTargetOrthoSize;
    if (_useTargetOrthoSize)
        move->_targetOrthoSize = _useCameraPresetForOrtho
            ? ::CameraStuff::CameraController::Instance->GetCameraPreset(_cameraPreset).OrthographicSize()
            : _customOrtho;
    move->StartCutscene();
}

Engine::Routine MoveCharactersToPositionCutscene::Walk() {
    if (_moveCameraToFirstCharacter) MoveCamera();
    for (CharacterMovementTarget& target : _characterMovementTargets) {
        const auto machine = target.GetCharacter()->StateMachine();
        const auto walk = machine->GetState<States::MoveToPositionWithSpeedState>(true);
        walk->SetData(States::StateDataPool<States::MoveToPositionWithSpeedStateData>::Get()->SetData(
            target.Target->Position(), target.MovementSpeed, ::Character::CharacterCollisionPreset::Pathing, target.UsePathing));
        for (auto* event : {&walk->onStateCompleted, &walk->onStateAborted}) {
            // Whatever listeners the state still carries are dropped, so that this scene alone
            // hears how the walk ends.
            event->Clear();
            event->Add(Engine::Bind<&MoveCharactersToPositionCutscene::OnFinishedMoving>(this));
        }
        // The mark may be left from an earlier run. It is cleared before the state is set, since a
        // walk that ended at once would otherwise lose its mark and the wait below would not end.
        target.FinishedMovement = false;
        machine->SetState(Engine::Shared<States::State>(walk));
    }
    co_await Engine::NextFrame();
    co_await Engine::Until([this] {
        return std::all_of(
            _characterMovementTargets.begin(), _characterMovementTargets.end(), [](const auto& target) { return target.FinishedMovement; });
    });
}

// Whoever is still on his way is free again.
void MoveCharactersToPositionCutscene::OnStopped() {
    Cutscene::OnStopped();
    for (CharacterMovementTarget& target : _characterMovementTargets) {
        const auto who = target.GetCharacter();
        // The mark comes first: if the change of state aborts the walk, OnFinishedMoving sees it
        // and leaves the character alone.
        if (std::exchange(target.FinishedMovement, true) || !who) continue;
        // Somebody who has meanwhile been put into another state keeps it.
        if (Engine::SharedCast<States::MoveToPositionWithSpeedState>(who->StateMachine()->CurrentState())) who->EnterInitialState();
    }
}

void MoveCharactersToPositionCutscene::OnFinishedMoving(Engine::Shared<States::State> state) {
    const auto who = state->StateMachine->Owner();
    const auto target = std::find_if(
        _characterMovementTargets.begin(), _characterMovementTargets.end(), [&](const auto& entry) { return entry.GetCharacter() == who; });
    // Only the first event counts. The new state set below may itself abort the walk and lead here
    // again.
    if (target == _characterMovementTargets.end() || std::exchange(target->FinishedMovement, true)) return;
    if (target->SetIdleOnFinsh) who->StateMachine()->SetState<States::IdleState>(true);
    else who->EnterInitialState();
}

}
