#include "game/character/statemachine/State.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "game/character/Character.h"
#include "game/character/statemachine/StateMachine.h"

REFLECT(Character::StateMachine::StateData, Engine::SharedObject)
END
REFLECT(Character::StateMachine::State, Engine::SharedObject)
END

namespace Character::StateMachine {

void State::Init(Engine::Ref<::Character::StateMachine::StateMachine> stateMachine) {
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
    if (body && body->Kind() != Engine::BodyKind::Static) body->SetVelocity({});
    Owner().SetRigidbodyType(Engine::BodyKind::Static);
}

void State::ReturnToPreviousState() const {
    if (StateMachine) StateMachine->ReturnToPreviousState();
}

}
