#include "game/world/characters/NPC.h"

#include "engine/object/Reflect.h"
#include "game/character/LookDirection.h"
#include "game/character/NpcID.h"
#include "game/character/statemachine/NPCDialogueState.h"
#include "game/character/statemachine/NPCFollowPlayerState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/items/PersistentItem.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(Character::NPC, Character::Character)
    FIELD(_npcID)
    FIELD(_shouldTurnToPlayer)
    FIELD(_turnToPlayerTrigger)
    FIELD(_startLookDirection)
END

namespace Character {

NPC::NPC() : _npcID(::Character::NpcID::None), _startLookDirection(LookDirection::SouthEast) {}

void NPC::OnStarted() {
    Character::OnStarted();
    ResetLookDirection();
}

void NPC::OnEnabled() {
    Character::OnEnabled();
    if (const auto manager = NPCManager::Instance) manager->Add(this);
}

void NPC::OnDisabled() {
    if (const auto manager = NPCManager::Instance) manager->Remove(this);
    Character::OnDisabled();
}

void NPC::EnterInitialState() {
    if (IsFollowingPlayer) StateMachine()->SetState<::Character::StateMachine::NPCFollowPlayerState>(true);
    else Character::EnterInitialState();
}

void NPC::EnterDialogue() { StateMachine()->SetState<::Character::StateMachine::NPCDialogueState>(true); }

}
