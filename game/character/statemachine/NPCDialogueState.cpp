/*
 * Keeps an NPC standing through a conversation and then sends him back to his previous state.
 */
#include "game/character/statemachine/NPCDialogueState.h"

#include "engine/object/Reflect.h"
#include "game/character/statemachine/NPCFollowPlayerState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"

REFLECT(Character::StateMachine::NPCDialogueState, Character::StateMachine::IdleState)
END

namespace Character::StateMachine {

void NPCDialogueState::Enter() {
    IdleState::Enter();
    StartRoutine(WaitForDialogue());
}

Engine::Routine NPCDialogueState::WaitForDialogue() {
    const auto isTalking = [] { return ::Services::Instance->DialogueRunner->IsDialogueRunning(); };
    // Two waits in this order: the talk may not have begun when the state is entered, and a single
    // wait for silence would then be over at once. Leaving the state ends either wait.
    co_await Engine::Until([&] { return !IsCurrent() || isTalking(); });
    co_await Engine::Until([&] { return !IsCurrent() || !isTalking(); });
    if (!IsCurrent()) co_return;
    // Who followed the player goes on with it at once.
    const bool followed = Engine::SharedCast<NPCFollowPlayerState>(StateMachine->PreviousState()) != nullptr;
    co_await Engine::Seconds(followed ? 0 : 5);
    if (IsCurrent()) ReturnToPreviousState();
}

}
