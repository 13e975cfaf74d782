#include "game/world/characters/NPC.h"

#include "engine/object/Reflect.h"
#include "engine/sound/SoundEvent.h"
#include "game/character/LookDirection.h"
#include "game/character/NpcID.h"
#include "game/character/statemachine/NPCDialogueState.h"
#include "game/character/statemachine/NPCFollowPlayerState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/dialogue/DialogueStarter.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(Character::NPC, Character::Character)
    FIELD(_npcID)
    FIELD(_shouldTurnToPlayer)
    FIELD(_turnToPlayerTrigger)
    FIELD(IsImportant)
    FIELD(_startLookDirection)
    FIELD(_level)
    FIELD(_isGreatEnemy)
    FIELD(_battleMusic)
    FIELD(_fistDamage)
END

namespace Character {

NPC::NPC() : _npcID(::Character::NpcID::None), _startLookDirection(LookDirection::SouthEast) {}

void NPC::OnCreated() {
    if (NPCManager::Instance) NPCManager::Instance->AddNPC(this);
    Character::OnCreated();
    OriginalPosition = Owner().Position();
}

void NPC::OnEnabled() {
    Character::OnEnabled();
    if (NPCManager::Instance) NPCManager::Instance->SetNPCEnabled(this);
}

void NPC::OnDisabled() {
    if (NPCManager::Instance) NPCManager::Instance->SetNPCDisabled(this);
    Character::OnDisabled();
}

void NPC::OnDestroyed() {
    if (NPCManager::Instance) NPCManager::Instance->RemoveNPC(this);
    Character::OnDestroyed();
}

void NPC::StartDialogue() {
    if (const auto starter = Get<DialogueStarter>()) starter->StartDialogue();
}

void NPC::OnStarted() {
    Character::OnStarted();
    ResetLookDirection();
}

void NPC::EnterInitialState() {
    if (IsFollowingPlayer) StateMachine()->SetState<::Character::StateMachine::NPCFollowPlayerState>(true);
    else Character::EnterInitialState();
}

void NPC::EnterDialogue() { StateMachine()->SetState<::Character::StateMachine::NPCDialogueState>(true); }

}
