/*
 * Keeps a character standing and looking one way until a time taken from the data's range is over,
 * then completes the state. Enter sets the pose and resets the clock, and the routine started in
 * OnEnable advances it frame by frame. The battle variant reuses both and changes the direction
 * and collision preset through the virtual getters that Enter calls.
 */
#include "game/character/statemachine/TimedIdleLookState.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "game/character/Character.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/character/statemachine/StateMachine.h"

REFLECT(Character::StateMachine::TimedIdleLookState, Character::StateMachine::State)
    FIELD(_data)
END
REFLECT(Character::StateMachine::Battle::TimedBattleIdleLookState, Character::StateMachine::TimedIdleLookState)
END

namespace Character::StateMachine {

void TimedIdleLookState::Enter() {
    CompletableState::Enter();
    _elapsedTime = 0;
    _targetDuration = _data->durationRange.GetValue();
    Owner().StandStill();
    Owner().SetLookDirection(GetLookDirection());
    Owner().SetCollidersPreset(CollisionPreset());
}

// A routine started again goes on from the time already elapsed, since only Enter sets it back to
// zero.
void TimedIdleLookState::OnEnable() { StartRoutine(Update()); }

Engine::Routine TimedIdleLookState::Update() {
    while (IsCurrent() && !HasCompleted) {
        if (!StateMachine->Paused()) {
            _elapsedTime += Engine::Time::Delta();
            if (_elapsedTime > _targetDuration) OnComplete();
        }
        // Also reached while paused, so the routine keeps running and merely stops counting.
        co_await Engine::NextFrame();
    }
}

LookDirection TimedIdleLookState::GetLookDirection() const { return _data->lookDirection; }
CharacterCollisionPreset TimedIdleLookState::CollisionPreset() const { return CharacterCollisionPreset::Default; }

void Battle::TimedBattleIdleLookState::Enter() {
    TimedIdleLookState::Enter();
    Owner().SetRigidbodyType(Engine::BodyKind::Dynamic);
}

LookDirection Battle::TimedBattleIdleLookState::GetLookDirection() const {
    return LookDirectionExtensionMethods::ForceSouth(_data->lookDirection);
}
CharacterCollisionPreset Battle::TimedBattleIdleLookState::CollisionPreset() const { return CharacterCollisionPreset::Battle; }

}
