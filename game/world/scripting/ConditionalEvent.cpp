/*
 * Runs one of two lists of actions whenever the condition's answer changes. Being enabled, being
 * started and the condition's callback all lead to EvaluateCondition, which does nothing until
 * _hasStarted is set and compares each answer with the last.
 */
#include "game/world/scripting/ConditionalEvent.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"
#include "game/core/Services.h"
#include "game/world/scripting/CharacterAction.h"
#include "game/world/scripting/Condition.h"

REFLECT(World::ConditionalEvents::ConditionalEvent, Engine::Component)
    FIELD(_executeForSameStateOnEachEvaluation)
    FIELD(_condition)
    FIELD(_whenTrueActions)
    FIELD(_whenFalseActions)
END

namespace World::ConditionalEvents {

void ConditionalEvent::OnEnabled() {
    Component::OnEnabled();
    _condition->Setup({this, &ConditionalEvent::EvaluateCondition});
    // The condition is set up already, but its callbacks have no effect until the wait is over.
    if (!_hasStarted && ::Services::IsStarting) {
        StartRoutine(WaitForGameStart());
        return;
    }
    _hasStarted = true;
    EvaluateCondition();
}

void ConditionalEvent::OnStarted() {
    Component::OnStarted();
    // Usually finds the answer that OnEnabled just got and so runs nothing, unless repeats are
    // wanted.
    EvaluateCondition();
}

void ConditionalEvent::OnDisabled() {
    Component::OnDisabled();
    _condition->CleanUp();
}

Engine::Routine ConditionalEvent::WaitForGameStart() {
    co_await Engine::Until([] { return !::Services::IsStarting; });
    _hasStarted = true;
    EvaluateCondition();
}

void ConditionalEvent::EvaluateCondition() {
    if (!_hasStarted) return;
    const bool isMet = _condition->IsConditionMet();
    // Empty at first, which equals neither true nor false, so the first answer always runs a list;
    // a second true after true doesn't.
    const auto before = std::exchange(_lastState, isMet);
    if (before == isMet && !_executeForSameStateOnEachEvaluation) return;
    InvokeActions(isMet ? _whenTrueActions : _whenFalseActions);
}

void ConditionalEvent::InvokeActions(const Actions& actions) {
    // Loops over a copy, as an action may change this event's lists.
    for (const auto& action : Actions(actions)) ::World::Actions::InvokeFor(*action, Owner().Get<::Character::Character>());
}

}
