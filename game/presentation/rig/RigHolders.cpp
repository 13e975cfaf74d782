/*
 * Registers the holders' sorting orders as fields, so that they can be set from data.
 */
#include "game/presentation/rig/RigHolders.h"

#include "engine/object/Reflect.h"

// The base named here is PrefabHolder, though the class derives from it by way of the template
// AddressablePrefabHolder, which has no entry of its own.
REFLECT(Rig::BeardHolder, Rig::PrefabHolder)
    FIELD(_beardOrder)
END
REFLECT(Rig::EyesHolder, Rig::PrefabHolder)
    FIELD(_eyesOrder)
    FIELD(_irisOrder)
END
REFLECT(Rig::FaceHolder, Rig::PrefabHolder)
    FIELD(_faceOrder)
END
REFLECT(Rig::HairHolder, Rig::PrefabHolder)
    FIELD(_behindHeadOrder)
    FIELD(_aboveHeadOrder)
END
REFLECT(Rig::MouthHolder, Rig::PrefabHolder)
    FIELD(_mouthOrder)
END
REFLECT(Rig::NoseHolder, Rig::PrefabHolder)
    FIELD(_noseOrder)
END
REFLECT(Rig::ScarHolder, Rig::PrefabHolder)
    FIELD(_scarOrder)
END
REFLECT(Rig::WaistDetailsHolder, Rig::PrefabHolder)
    FIELD(_order)
END
