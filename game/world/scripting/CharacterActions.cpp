/*
 * Carries out what designers let a character do: play animations, set animator parameters, turn,
 * change state, handle weapons or fight. Each class overrides InvokeInternal, which gets either
 * the character set in the action or the one it was invoked for, and passes the work on to that
 * character's own parts. None of them checks the character itself, so there has to be one.
 */
#include "game/world/scripting/CharacterActions.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/presentation/PuppetController.h"

REFLECT(World::Actions::PlayCharacterAnimation, World::Actions::CharacterAction)
    FIELD(animationStateName)
END
REFLECT(World::Actions::SetCharacterAnimatorBool, World::Actions::CharacterAction)
    FIELD(animatorBoolName)
    FIELD(animatorBoolValue)
END
REFLECT(World::Actions::SetCharacterAnimatorTrigger, World::Actions::CharacterAction)
    FIELD(animatorTriggerName)
END
REFLECT_ENUM(World::Actions::AnimatorParameterType, Trigger, Integer, Float, Bool)
REFLECT(World::Actions::SetCharacterAnimatorParameterAction, World::Actions::CharacterAction)
    FIELD(parameterType)
    FIELD(parameterName)
    FIELD(intValue)
    FIELD(floatValue)
    FIELD(boolValue)
    FIELD(resetTrigger)
END
REFLECT(World::Actions::SetCharacterLookDirectionAction, World::Actions::CharacterAction)
    FIELD(lookDirection)
END
REFLECT(World::Actions::SetCharacterStateAction, World::Actions::CharacterAction)
    FIELD(state)
END
REFLECT(World::Actions::SheatheWeaponAction, World::Actions::CharacterAction)
    FIELD(_sheathe)
END
REFLECT(World::Actions::FightAction, World::Actions::CharacterAction)
END

namespace World::Actions {

using ::Battles::BattleController;

void PlayCharacterAnimation::InvokeInternal(Who character) {
    // A character without a puppet is passed over silently.
    if (const auto puppet = character->PuppetController()) puppet->PlayAnimationState(animationStateName);
}
void SetCharacterAnimatorBool::InvokeInternal(Who character) { character->SetAnimatorBool(animatorBoolName, animatorBoolValue); }
void SetCharacterAnimatorTrigger::InvokeInternal(Who character) { character->SetAnimatorTrigger(animatorTriggerName); }

void SetCharacterAnimatorParameterAction::InvokeInternal(Who character) {
    switch (parameterType) {
        case AnimatorParameterType::Trigger:
            // A trigger goes to the front and the back animator alike, so that both figures stay
            // in step; resetTrigger withdraws it instead of setting it.
            if (const auto puppet = character->PuppetController())
                for (const auto& animator : {puppet->FrontAnimator(), puppet->BackAnimator()})
                    resetTrigger ? animator->ResetTrigger(parameterName) : animator->SetTrigger(parameterName);
            return;
        case AnimatorParameterType::Integer: return character->SetAnimatorInt(parameterName, intValue);
        case AnimatorParameterType::Float: return character->SetAnimatorFloat(parameterName, floatValue);
        case AnimatorParameterType::Bool: return character->SetAnimatorBool(parameterName, boolValue);
    }
    // Reached just by a value outside the enum, since each case above returns.
    throw Engine::OutOfRangeError("parameterType", static_cast<long long>(parameterType));
}

// Starts at the value 0 until the reflected field is filled.
SetCharacterLookDirectionAction::SetCharacterLookDirectionAction() : lookDirection{} {}
void SetCharacterLookDirectionAction::InvokeInternal(Who character) { character->SetLookDirection(lookDirection); }

void SetCharacterStateAction::InvokeInternal(Who character) {
    const auto machine = character->StateMachine();
    const auto& designed = *state;
    // Searches by the dynamic class of the designed state, not by State, so an own state of the
    // same class is found and reused.
    auto own = machine->GetState(typeid(designed));
    if (!own) {
        // The designed object itself never enters a machine, or characters sharing this action
        // would share one state.
        own = state->ShallowCopy();
        machine->AddState(own);
    }
    // Set on a reused state too, so that it takes this action's data rather than keeping that of
    // an earlier one. If there is no data, the state keeps what it has.
    if (const auto data = state->GetDataCopy()) own->SetData(data);
    // Comes last, so that the state already has its data when the machine switches to it.
    machine->SetState(own);
}

void SheatheWeaponAction::InvokeInternal(Who character) {
    if (_sheathe) character->CharacterSheatheWeaponsStart();
    else character->CharacterUnsheatheWeaponsStart();
}

// Marks the battle as coming before InvokeInternal starts it, so that the time between the two
// isn't taken for a quiet one.
void FightAction::OnScheduledToInvoke() { BattleController::Instance->IsBattleScheduled = true; }
// The action's character is the opponent; the player's side is whoever is current at that moment.
void FightAction::InvokeInternal(Who character) { BattleController::Instance->StartFight(::Character::Player::Current(), character); }

}
