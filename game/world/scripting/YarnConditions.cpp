/*
 * Conditions on dialogue variables, one class for each kind of value. Setup registers a listener
 * under the variable's name, a write to that variable leads through OnValueChanged to Reevaluate,
 * and IsConditionMetInternal then reads the value from the save, not from the notification.
 * CleanUp must follow Setup with the name unchanged, or the listener stays behind.
 */
#include "game/world/scripting/YarnConditions.h"

#include "engine/object/Reflect.h"
#include "game/core/save/SaveManager.h"
#include "game/world/scripting/YarnVariableEventsManager.h"

REFLECT(World::ConditionalEvents::YarnBoolCondition, World::ConditionalEvents::Condition)
    FIELD(_variableName)
    FIELD(_condition)
    FIELD(_allowDefaultValue)
    FIELD(_defaultValue)
END
REFLECT(World::ConditionalEvents::YarnFloatCondition, World::ConditionalEvents::Condition)
    FIELD(_variableName)
    FIELD(_condition)
    FIELD(_comparison)
END
REFLECT(World::ConditionalEvents::YarnStringCondition, World::ConditionalEvents::Condition)
    FIELD(_variableName)
    FIELD(_condition)
END

namespace World::ConditionalEvents {

using Manager = YarnVariableEventsManager;
using ::Core::SaveManager;

void YarnBoolCondition::Setup(Engine::Callback<void()> reevaluate) {
    // The base class gets the callback first, before a write can reach OnValueChanged and ask for
    // a new evaluation.
    Condition::Setup(std::move(reevaluate));
    Manager::RegisterBoolListener(_variableName, Engine::Bind<&YarnBoolCondition::OnValueChanged>(this));
}
void YarnBoolCondition::CleanUp() {
    // Binds the same method and object as Setup did: removal depends on this handler being equal
    // to the registered one.
    Manager::RemoveBoolListener(_variableName, Engine::Bind<&YarnBoolCondition::OnValueChanged>(this));
    Condition::CleanUp();
}
bool YarnBoolCondition::IsConditionMetInternal() {
    bool value = false;
    // A stored value decides alone. Only without one does the default count, and only if allowed:
    // with _condition and _defaultValue both false, an unwritten variable meets the condition if
    // _allowDefaultValue is set, and otherwise doesn't.
    if (SaveManager::Instance->TryGetValue(_variableName, value)) return value == _condition;
    return _allowDefaultValue && _defaultValue == _condition;
}

void YarnFloatCondition::Setup(Engine::Callback<void()> reevaluate) {
    Condition::Setup(std::move(reevaluate));
    Manager::RegisterFloatListener(_variableName, Engine::Bind<&YarnFloatCondition::OnValueChanged>(this));
}
void YarnFloatCondition::CleanUp() {
    Manager::RemoveFloatListener(_variableName, Engine::Bind<&YarnFloatCondition::OnValueChanged>(this));
    Condition::CleanUp();
}
bool YarnFloatCondition::IsConditionMetInternal() {
    float value = 0;
    // An unwritten variable fails every comparison, even one that 0 would pass. The stored value
    // is the first operand, _condition the second.
    return SaveManager::Instance->TryGetValue(_variableName, value) &&
        ::Util::ValueComparisonExtensions::Evaluate(_comparison, value, _condition);
}

void YarnStringCondition::Setup(Engine::Callback<void()> reevaluate) {
    Condition::Setup(std::move(reevaluate));
    Manager::RegisterStringListener(_variableName, Engine::Bind<&YarnStringCondition::OnValueChanged>(this));
}
void YarnStringCondition::CleanUp() {
    Manager::RemoveStringListener(_variableName, Engine::Bind<&YarnStringCondition::OnValueChanged>(this));
    Condition::CleanUp();
}
bool YarnStringCondition::IsConditionMetInternal() {
    std::string value;
    // An unwritten variable never matches, whatever _condition holds. Otherwise the texts must be
    // equal, upper and lower case included.
    return SaveManager::Instance->TryGetValue(_variableName, value) && value == _condition;
}

}
