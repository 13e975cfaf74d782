#include "game/util/LifetimeEvents.h"

#include "engine/object/Reflect.h"

REFLECT(Util::LifetimeEvents, Engine::Component)
    EVENT_FIELD(_onStart)
    EVENT_FIELD(_onEnable)
    EVENT_FIELD(_onDisable)
    EVENT_FIELD(_onDestroy)
END

namespace Util {

void LifetimeEvents::OnStarted() { _onStart.Invoke(); }
void LifetimeEvents::OnEnabled() { _onEnable.Invoke(); }
void LifetimeEvents::OnDisabled() { _onDisable.Invoke(); }
void LifetimeEvents::OnDestroyed() { _onDestroy.Invoke(); }

}
