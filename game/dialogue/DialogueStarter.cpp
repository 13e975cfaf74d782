/*
 * Offers a talk through one interactable action, which is built at creation and then added to or
 * removed from the UI manager. Enabling, the player's steps in and out of the trigger, and changes
 * that the condition reports all lead to EvaluateCondition, which decides afresh from the present
 * state. The condition is set up when the player is found in the trigger and cleaned up when he
 * leaves.
 */
#include "game/dialogue/DialogueStarter.h"

#include "engine/object/Reflect.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/UIManager.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/CharacterStatCondition.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/InteractableAction.h"
#include "game/world/scripting/StartDialogueAction.h"

REFLECT(DialogueStarter, Engine::Component)
    FIELD(dialogueName)
    FIELD(_characterTrigger)
    FIELD(_npc)
    FIELD(_doNotMovePlayerToIdealPosition)
    FIELD(_condition)
    FIELD(_interactionText)
END

void DialogueStarter::OnCreated() {
    Component::OnCreated();
    // The defaults are filled in before the action is built, since it is given the name, the
    // character and the trigger.
    if (dialogueName.Get().empty()) dialogueName = Owner().Name();
    if (!_npc) _npc = Owner().FindAbove<::Character::NPC>();
    if (!_characterTrigger) _characterTrigger = Owner().GetOrAdd<::CharacterTrigger>();
    _interactableAction = Engine::MakeShared<::World::InteractableAction>();
    _interactableAction->SetCharacterTrigger(_characterTrigger);
    _interactableAction->SetLabel(_interactionText);
    _interactableAction->AddAction(
        Engine::MakeShared<::World::Actions::StartDialogueAction>(dialogueName, _npc, true, _doNotMovePlayerToIdealPosition));
    // The dead don't talk.
    if (!_condition && _npc)
        _condition = Engine::MakeShared<::World::ConditionalEvents::CharacterStatCondition>(
            _npc, ::Character::CharacterStat::Health, ::Util::ValueComparison::GreaterThan, 0.0f);
}

void DialogueStarter::OnEnabled() {
    Component::OnEnabled();
    _characterTrigger->AddListenerOnCharacterEnter(Engine::Bind<&DialogueStarter::OnCharacterEnter>(this));
    _characterTrigger->AddListenerOnCharacterExit(Engine::Bind<&DialogueStarter::OnCharacterExit>(this));
    // The player may already stand in the trigger when this is enabled, so his presence is checked
    // without waiting for him to enter.
    if (!IsPlayerHere()) return;
    Setup();
    EvaluateCondition();
}

void DialogueStarter::OnDisabled() {
    // These must match the listeners of OnEnabled, or a disabled starter would still react to the
    // trigger.
    if (_characterTrigger) {
        _characterTrigger->RemoveListenerOnCharacterEnter(Engine::Bind<&DialogueStarter::OnCharacterEnter>(this));
        _characterTrigger->RemoveListenerOnCharacterExit(Engine::Bind<&DialogueStarter::OnCharacterExit>(this));
    }
    // While the game quits or is paused, the condition and the offer stay as they are.
    if (!::Services::IsQuittingOrPaused) {
        CleanUp();
        const auto interface = ::UIManager::Current();
        if (interface) interface->RemoveInteractableAction(_interactableAction);
    }
    Component::OnDisabled();
}

// Invokes the action directly, without asking ShouldRegister.
void DialogueStarter::StartDialogue() { _interactableAction->Invoke(); }

void DialogueStarter::Setup() {
    if (_condition) _condition->Setup({this, [this] { EvaluateCondition(); }});
}
void DialogueStarter::CleanUp() {
    if (_condition) _condition->CleanUp();
}

bool DialogueStarter::IsPlayerHere() const {
    const auto player = ::Character::Player::Current();
    return player && _characterTrigger->IsCharacterInTrigger(player);
}

void DialogueStarter::OnCharacterEnter(Engine::Ref<::Character::Character> character) {
    // The cast is empty for other characters, so their coming changes nothing.
    if (!Engine::RefCast<::Character::Player>(character)) return;
    Setup();
    EvaluateCondition();
}

void DialogueStarter::OnCharacterExit(Engine::Ref<::Character::Character> character) {
    if (!Engine::RefCast<::Character::Player>(character)) return;
    CleanUp();
    EvaluateCondition();
}

void DialogueStarter::EvaluateCondition() {
    const auto interface = ::Services::Instance->UIManager();
    if (ShouldRegister()) interface->AddInteractableAction(_interactableAction);
    else interface->RemoveInteractableAction(_interactableAction);
}

bool DialogueStarter::ShouldRegister() const { return IsPlayerHere() && HasSomethingToSay(); }
// Without a runner, or without the node in it, there is nothing to offer; a missing condition
// counts as met.
bool DialogueStarter::HasSomethingToSay() const {
    const auto runner = ::Services::Instance->DialogueRunner;
    return runner && runner->NodeExists(dialogueName) && (!_condition || _condition->IsConditionMet());
}

// Before OnCreated there is no action yet; the text is then picked up when the action is made.
void DialogueStarter::OnInteractionTextChanged() {
    if (_interactableAction) _interactableAction->SetLabel(_interactionText);
}
