#pragma once
#include "engine/object/Component.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"

#include <vector>

class CharacterTrigger;
namespace Character {
class Character;
}

namespace World {

class InteractableAction;
namespace ConditionalEvents {
class Condition;
}

// Something to do, for as long as its condition holds.
struct ConditionalAction {
    Engine::Shared<ConditionalEvents::Condition> _condition;  // may be missing
    Engine::Shared<::World::InteractableAction> _interactableAction;

    bool IsConditionMet() const;
};

// What designers let the player do where he stands. Of several things the interact button offers the last.
class Interactable : public Engine::Component {
public:
    void StartEvaluating();
    void StopEvaluating();
    const std::vector<ConditionalAction>& ConditionalActions() const { return _conditionalActions; }
    bool HasSomethingToDo() const;  // for whoever comes
    const Engine::Ref<::CharacterTrigger>& Trigger() const { return _characterTrigger; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnCharacterEnter(Engine::Ref<::Character::Character> character);
    void OnCharacterExit(Engine::Ref<::Character::Character> character);
    bool IsPlayerInTrigger() const;
    void EvaluateConditions();

    Engine::Ref<::CharacterTrigger> _characterTrigger;  // else one beside it
    std::vector<ConditionalAction> _conditionalActions;

    REFLECTED
};

}
