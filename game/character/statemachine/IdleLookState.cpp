/*
 * Makes a character stand still and face the direction held in his state data, with a variant for
 * fights. The base Enter takes direction and collision preset from two virtual methods, so the
 * fight variant changes both answers without repeating the steps.
 */
#include "game/character/statemachine/IdleLookState.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Body.h"
#include "game/character/Character.h"
#include "game/character/LookDirectionExtensionMethods.h"

REFLECT(Character::StateMachine::IdleLookState, Character::StateMachine::State)
    FIELD(_data)
END
REFLECT(Character::StateMachine::Battle::BattleIdleLookState, Character::StateMachine::IdleLookState)
END

namespace Character::StateMachine {

void IdleLookState::Enter() {
    Owner().StandStill();
    Owner().SetLookDirection(GetLookDirection());
    Owner().SetCollidersPreset(CollisionPreset());
}

LookDirection IdleLookState::GetLookDirection() const { return _data->lookDirection; }
CharacterCollisionPreset IdleLookState::CollisionPreset() const { return CharacterCollisionPreset::Default; }

void Battle::BattleIdleLookState::Enter() {
    IdleLookState::Enter();
    // The base Enter sets no body kind itself, so a fighter gets his here, once he stands and
    // looks the right way.
    Owner().SetRigidbodyType(Engine::BodyKind::Dynamic);
}

LookDirection Battle::BattleIdleLookState::GetLookDirection() const {
    return LookDirectionExtensionMethods::ForceSouth(_data->lookDirection);
}
CharacterCollisionPreset Battle::BattleIdleLookState::CollisionPreset() const { return CharacterCollisionPreset::Battle; }

}
