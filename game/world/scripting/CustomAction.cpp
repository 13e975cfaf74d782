/*
 * Runs an action's effect at once or after its delay: Invoke wraps InvokeInternal in a callback
 * for Schedule, which calls it directly or leaves it to the InvokeInSeconds routine.
 */
#include "game/world/scripting/CustomAction.h"

#include "engine/object/Reflect.h"
#include "game/core/CoroutineManager.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/util/FloatExtensions.h"

REFLECT(World::Actions::CustomAction, Engine::SharedObject)
    FIELD(delay)
    FIELD(blockPlayerInputDuringDelay)
END

namespace World::Actions {

void CustomAction::Invoke() {
    Schedule({this, [this] { InvokeInternal(); }}, true);
}

void CustomAction::Schedule(Engine::Callback<void()> effect, bool announces) {
    // Read once, so that the check for zero and the wait use the same number.
    const float seconds = delay.GetValue();
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(seconds, 0)) effect();
    else ::Util::CoroutineManager::CoroutineManager::StartRoutine(InvokeInSeconds(seconds, std::move(effect), announces));
}

Engine::Routine CustomAction::InvokeInSeconds(float seconds, Engine::Callback<void()> effect, bool announces) {
    const auto world = ::Services::Instance;
    const bool isInWorld = static_cast<bool>(world);
    {
        ::Util::InputBlocking::Scope scope;
        // The scope closes before the effect runs, so the block covers the wait alone.
        if (blockPlayerInputDuringDelay) scope.Block();
        if (announces) OnScheduledToInvoke();
        co_await Engine::Seconds(seconds);
    }
    // A world that was missing from the start doesn't cancel the effect, only one that went away
    // during the wait.
    if (isInWorld && !world) co_return;  // he has left for the title meanwhile
    effect();
}

}
