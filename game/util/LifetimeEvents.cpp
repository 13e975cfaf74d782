/*
 * Passes four moments in the component's life on to events of its own, one for each moment, and
 * does nothing else.
 */
#include "game/util/LifetimeEvents.h"

#include "engine/object/Reflect.h"

REFLECT(Util::LifetimeEvents, Engine::Component)
    FIELD(_onStart)
    FIELD(_onEnable)
    FIELD(_onDisable)
    FIELD(_onDestroy)
END

namespace Util {

void LifetimeEvents::OnStarted() { _onStart.Invoke(); }
void LifetimeEvents::OnEnabled() { _onEnable.Invoke(); }
void LifetimeEvents::OnDisabled() { _onDisable.Invoke(); }
void LifetimeEvents::OnDestroyed() { _onDestroy.Invoke(); }

}
