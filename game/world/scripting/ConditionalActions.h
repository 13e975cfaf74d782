#pragma once
#include "game/world/scripting/CustomAction.h"

#include <vector>

namespace World::ConditionalEvents {
class Condition;
}

namespace World::Actions {

// A list of actions that run only if the condition holds at that moment.
class ConditionalActions : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Engine::Shared<ConditionalEvents::Condition> _condition;
    std::vector<Engine::Shared<CustomAction>> _actions;

    REFLECTED
};

}
