/*
 * Puts an action on the interact button while the player stands in a trigger, and takes it away
 * when he leaves. Start and Stop add and remove the two listeners and belong together. Enter, exit
 * and Refresh all end in adding or removing this same object at the UI manager.
 */
#include "game/world/scripting/OfferedAction.h"

#include "game/character/Player.h"
#include "game/presentation/UIManager.h"
#include "game/world/scripting/CharacterTrigger.h"

namespace World {

OfferedAction::OfferedAction(
    Engine::Ref<::CharacterTrigger> trigger, const std::string& label, Engine::Callback<void()> invoke, std::function<bool()> isOffered)
    : _invoke(std::move(invoke)), _isOffered(std::move(isOffered)) {
    SetCharacterTrigger(trigger);
    SetLabel(label);
}

void OfferedAction::Start() {
    CharacterTrigger()->AddListenerOnCharacterEnter(Engine::Bind<&OfferedAction::OnEnter>(this));
    CharacterTrigger()->AddListenerOnCharacterExit(Engine::Bind<&OfferedAction::OnExit>(this));
    // The player may already stand inside when the thing is enabled.
    Refresh();
}

void OfferedAction::Stop() {
    // The trigger may be gone by now, but the offer must be withdrawn all the same.
    if (const auto trigger = CharacterTrigger()) {
        trigger->RemoveListenerOnCharacterEnter(Engine::Bind<&OfferedAction::OnEnter>(this));
        trigger->RemoveListenerOnCharacterExit(Engine::Bind<&OfferedAction::OnExit>(this));
    }
    if (const auto interface = ::UIManager::Current()) interface->RemoveInteractableAction(Engine::SharedFromThis(this));
}

void OfferedAction::Refresh() {
    for (const auto& character : CharacterTrigger()->CharactersInTrigger()) OnEnter(character);
}

void OfferedAction::OnEnter(Engine::Ref<::Character::Character> character) {
    const auto interface = ::UIManager::Current();
    if (!interface || !Engine::RefCast<::Character::Player>(character)) return;
    // Refresh comes through here too, so an answer that has turned to no takes back an offer made
    // earlier.
    if (!_isOffered || _isOffered()) interface->AddInteractableAction(Engine::SharedFromThis(this));
    else interface->RemoveInteractableAction(Engine::SharedFromThis(this));
}
void OfferedAction::OnExit(Engine::Ref<::Character::Character> character) {
    const auto interface = ::UIManager::Current();
    if (interface && Engine::RefCast<::Character::Player>(character)) interface->RemoveInteractableAction(Engine::SharedFromThis(this));
}

}
