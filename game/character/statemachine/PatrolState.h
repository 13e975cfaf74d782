#pragma once
#include "engine/routine/Routine.h"
#include "game/character/MovementSpeed.h"
#include "game/character/statemachine/State.h"
#include "game/world/characters/PatrolRoute.h"

#include <optional>

namespace Character::StateMachine {

class PatrolStateData : public StateData {
public:
    Engine::Ref<PatrolRoute> patrolRoute;
    MovementSpeed movementSpeed = MovementSpeed::NormalWalk;
    int overrideInitialPoint = -1;  // the routine's choice

    // A route without places leads nowhere.
    bool IsValid() const override { return patrolRoute && !patrolRoute->PatrolData().empty(); }
    void SetData(const StateData& copyFrom) override;
    Engine::Shared<PatrolStateData> SetData(Engine::Ref<PatrolRoute> route, MovementSpeed speed, int initialPoint = -1);

    REFLECTED
};

// Walks a patrol, and stays a while at each of its places. Off the screen he jumps ahead every two seconds or so; while the whole
// route is off the screen, his time stands still.
class PatrolState : public DataState<PatrolStateData> {
public:
    using DataState::SetData;
    void SetData(const Engine::Shared<PatrolStateData>& stateData) override;
    void OnInit() override;
    void Enter() override;
    void OnEnable() override;
    void OnDisable() override;
    void Exit() override;
    virtual bool ShouldPause() const;
    // From the beginning.
    void SelectInitialPatrolPoint();

private:
    void SetupFromData();
    void SelectNextPatrolPoint();
    void OnPatrolRouteVisibilityChanged(bool isVisible);
    Engine::Routine Patrol();
    Engine::Vector2 JumpAhead(Engine::Vector2 position);
    Engine::Routine LeaveWhenItIsTime(PatrolRouteEntry place, double time);
    const PatrolRouteEntry& Target() const { return _patrolData[static_cast<std::size_t>(_targetPatrolPoint)]; }
    float Speed() const;

    Engine::Ref<PatrolRoute> _patrolRoute;
    std::vector<PatrolRouteEntry> _patrolData;  // his own: who walks to and fro turns it round
    PatrolRoutine _patrolRoutine = PatrolRoutine::Route;
    int _targetPatrolPoint = 0;
    Engine::RoutineHandle _patrol;
    float _waitTimeWhenNotVisible = 1;
    std::optional<PatrolRouteEntry> _arrivedAtPatrolEntry;  // where he stands
    double _leavesAt = 0;

    REFLECTED
};

class NPCPatrolState : public PatrolState {
    REFLECTED
};

}
