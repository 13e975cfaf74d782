#include "game/backend/OnlineCharacterDTO.h"

#include "engine/object/Error.h"

namespace Backend {

OnlineCharacterDTO OnlineCharacterDTO::FromJson(const std::string& json) {
    OnlineCharacterDTO character;
    character._record = Engine::Value::FromJson(json);
    if (!character._record.IsMap()) throw Engine::FormatError("a character is a JSON object");
    return character;
}

}
