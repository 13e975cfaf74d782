#pragma once
#include "engine/routine/Routine.h"
#include "game/character/statemachine/State.h"

class CharacterTrigger;

namespace Character::StateMachine {

// Stands around. Villagers turn to the player who stands near them, and away again a while after he left.
class IdleState : public State {
public:
    void Enter() override;
    void Exit() override;

private:
    void OnCharacterStay(Engine::Ref<::Character::Character> character);
    void OnCharacterExit(Engine::Ref<::Character::Character> character);
    Engine::Routine DelayThenTurnBack();

    Engine::Ref<CharacterTrigger> _turnToPlayerTrigger;
    Engine::RoutineHandle _delayThenTurnBackRoutine;

    REFLECTED
};

}
