#pragma once
#include "engine/dialogue/DialogueNames.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <string>

class CharacterTrigger;
namespace Character {
class Character;
class NPC;
}
namespace World {
class InteractableAction;
}
namespace World::ConditionalEvents {
class Condition;
}

// Makes somebody, or something, talkable: while the player stands near, the interact button offers the talk.
class DialogueStarter : public Engine::Component {
public:
    // The node; the object's name when it is empty.
    Engine::NodeName dialogueName;

    void StartDialogue();
    // The condition begins, or stops, to tell of changes.
    void Setup();
    void CleanUp();
    void EvaluateCondition();
    bool ShouldRegister() const;
    bool HasSomethingToSay() const;  // to whoever comes
    const std::string& InteractionText() const { return _interactionText; }
    const Engine::Ref<::CharacterTrigger>& Trigger() const { return _characterTrigger; }
    void OnInteractionTextChanged();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool IsPlayerHere() const;
    void OnCharacterEnter(Engine::Ref<::Character::Character> character);
    void OnCharacterExit(Engine::Ref<::Character::Character> character);

    Engine::Ref<::CharacterTrigger> _characterTrigger;
    Engine::Ref<::Character::NPC> _npc;
    bool _doNotMovePlayerToIdealPosition = false;
    Engine::Shared<::World::ConditionalEvents::Condition> _condition;
    std::string _interactionText = "Talk";
    Engine::Shared<::World::InteractableAction> _interactableAction;

    REFLECTED
};
