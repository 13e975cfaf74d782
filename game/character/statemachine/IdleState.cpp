/*
 * Keeps a character standing and, for an NPC that wants it, turns him to the player through two
 * listeners on his trigger. While the player stays, the look direction follows him; when the
 * trigger is left, a routine waits and then resets it. Exit must take off both listeners that
 * Enter added.
 */
#include "game/character/statemachine/IdleState.h"

#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(Character::StateMachine::IdleState, Character::StateMachine::State)
END

namespace Character::StateMachine {

// None when he doesn't care for the player.
static const NPC* TurningNpc(const ::Character::Character& character) {
    const auto* npc = dynamic_cast<const NPC*>(&character);
    return npc && npc->_shouldTurnToPlayer ? npc : nullptr;
}

void IdleState::Enter() {
    Owner().StandStill();
    Owner().SetCollidersPreset(CharacterCollisionPreset::Default);
    const NPC* npc = TurningNpc(Owner());
    if (!npc || !npc->_turnToPlayerTrigger) return;
    // Kept in a field so that Exit takes the listeners off the very trigger they were added to.
    _turnToPlayerTrigger = npc->_turnToPlayerTrigger;
    _turnToPlayerTrigger->AddListenerOnCharacterStay(Engine::Bind<&IdleState::OnCharacterStay>(this));
    _turnToPlayerTrigger->AddListenerOnCharacterExit(Engine::Bind<&IdleState::OnCharacterExit>(this));
}

void IdleState::Exit() {
    if (_turnToPlayerTrigger) {
        _turnToPlayerTrigger->RemoveListenerOnCharacterStay(Engine::Bind<&IdleState::OnCharacterStay>(this));
        _turnToPlayerTrigger->RemoveListenerOnCharacterExit(Engine::Bind<&IdleState::OnCharacterExit>(this));
    }
    _turnToPlayerTrigger = nullptr;
}

void IdleState::OnCharacterStay(Engine::Ref<::Character::Character> character) {
    if (!Engine::RefCast<Player>(character)) return;
    // The player is back or still here: a turn back that is already counting down must not happen.
    _delayThenTurnBackRoutine.Stop();
    if (TurningNpc(Owner())) Owner().SetLookDirectionByTargetPosition(character->Owner().Position());
}

void IdleState::OnCharacterExit(Engine::Ref<::Character::Character>) {
    _delayThenTurnBackRoutine.Stop();
    _delayThenTurnBackRoutine = StartRoutine(DelayThenTurnBack());
}

Engine::Routine IdleState::DelayThenTurnBack() {
    co_await Engine::Seconds(3);
    // Asked again after the three seconds, since by then he may be in another state or no longer
    // care for the player.
    if (IsCurrent() && TurningNpc(Owner())) Owner().ResetLookDirection();
}

}
