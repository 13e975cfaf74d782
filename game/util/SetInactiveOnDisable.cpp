/*
 * Turns a disabling of this component into its owner's own inactive state.
 */
#include "game/util/SetInactiveOnDisable.h"

#include "engine/object/Reflect.h"

REFLECT(Util::SetInactiveOnDisable, Engine::Component)
END

namespace Util {

void SetInactiveOnDisable::OnDisabled() {
    Component::OnDisabled();
    Owner().SetActive(false);
}

}
