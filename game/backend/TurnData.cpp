/*
 * Lists the fields by which a turn is written as JSON, and writes it.
 */
#include "game/backend/TurnData.h"

#include "engine/object/Reflect.h"
#include "engine/store/Json.h"

REFLECT(Backend::TurnData)
    FIELD(actions)
    FIELD(timestamp)
    FIELD(playerAHealthAtStart)
    FIELD(playerBHealthAtStart)
END

namespace Backend {

std::string TurnData::ToJson() const { return Engine::WriteJson(*this); }

}
