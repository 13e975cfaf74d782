#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

#include <optional>
#include <vector>

namespace World::Actions {
class CustomAction;
}

namespace World::ConditionalEvents {

class Condition;

// Lets the world answer to what happened: one list of actions runs when the condition becomes met, the other when it no longer is.
// At each load, and when its object is switched on for the first time, the list that fits runs once, so that the world always looks
// as the story left it. A character's action without a character means the one beside this event.
class ConditionalEvent : public Engine::Component {
public:
    void EvaluateCondition();
    bool HasCondition() const { return static_cast<bool>(_condition); }  // without one it is a slip

protected:
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    using Actions = std::vector<Engine::Shared<::World::Actions::CustomAction>>;

    void InvokeActions(const Actions& actions);
    Engine::Routine WaitForGameStart();

    bool _executeForSameStateOnEachEvaluation = false;
    Engine::Shared<Condition> _condition;
    Actions _whenTrueActions, _whenFalseActions;
    std::optional<bool> _lastState;  // outlives being switched off
    bool _hasStarted = false;

    REFLECTED
};

}
