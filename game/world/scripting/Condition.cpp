/*
 * Answers a condition and remembers the answer, so that derived kinds can tell when it has
 * changed.
 */
#include "game/world/scripting/Condition.h"

#include "engine/object/Reflect.h"

REFLECT(World::ConditionalEvents::Condition, Engine::SharedObject)
    FIELD(_invertCondition)
END

namespace World::ConditionalEvents {

bool Condition::IsConditionMet() {
    _lastEvaluation = Peek();
    return *_lastEvaluation;
}

}
