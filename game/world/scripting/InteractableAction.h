#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"

#include <string>

class CharacterTrigger;

namespace World {

// Something that the player can do where he stands. The interact button offers the one that came last.
class InteractableAction : public Engine::Component {
public:
    virtual void Invoke();
    // "Interact" when it has no label of its own.
    virtual std::string GetLocalizedLabel() const;
    // Where the player must stand; a tap on it invokes the action. May be missing.
    Engine::Ref<::CharacterTrigger> CharacterTrigger() const { return _characterTrigger; }

private:
    std::string _label;
    Engine::Ref<::CharacterTrigger> _characterTrigger;
    Engine::DesignerEvent<> _onInvoked;

    REFLECTED
};

}
