/*
 * Carries a state through its life as the machine calls it: Init, then Begin and SwitchOn, later
 * SwitchOff and End. Each step sets its flag before it calls the state's own method, and
 * StartRoutine reads these flags to decide which list will stop a routine.
 */
#include "game/character/statemachine/State.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "game/character/Character.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/CoroutineManager.h"

REFLECT(Character::StateMachine::StateData, Engine::SharedObject)
END
REFLECT(Character::StateMachine::State, Engine::SharedObject)
END

namespace Character::StateMachine {

void State::Init(Engine::Ref<::Character::StateMachine::StateMachine> stateMachine) {
    // Set before OnInit, which may already ask for the owner.
    StateMachine = stateMachine;
    OnInit();
}

Engine::Shared<State> State::ShallowCopy() const {
    return Engine::SharedCast<State>(Engine::Shared<Engine::SharedObject>(Engine::Type::Of(*this).CloneShared(*this)));
}

::Character::Character& State::Owner() const { return *StateMachine->Owner(); }
bool State::IsCurrent() const { return StateMachine && StateMachine->CurrentState().Get() == this; }

void State::StopBody() const {
    const auto body = Owner().Rigidbody2D();
    // The velocity is cleared while the body can still move.
    if (body && body->Kind() != Engine::BodyKind::Static) body->SetVelocity({});
    Owner().SetRigidbodyType(Engine::BodyKind::Static);
}

void State::ReturnToPreviousState() const {
    if (StateMachine) StateMachine->ReturnToPreviousState();
}

// --- routines, and the machine's way in and out ---

Engine::RoutineHandle State::StartRoutine(Engine::Routine routine) {
    if (!_isBegun) return {};
    const int timesLeft = _timesLeft;
    const auto handle = ::Util::CoroutineManager::CoroutineManager::StartRoutine(std::move(routine));
    // Chosen after the first steps have run, since they may have changed whether the state is on.
    auto& running = (_isOn ? _untilSwitchedOff : _untilLeft).Running;
    std::erase_if(running, [](const Engine::RoutineHandle& each) { return !each.IsRunning(); });
    if (_timesLeft != timesLeft) handle.Stop();  // its first steps have left the state already
    else running.push_back(handle);
    return handle;
}

void State::Routines::Stop() {
    // The list is emptied before the first stop, so it can change meanwhile without harming the
    // loop.
    for (const auto& routine : std::exchange(Running, {})) routine.Stop();
}

void State::Begin() {
    // Set first, or Enter could start no routine.
    _isBegun = true;
    Enter();
}

void State::SwitchOn() {
    _isOn = true;
    OnEnable();
}

void State::SwitchOff() {
    if (!std::exchange(_isOn, false)) return;
    _untilSwitchedOff.Stop();
    OnDisable();
}

void State::End() {
    // Cleared before Exit, so nothing can be started from there.
    if (!std::exchange(_isBegun, false)) return;
    ++_timesLeft;
    _untilLeft.Stop();
    Exit();
}

}
