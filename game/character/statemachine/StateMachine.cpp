/*
 * Holds a character's states and lets one at a time drive it. SetState checks the wanted state,
 * leaves the current one, and only then enters the new one; the component's own enabling and
 * disabling switch the current state on and off without leaving it. States are kept in order of
 * preference, which GetFirstValidState relies on.
 */
#include "game/character/statemachine/StateMachine.h"

#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"

#include <algorithm>

REFLECT(Character::StateMachine::StateMachine, Engine::Component)
    FIELD(_states)
END

namespace Character::StateMachine {

bool StateMachine::_globalPause = false;
bool StateMachine::_globalDisableEnemyAttackAi = false;

void StateMachine::Init() {
    _globalPause = false;
    _globalDisableEnemyAttackAi = false;
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &StateMachine::Init);

bool StateMachine::GlobalPause() {
    // Blocking UI pauses the machines only while no battle is active; the flag pauses them in
    // either case.
    return _globalPause || (::Util::InputBlocking::BlockingUiCount() > 0 && !::Battles::BattleController::IsAnyBattleActive());
}

bool StateMachine::GlobalDisableEnemyAttackAi() {
    if (_globalDisableEnemyAttackAi) return true;
    const auto player = Player::Current();
    return player && player->IsRestingAtShrine();
}

void StateMachine::Init(Engine::Ref<::Character::Character> owner) {
    if (owner == _owner) return;
    // Set before the states are initialized, because they may ask for their owner.
    _owner = owner;
    // A state may add others while it is set up.
    const auto states = _states;
    for (const auto& state : states) state->Init(this);
}

Engine::Ref<::Character::Character> StateMachine::Owner() {
    if (!_owner) Init(Get<::Character::Character>());
    return _owner;
}

// --- the states ---

void StateMachine::AddState(Engine::Shared<State> state) {
    _states.push_back(state);
    state->Init(this);
}

void StateMachine::AddStateFirst(Engine::Shared<State> state) {
    _states.insert(_states.begin(), state);
    state->Init(this);
}

Engine::Shared<State> StateMachine::GetFirstValidState() const {
    for (const auto& state : _states)
        if (state->IsValid()) return state;
    return {};
}

// Compares the exact type: asking for PatrolState does not find an NPCPatrolState.
Engine::Shared<State> StateMachine::GetState(std::type_index stateType) const {
    for (const auto& state : _states)
        if (const State& each = *state; typeid(each) == stateType) return state;
    return {};
}

// --- the switch ---

void StateMachine::SetState(Engine::Shared<State> state) {
    // Both checks come before the old state is left, so a refused change leaves everything as it
    // was.
    if (std::find(_states.begin(), _states.end(), state) == _states.end())
        throw Engine::InvalidOperationError("State was not part of the StateMachine's states.");
    if (!state->IsValid()) throw Engine::InvalidOperationError("Attempt to set state not in a valid state!");
    // Whoever hears that a state was left may switch to another one, which is left in turn.
    for (Engine::Shared<State> old; old != _currentState;) {
        old = _currentState;
        old->SwitchOff();
        old->End();
    }
    // Entering the current state again keeps the way back to the one before it.
    if (_currentState != state) _previousState = _currentState;
    // Must precede Begin, so that IsCurrent holds in Enter and in the routines it starts.
    _currentState = state;
    state->Begin();
    // A state that was over at once has switched back and enabled the other one already.
    if (_currentState == state && _isEnabled) state->SwitchOn();
}

// The state left here becomes the previous one in turn, so two calls in a row lead back to the
// start.
void StateMachine::ReturnToPreviousState() {
    if (const auto previous = _previousState) SetState(previous);
}

void StateMachine::OnEnabled() {
    Component::OnEnabled();
    // Set before SwitchOn, since a state that changes over from there needs its successor switched
    // on too.
    _isEnabled = true;
    if (const auto state = _currentState) state->SwitchOn();
}

void StateMachine::OnDisabled() {
    // While this is false, SetState still enters states but leaves switching them on to OnEnabled.
    _isEnabled = false;
    if (const auto state = _currentState) state->SwitchOff();
    Component::OnDisabled();
}

void StateMachine::OnDestroyed() {
    if (const auto state = _currentState) state->End();
    Component::OnDestroyed();
}

}
