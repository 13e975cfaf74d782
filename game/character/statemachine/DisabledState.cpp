/*
 * Stops the character and switches its colliders to the Disabled preset; leaving the state undoes
 * neither.
 */
#include "game/character/statemachine/DisabledState.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"

REFLECT(Character::StateMachine::DisabledState, Character::StateMachine::State)
END

namespace Character::StateMachine {

void DisabledState::Enter() {
    Owner().StandStill();
    Owner().SetCollidersPreset(CharacterCollisionPreset::Disabled);
}

}
