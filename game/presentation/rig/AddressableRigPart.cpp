/*
 * Switches the part's object on and off, and remembers when it was last hidden.
 */
#include "game/presentation/rig/AddressableRigPart.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT(Rig::AddressableRigPart, Engine::Component)
END

namespace Rig {

void AddressableRigPart::SetActive(bool isActive) {
    if (Lives()) Owner().SetActive(isActive);
}

void AddressableRigPart::Hide() {
    SetActive(false);
    // ClothingPieceRenderer recognises a change of clothes by this frame number.
    lastHiddenDuringFrame = Engine::Time::FrameNumber();
}

}
