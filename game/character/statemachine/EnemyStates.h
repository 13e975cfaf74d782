#pragma once
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/PatrolState.h"

class CharacterTrigger;

namespace Character::StateMachine::Enemies {

// Stands, or walks his patrol, and attacks the player who comes into his trigger. While something forbids it he looks again at each
// physics step: the fight begins as soon as nothing does.
class EnemyIdleState : public IdleState {
public:
    bool IsValid() const override { return static_cast<bool>(_chaseTrigger); }
    void Enter() override;
    void Exit() override;

private:
    void OnChaseTriggerEnter(Engine::Ref<::Character::Character> character);

    Engine::Ref<CharacterTrigger> _chaseTrigger;

    REFLECTED
};

class EnemyPatrolState : public PatrolState {
public:
    bool IsValid() const override { return PatrolState::IsValid() && _chaseTrigger; }
    void Enter() override;
    void Exit() override;
    // Nobody comes closer while the player talks, except where he is safe.
    bool ShouldPause() const override;

private:
    void OnChaseTriggerEnter(Engine::Ref<::Character::Character> character);

    Engine::Ref<CharacterTrigger> _chaseTrigger;

    REFLECTED
};

}
