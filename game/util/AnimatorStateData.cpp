#include "game/util/AnimatorStateData.h"

#include "engine/object/Reflect.h"

REFLECT(Util::ExtensionMethods::AnimatorStateData)
    FIELD(CurrentState)
    FIELD(NormalizedTime)
    FIELD(BoolParameters)
    FIELD(FloatParameters)
    FIELD(IntParameters)
END
