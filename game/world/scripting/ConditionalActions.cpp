/*
 * Asks the condition once per run and, if it is met, invokes the actions in order.
 */
#include "game/world/scripting/ConditionalActions.h"

#include "engine/object/Reflect.h"
#include "game/world/scripting/Condition.h"

REFLECT(World::Actions::ConditionalActions, World::Actions::CustomAction)
    FIELD(_condition)
    FIELD(_actions)
END

namespace World::Actions {

void ConditionalActions::InvokeInternal() {
    if (!_condition->IsConditionMet()) return;
    // The copy keeps the loop valid if an action alters the list.
    for (const auto& action : std::vector(_actions))
        if (action) action->Invoke();
}

}
