/*
 * Makes the player stand still, moves the camera to the NPC, waits a moment and starts the talk,
 * all as steps of one sequence. When the scene stops and nothing has taken over, OnStopped gives
 * camera and player back.
 */
#include "game/world/scripting/MoveToNpcAndStartDialogueCutscene.h"

#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/CameraController.h"
#include "game/world/characters/NPC.h"

REFLECT(World::Cutscenes::MoveToNpcAndStartDialogueCutscene, World::Cutscenes::Cutscene)
    FIELD(_npc)
    FIELD(_moveDuration)
    FIELD(_intervalBetweenDialogue)
END

namespace World::Cutscenes {

using ::CameraStuff::CameraController;

std::optional<Engine::Sequence> MoveToNpcAndStartDialogueCutscene::StartCinematicSequence() {
    Engine::Sequence sequence;
    sequence.AppendCallback(
        {this, [] { ::Character::Player::Current()->StateMachine()->SetState<::Character::StateMachine::IdleState>(true); }});
    // There may be no move to wait for, and then the pause begins at once. With the default values
    // the talk starts after 2 + 0.5 = 2.5 seconds, or after 0.5 without a move.
    if (const auto follow = CameraController::Instance->DOFollow(_npc->GetLookAtTransform(), _moveDuration); follow.Exists())
        sequence.Append(follow);
    sequence.AppendInterval(_intervalBetweenDialogue);
    sequence.AppendCallback({this, [this] { _npc->StartDialogue(); }});
    return sequence;
}

// Usually the talk has the camera now, or the steps that lead to it.
void MoveToNpcAndStartDialogueCutscene::OnStopped() {
    const auto runner = GameDialogueRunner::Current();
    const auto player = ::Character::Player::Current();
    // A running talk or another scene still needs the camera and the idle player.
    if (!runner || runner->IsDialogueRunning() || AnyCutsceneRunning() || !player) return;
    if (CameraController::Instance) CameraController::Instance->DOFollow(player->GetLookAtTransform(), _moveDuration);
    player->EnterInitialState();
}

}
