#include "game/progression/Challenge.h"

#include "engine/object/Reflect.h"
#include "game/world/objects/Reward.h"

REFLECT(Challenges::Challenge, Engine::SharedObject)
    FIELD(_id)
    FIELD(_localizedTitle)
    FIELD(_localizedDescription)
END
