#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"

#include <string>
#include <vector>

class CharacterTrigger;
namespace World::Actions {
class CustomAction;
}

namespace World {

// Something that the player can do where he stands: a label and what happens. The interact button offers the one that came last.
class InteractableAction : public Engine::SharedObject {
public:
    // All actions, in their order.
    virtual void Invoke();
    void AddAction(Engine::Shared<Actions::CustomAction> action) { _actions.push_back(std::move(action)); }

    const std::string& GetLabel() const { return _label; }
    void SetLabel(std::string label) { _label = std::move(label); }
    // "Interact" when it has no label of its own.
    virtual std::string GetLocalizedLabel() const;
    // Where the player must stand; a tap on it invokes the action. May be missing.
    Engine::Ref<::CharacterTrigger> CharacterTrigger() const { return _characterTrigger; }
    void SetCharacterTrigger(Engine::Ref<::CharacterTrigger> trigger) { _characterTrigger = trigger; }

private:
    std::vector<Engine::Shared<Actions::CustomAction>> _actions;
    std::string _label;
    Engine::Ref<::CharacterTrigger> _characterTrigger;

    REFLECTED
};

}
