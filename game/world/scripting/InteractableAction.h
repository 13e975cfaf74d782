#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"

#include <string>

namespace World {

// Something that the player can do where he stands. The interact button offers the one that came last.
class InteractableAction : public Engine::Component {
public:
    virtual void Invoke();
    // "Interact" when it has no label of its own.
    virtual std::string GetLocalizedLabel() const;

private:
    std::string _label;
    Engine::DesignerEvent<> _onInvoked;

    REFLECTED
};

}
