#pragma once
#include "game/character/statemachine/IdleState.h"

namespace Character::StateMachine {

// Stands while he talks, and a moment longer.
class NPCDialogueState : public IdleState {
public:
    void Enter() override;

private:
    Engine::Routine WaitForDialogue();

    REFLECTED
};

}
