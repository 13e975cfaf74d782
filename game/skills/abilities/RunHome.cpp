/*
 * Sends a fighter jogging to a given place through his state machine, waits for him, and leaves
 * him idle, facing a given direction.
 */
#include "game/skills/abilities/RunHome.h"

#include "engine/object/Time.h"
#include "game/character/Character.h"
#include "game/character/statemachine/IdleLookState.h"
#include "game/character/statemachine/MoveToPositionWithSpeedState.h"
#include "game/character/statemachine/StateDataPool.h"
#include "game/character/statemachine/StateMachine.h"

namespace Skills::Abilities {

using namespace ::Character::StateMachine;

// The parameters are taken by value because the routine outlives the call: references could dangle
// once it is suspended.
Engine::Routine RunHome(Engine::Ref<::Character::Character> fighter, Engine::Vector3 home, Engine::Vector2 look) {
    constexpr double LongestWait = 3;
    const auto run = fighter->StateMachine()->GetState<MoveToPositionWithSpeedState>(true);
    run->SetData(StateDataPool<MoveToPositionWithSpeedStateData>::Get()->SetData(
        home, ::Character::MovementSpeed::Jog, ::Character::CharacterCollisionPreset::Battle, false));
    fighter->StateMachine()->SetState(run);
    const double started = Engine::Time::Now();
    // Ends on arrival or once more than 3 seconds have passed, whichever comes first.
    co_await Engine::Until([run, started] { return run->HasCompleted || Engine::Time::Now() - started > LongestWait; });
    // During the wait the fighter may have vanished or died; then he is neither moved nor made to
    // idle.
    if (!fighter || fighter->Health() == 0) co_return;
    if (!run->HasCompleted) fighter->Owner().SetPosition(home);
    fighter->StateMachine()->SetState<Battle::BattleIdleLookState>(StateDataPool<LookDirectionStateData>::Get()->SetData(look), true);
}

}
