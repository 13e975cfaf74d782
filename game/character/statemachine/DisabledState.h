#pragma once
#include "game/character/statemachine/State.h"

namespace Character::StateMachine {

// Does nothing, and nobody bumps into him.
class DisabledState : public State {
public:
    void Enter() override;
    void Exit() override {}

    REFLECTED
};

}
