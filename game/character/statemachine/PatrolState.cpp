/*
 * Walks a character along the points of a patrol route and tells each point when he arrives and
 * leaves. The data fills the list of points and picks the first target; the route's visibility
 * starts the Patrol routine, which ends by itself when the state is left or the route is out of
 * sight. While the character is seen he moves by physics steps; unseen, he jumps ahead at long
 * intervals. An arrival without its leaving is remembered, so that OnDisable can still have it
 * announced.
 */
#include "game/character/statemachine/PatrolState.h"

#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "game/character/Character.h"
#include "game/character/CharacterTables.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/util/FloatExtensions.h"
#include "game/util/VectorExtensions.h"

#include <algorithm>

REFLECT(Character::StateMachine::PatrolStateData, Character::StateMachine::StateData)
    FIELD(patrolRoute)
    FIELD(movementSpeed)
    FIELD(overrideInitialPoint)
END
REFLECT(Character::StateMachine::PatrolState, Character::StateMachine::State)
    FIELD(_data)
END
REFLECT(Character::StateMachine::NPCPatrolState, Character::StateMachine::PatrolState)
END

namespace Character::StateMachine {

using ::Util::CoroutineManager::CoroutineManager;
using namespace ::Util::ExtensionMethods::FloatExtensions;
using Engine::Vector2;

void PatrolStateData::SetData(const StateData& copyFrom) {
    if (const auto* other = dynamic_cast<const PatrolStateData*>(&copyFrom))
        SetData(other->patrolRoute, other->movementSpeed, other->overrideInitialPoint);
}

Engine::Shared<PatrolStateData> PatrolStateData::SetData(Engine::Ref<PatrolRoute> route, MovementSpeed speed, int initialPoint) {
    patrolRoute = route;
    movementSpeed = speed;
    overrideInitialPoint = initialPoint;
    return Engine::SharedFromThis(this);
}

// --- the route ---

void PatrolState::OnInit() {
    _patrolData.clear();
    _targetPatrolPoint = 0;
    _waitTimeWhenNotVisible = Engine::Random::Range(1.5f, 2.5f);  // not everybody in the same frame
}

void PatrolState::SetData(const Engine::Shared<PatrolStateData>& stateData) {
    DataState::SetData(stateData);
    SetupFromData();
}

void PatrolState::SetupFromData() {
    _patrolRoute = _data->patrolRoute;
    _patrolData = _patrolRoute->PatrolData();
    _patrolRoutine = _patrolRoute->PatrolRoutine();
    SelectInitialPatrolPoint();
}

void PatrolState::SelectInitialPatrolPoint() {
    if (!_data) return;
    const int count = static_cast<int>(_patrolData.size()), wanted = _data->overrideInitialPoint;
    // An index outside the list means no wish: with 4 points, 3 is taken, while -1 or 4 leave the
    // choice to the routine.
    if (wanted >= 0 && wanted < count) _targetPatrolPoint = wanted;
    else _targetPatrolPoint = _patrolRoutine == PatrolRoutine::Random ? Engine::Random::Range(0, count) : 0;
}

void PatrolState::SelectNextPatrolPoint() {
    // Needs at least one point, since Route divides by the count.
    const int count = static_cast<int>(_patrolData.size());
    switch (_patrolRoutine) {
        case PatrolRoutine::Route: _targetPatrolPoint = (_targetPatrolPoint + 1) % count; return;
        case PatrolRoutine::Random: _targetPatrolPoint = Engine::Random::Range(0, count); return;
        case PatrolRoutine::Yoyo:
            // At the end the list itself is turned round, and the index goes on counting upwards.
            // With A, B, C he stands at C when the index reaches 3; the list becomes C, B, A and
            // index 1 sends him to B. With one point the index stays 0.
            if (++_targetPatrolPoint < count) return;
            std::reverse(_patrolData.begin(), _patrolData.end());
            _targetPatrolPoint = std::min(1, count - 1);
            return;
    }
    throw Engine::OutOfRangeError("patrolRoutine", static_cast<long long>(_patrolRoutine));
}

// --- in and out ---

float PatrolState::Speed() const { return MovementSpeedExtensions::GetVelocity(_data->movementSpeed).X; }
bool PatrolState::ShouldPause() const { return StateMachine->Paused(); }

void PatrolState::Enter() {
    // Loads only when there are no points yet. Otherwise he goes on to the target he had, and a
    // list turned round by Yoyo stays so.
    if (_patrolData.empty()) SetupFromData();
    Owner().SetCollidersPreset(CharacterCollisionPreset::Disabled);
    Owner().SetRigidbodyType(Engine::BodyKind::Kinematic);
}

void PatrolState::OnEnable() {
    // Removing before adding keeps the listener single when the state is enabled repeatedly.
    _patrolRoute->OnVisibilityChanged.AddAfterRemoving(Engine::Bind<&PatrolState::OnPatrolRouteVisibilityChanged>(this));
    // The present visibility is passed by hand: a route that is already in sight must start the
    // patrol without waiting for a change.
    OnPatrolRouteVisibilityChanged(_patrolRoute->IsVisible());
}

void PatrolState::OnPatrolRouteVisibilityChanged(bool isVisible) {
    // Two routines at once would both move the body and advance the target. Going out of sight
    // needs nothing here, as Patrol checks that itself.
    if (isVisible && !_patrol.IsRunning()) _patrol = StartRoutine(Patrol());
}

void PatrolState::OnDisable() {
    if (_patrolRoute) _patrolRoute->OnVisibilityChanged.Remove(Engine::Bind<&PatrolState::OnPatrolRouteVisibilityChanged>(this));
    // The place that he was at still hears that he left: a routine that outlives the state on purpose.
    const auto place = std::exchange(_arrivedAtPatrolEntry, std::nullopt);
    if (place && !::Services::IsQuittingOrPaused) CoroutineManager::StartRoutine(LeaveWhenItIsTime(*place, _leavesAt));
}

void PatrolState::Exit() { StopBody(); }

Engine::Routine PatrolState::LeaveWhenItIsTime(PatrolRouteEntry place, double time) {
    // Waits for what is left of the stay: if 4 seconds were drawn and he was called away after 1,
    // the point hears of it 3 seconds later. A time already past counts as 0.
    co_await Engine::Seconds(std::max(time - Engine::Time::Now(), 0.0));
    // During the wait the character may have gone, so his state machine and its owner are checked
    // first.
    if (StateMachine && StateMachine->Owner()) place.OnLeaving(&Owner());
}

// --- the walk ---

Engine::Routine PatrolState::Patrol() {
    const auto body = Owner().Rigidbody2D();
    while (IsCurrent() && _patrolRoute && _patrolRoute->IsVisible()) {
        if (ShouldPause()) {
            Owner().StandStill();
            // Also ends when the state is left; the loop's own condition then finishes the
            // routine.
            co_await Engine::Until([this] { return !IsCurrent() || !ShouldPause(); });
            continue;
        }
        if (!StateMachine->IsVisible) {
            Owner().StandStill();
            // One jump covers the whole interval that follows, in place of many small steps.
            // Coming into view ends the wait early.
            Owner().Owner().SetPosition(JumpAhead(body->Position()));
            const double next = Engine::Time::Now() + _waitTimeWhenNotVisible;
            co_await Engine::Until([this, next] { return !IsCurrent() || StateMachine->IsVisible || Engine::Time::Now() >= next; });
            continue;
        }
        Vector2 position = body->Position();
        // The way he can go in this physics step: 0.04 units at speed 2 and a step of 0.02
        // seconds. If the target is 0.03 away, the remaining 0.01 goes towards the next point, so
        // corners cost no pace.
        float budget = Speed() * Engine::Time::FixedStep;
        bool stops = false;
        while (!stops && ApproximatelyGreaterThan(budget, 0)) {
            const Vector2 way = Target().WorldPosition - position;
            const float distance = way.Length();
            Owner().SetLookDirection(::Util::ExtensionMethods::VectorExtensions::GetMovementLookDirection(way.Normalized()));
            Owner().SetAnimatorMovementDirection(way);
            Owner().SetAnimatorMovementSpeed(Speed());
            if (budget <= distance) {
                // The budget is above 0 and no greater than the distance, so this can't divide by
                // zero.
                position += way * (budget / distance);
                break;
            }
            position = Target().WorldPosition;
            // Taken before the next point is selected, because Target() then means another point
            // while this one still has to hear of arriving and leaving.
            const PatrolRouteEntry place = Target();
            _arrivedAtPatrolEntry = place;
            SelectNextPatrolPoint();
            const float wait = Engine::Random::Range(place.waitMin, place.waitMax);
            // Kept for OnDisable, which may have to announce the leaving if the stay is cut short.
            _leavesAt = Engine::Time::Now() + wait;
            stops = ApproximatelyGreaterThan(wait, 0);
            // When the next point lies in the same place, as on a route with one point, the
            // distance would be 0 and the budget would never shrink. Setting it to 0 ends the
            // inner loop.
            budget = ApproximatelyEqual(Vector2::Distance(position, Target().WorldPosition), 0) ? 0 : budget - distance;
            if (stops) {
                // Has to happen before the stay: the move below is skipped after a stop.
                body->MoveTo(position);
                Owner().StandStill();
            }
            place.OnArrived(&Owner());
            if (!IsCurrent()) co_return;  // something here gave him another thing to do
            if (stops) co_await Engine::Seconds(wait);
            // Emptied before OnLeaving: should that call end the state, OnDisable finds nothing
            // left and doesn't announce the leaving twice.
            _arrivedAtPatrolEntry.reset();
            place.OnLeaving(&Owner());
        }
        // After a stay, pause and visibility are looked at anew before he takes another step.
        if (stops) continue;
        body->MoveTo(position);
        co_await Engine::PhysicsStep();
    }
}

// Where he would be by now; nobody sees that he stopped nowhere.
Vector2 PatrolState::JumpAhead(Vector2 position) {
    // Spends the interval's way from point to point: speed 2 and 2 seconds give 4 units, so a
    // target 3 away is passed and 1 is left for the next. Points passed like this hear neither of
    // arriving nor of leaving, and their waiting times are left out.
    float budget = Speed() * _waitTimeWhenNotVisible;
    while (ApproximatelyGreaterThan(budget, 0)) {
        const Vector2 way = Target().WorldPosition - position;
        const float distance = way.Length();
        if (budget <= distance) return position + way * (budget / distance);
        position = Target().WorldPosition;
        SelectNextPatrolPoint();
        // As in Patrol, points in the same place would use up no budget, and the loop would not
        // end.
        if (ApproximatelyEqual(Vector2::Distance(position, Target().WorldPosition), 0)) return position;
        budget -= distance;
    }
    return position;
}

}
