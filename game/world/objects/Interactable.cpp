/*
 * Offers the player a set of actions while he stands in a trigger, each as long as its condition
 * holds. Entering starts the evaluation: the conditions get a callback, and when one of them
 * reports a change, all actions are judged again and added to the interface or removed from it.
 * Leaving the trigger ends this and takes the actions away.
 */
#include "game/world/objects/Interactable.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/presentation/UIManager.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/Condition.h"
#include "game/world/scripting/InteractableAction.h"

#include <algorithm>

REFLECT(World::ConditionalAction)
    FIELD(_condition)
    FIELD(_interactableAction)
END
REFLECT(World::Interactable, Engine::Component)
    FIELD(_characterTrigger)
    FIELD(_conditionalActions)
    OPERATION(StartEvaluating)
    OPERATION(StopEvaluating)
END

namespace World {

bool ConditionalAction::IsConditionMet() const { return !_condition || _condition->IsConditionMet(); }

bool Interactable::HasSomethingToDo() const { return std::ranges::any_of(_conditionalActions, &ConditionalAction::IsConditionMet); }

void Interactable::OnCreated() {
    Component::OnCreated();
    // An assigned trigger comes first, then one on the same object. Only a newly added one is
    // limited to the player here.
    if (_characterTrigger) return;
    _characterTrigger = Owner().Get<::CharacterTrigger>();
    if (_characterTrigger) return;
    _characterTrigger = Owner().Add<::CharacterTrigger>();
    _characterTrigger->SetOnlyTriggerByPlayer(true);
}

void Interactable::OnEnabled() {
    Component::OnEnabled();
    _characterTrigger->AddListenerOnCharacterEnter(Engine::Bind<&Interactable::OnCharacterEnter>(this));
    _characterTrigger->AddListenerOnCharacterExit(Engine::Bind<&Interactable::OnCharacterExit>(this));
    // A player who already stands inside may not enter again, so the evaluation starts from here.
    if (IsPlayerInTrigger()) StartEvaluating();
}

void Interactable::OnDisabled() {
    if (_characterTrigger) {
        _characterTrigger->RemoveListenerOnCharacterEnter(Engine::Bind<&Interactable::OnCharacterEnter>(this));
        _characterTrigger->RemoveListenerOnCharacterExit(Engine::Bind<&Interactable::OnCharacterExit>(this));
    }
    // While the game quits or is paused, conditions and offers are left as they are.
    if (!::Services::IsQuittingOrPaused) StopEvaluating();
    Component::OnDisabled();
}

bool Interactable::IsPlayerInTrigger() const {
    return std::ranges::any_of(_characterTrigger->CharactersInTrigger(),
        [](const auto& character) { return static_cast<bool>(Engine::RefCast<::Character::Player>(character)); });
}

void Interactable::OnCharacterEnter(Engine::Ref<::Character::Character> character) {
    if (Engine::RefCast<::Character::Player>(character)) StartEvaluating();
}

void Interactable::OnCharacterExit(Engine::Ref<::Character::Character> character) {
    // Goes on as long as the trigger still lists a player inside.
    if (Engine::RefCast<::Character::Player>(character) && !IsPlayerInTrigger()) StopEvaluating();
}

void Interactable::StartEvaluating() {
    // An action without a condition needs no callback. The call after the loop gives the first
    // result without waiting for a change.
    for (const ConditionalAction& action : _conditionalActions)
        if (action._condition) action._condition->Setup({this, [this] { EvaluateConditions(); }});
    EvaluateConditions();
}

void Interactable::StopEvaluating() {
    // May be null, and the conditions are cleaned up even then.
    const auto interface = ::UIManager::Current();
    for (const ConditionalAction& action : _conditionalActions) {
        if (action._condition) action._condition->CleanUp();
        if (interface) interface->RemoveInteractableAction(action._interactableAction);
    }
}

void Interactable::EvaluateConditions() {
    const auto interface = ::Services::Instance->UIManager();
    for (const ConditionalAction& action : _conditionalActions) {
        // Runs again at each change, so an action on offer is added once more and an absent one
        // removed once more. The interface has to put up with both.
        if (action.IsConditionMet()) {
            // Set before the action is added, so that it has its trigger once it is on offer.
            action._interactableAction->SetCharacterTrigger(_characterTrigger);
            interface->AddInteractableAction(action._interactableAction);
        } else interface->RemoveInteractableAction(action._interactableAction);
    }
}

}
