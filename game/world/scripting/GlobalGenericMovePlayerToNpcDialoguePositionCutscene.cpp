/*
 * Walks the player to a spot in front of an NPC, turns him round and starts the dialogue. The work
 * is done by the routine Walk, so StartCinematicSequence returns no sequence. OnStopped shows the
 * HUD again and, if no dialogue is running by then, calls the talk off and takes both out of the
 * states that belong to it.
 */
#include "game/world/scripting/GlobalGenericMovePlayerToNpcDialoguePositionCutscene.h"

#include "engine/object/Reflect.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/character/Player.h"
#include "game/character/statemachine/NPCDialogueState.h"
#include "game/character/statemachine/MoveToPositionWithSpeedState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/world/characters/NPC.h"

REFLECT(World::Cutscenes::GlobalGenericMovePlayerToNpcDialoguePositionCutscene, World::Cutscenes::Cutscene)
    FIELD(_movePlayerIfLessThanDistance)
    FIELD(_distanceFromNpcToMove)
    FIELD(_movementSpeed)
END

namespace World::Cutscenes {

using ::Character::StateMachine::MoveToPositionWithSpeedState, ::Character::StateMachine::MoveToPositionWithSpeedStateData;

// A player who can't arrive must not hold up the talk: after this time it starts from where he
// stands.
constexpr double MostSecondsOfWalk = 5;

Engine::Ref<GlobalGenericMovePlayerToNpcDialoguePositionCutscene> GlobalGenericMovePlayerToNpcDialoguePositionCutscene::Instance;

GlobalGenericMovePlayerToNpcDialoguePositionCutscene::GlobalGenericMovePlayerToNpcDialoguePositionCutscene()
    : _movementSpeed(::Character::MovementSpeed::BriskWalk) {}

void GlobalGenericMovePlayerToNpcDialoguePositionCutscene::OnCreated() {
    Cutscene::OnCreated();
    Instance = this;
}

void GlobalGenericMovePlayerToNpcDialoguePositionCutscene::SetData(Engine::Ref<::Character::NPC> npc, std::string startNode) {
    _npc = npc;
    _startNode = std::move(startNode);
}

std::optional<Engine::Sequence> GlobalGenericMovePlayerToNpcDialoguePositionCutscene::StartCinematicSequence() {
    PlayRoutine(Walk());
    return {};
}

// Broken off, it leads to no talk: both go on as before, and somebody else may speak.
void GlobalGenericMovePlayerToNpcDialoguePositionCutscene::OnStopped() {
    Cutscene::OnStopped();
    _hud.Show();
    const auto runner = ::GameDialogueRunner::Current();
    // Once a dialogue runs, the states of both are left to it.
    if (!runner || runner->IsDialogueRunning()) return;
    runner->CallOff();
    const auto player = ::Character::Player::Current();
    // Only a player who is still walking is reset; a state that something else gave him stays. The
    // same goes for the NPC below.
    if (player && Engine::SharedCast<MoveToPositionWithSpeedState>(player->StateMachine()->CurrentState())) player->EnterInitialState();
    if (_npc && Engine::SharedCast<::Character::StateMachine::NPCDialogueState>(_npc->StateMachine()->CurrentState()))
        _npc->EnterInitialState();
}

Engine::Routine GlobalGenericMovePlayerToNpcDialoguePositionCutscene::Walk() {
    _hud.Hide();
    const auto player = ::Character::Player::Current();
    const Engine::Vector2 place = _npc->Owner().Position();
    // For an NPC at (4, 2) whose direction vector is (0, -1), a distance of 1 gives (4, 1).
    const Engine::Vector2 destination =
        place + ::Character::LookDirectionExtensionMethods::GetDirectionVector(_npc->GetLookDirection()) * _distanceFromNpcToMove;
    const auto machine = player->StateMachine();
    const auto walk = machine->GetState<MoveToPositionWithSpeedState>(true);
    // The state gets its data before the machine enters it, so that it knows its goal from the
    // start.
    walk->SetData(::Character::StateMachine::StateDataPool<MoveToPositionWithSpeedStateData>::Get()->SetData(
        destination, _movementSpeed, ::Character::CharacterCollisionPreset::Disabled, true));
    machine->SetState(Engine::Shared<::Character::StateMachine::State>(walk));
    co_await Engine::Until([&] { return walk->HasCompleted; }, MostSecondsOfWalk);
    // If the machine has already left the walk, going back would undo a state that came after it.
    if (machine->CurrentState() == walk) machine->ReturnToPreviousState();
    // The NPC's position is read again, since he may have moved during the walk.
    player->SetLookDirectionByTargetPosition(_npc->Owner().Position());
    ::Services::Instance->DialogueRunner->StartDialogue(_startNode);
}

}
