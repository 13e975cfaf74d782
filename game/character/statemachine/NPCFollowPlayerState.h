#pragma once
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"
#include "game/character/MovementSpeed.h"
#include "game/character/statemachine/State.h"

namespace Character::StateMachine {

// Walks after the player, as fast as he, until he is told to stop or the player is suddenly far away.
class NPCFollowPlayerState : public State {
public:
    static constexpr float FollowPlayerDistance = 2;

    void Enter() override;
    void Exit() override;

private:
    Engine::Routine Follow();
    void WalkTowards(Engine::Vector2 way);

    MovementSpeed _followSpeed = MovementSpeed::NormalWalk;

    REFLECTED
};

}
