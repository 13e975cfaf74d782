#include "game/world/scripting/CustomAction.h"

#include "engine/object/Reflect.h"
#include "game/core/CoroutineManager.h"
#include "game/core/InputBlocking.h"
#include "game/util/FloatExtensions.h"

REFLECT(World::Actions::CustomAction, Engine::SharedObject)
    FIELD(delay)
    FIELD(blockPlayerInputDuringDelay)
END

namespace World::Actions {

void CustomAction::Invoke() {
    const float seconds = delay.GetValue();
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(seconds, 0)) InvokeInternal();
    else ::Util::CoroutineManager::CoroutineManager::StartRoutine(InvokeInSeconds(seconds));
}

Engine::Routine CustomAction::InvokeInSeconds(float seconds) {
    {
        ::Util::InputBlocking::Scope scope;
        if (blockPlayerInputDuringDelay) scope.Block();
        OnScheduledToInvoke();
        co_await Engine::Seconds(seconds);
    }
    InvokeInternal();
}

}
