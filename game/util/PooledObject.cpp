/*
 * Hands a component's object back to the pool manager, at once when it is disabled or after a wait
 * in a coroutine. Both ways end in Return, and one stored handle stands for the timed return that
 * is pending.
 */
#include "game/util/PooledObject.h"

#include "engine/object/Reflect.h"
#include "game/core/CoroutineManager.h"
#include "game/util/FloatExtensions.h"
#include "game/util/PoolManager.h"

REFLECT(Util::Pooling::PooledObject, Engine::Component)
    FIELD(_returnToPoolOnDisable)
    FIELD(_returnToPoolInSeconds)
END

namespace Util::Pooling {

void PooledObject::OnEnabled() {
    Component::OnEnabled();
    if (ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(_returnToPoolInSeconds, 0)) ReturnInSeconds(_returnToPoolInSeconds);
}

void PooledObject::OnDisabled() {
    Component::OnDisabled();
    if (_returnToPoolOnDisable) Return();
}

void PooledObject::Return() {
    // The field is emptied before the old handle is stopped, so a later Return finds no routine
    // left to stop.
    std::exchange(_returnCoroutine, {}).Stop();
    // At the end of a scene the manager may be gone before its objects.
    if (const auto manager = PoolManager::Instance) manager->ReturnInstance(this);
}

void PooledObject::ReturnInSeconds(float seconds) { StartReturnRoutine(ReturnInSecondsRoutine(seconds)); }

Engine::Routine PooledObject::ReturnInSecondsRoutine(float seconds) {
    co_await Engine::Seconds(static_cast<double>(seconds));
    // The object may have been destroyed during the wait.
    if (Lives()) Return();
}

void PooledObject::StartReturnRoutine(Engine::Routine routine) {
    _returnCoroutine.Stop();
    _returnCoroutine = ::Util::CoroutineManager::CoroutineManager::StartRoutine(std::move(routine));
}

}
