/*
 * Switches its own object off when told true, and on when told false.
 */
#include "game/util/InverseSetActive.h"

#include "engine/object/Reflect.h"

REFLECT(Util::InverseSetActive, Engine::Component)
    OPERATION(SetActive)
END

namespace Util {

void InverseSetActive::SetActive(bool value) { Owner().SetActive(!value); }

}
